import { abortable, createEmitter, signalWithTimeout, slots } from '@/core/flow';
import { nativeFetch, phoneShell } from '@/core/platform';
import { answerError, sendError } from './apiError';

export interface ServerConfig {
  /** "online" for the online service. */
  edition?: string;
  /** The scheme of the app's own links. */
  appScheme?: string;
  spotifyClientId?: string;
  /** Which sign-in providers the server offers. */
  signIn?: Record<string, boolean | undefined>;
  /** False when the server takes no new accounts. */
  signups?: boolean;
  /** False when the ChatGPT-plan sign-in is off. */
  chatgptPlan?: boolean;
  serverLibrary?: boolean;
  version?: string;
  /** The online edition's own settings. */
  online?: Record<string, unknown>;
}

export interface SessionUser {
  id: string;
  name?: string;
  email?: string;
  emailVerified?: boolean;
  avatarUrl?: string;
  hasPassword?: boolean;
  admin?: boolean;
  serverOwner?: boolean;
  identities?: { provider: string; label?: string; scopes?: string[] }[];
}

export interface AccountSession {
  user: SessionUser;
  kind?: string;
  /** Missing for a session that lives in the page's own cookie. */
  token?: string;
}

export interface ApiOptions {
  headers?: Record<string, string>;
  /** Milliseconds; 0 for no limit. */
  timeoutMs?: number;
  signal?: AbortSignal;
  /** The body is read as it arrives. */
  stream?: boolean;
}

const answerTimeoutMs = 30_000;
const probeTimeoutMs = 5_000;
const retrySteps = [5_000, 15_000, 30_000, 60_000] as const;

/**
 * Browsers open six connections to a server that speaks HTTP/1.1. Where the page comes from it too,
 * reads that hang leave two of them to the code of the next screen and to what the listener does.
 * Whether the server is there at all is asked at once.
 */
const readInTurn = slots(4);
const sharesConnections = (): boolean =>
  globalThis.performance
    .getEntriesByType('navigation')
    .some((page) => 'nextHopProtocol' in page && page.nextHopProtocol === 'http/1.1');

export const serverTexts = {
  timeout: 'The Tembrel server took too long to answer',
  offline: 'Could not reach the Tembrel server',
};

/** The account server: where it is, whether it answers, how it is set up and who is signed in. */
export class ServerClient {
  /** Without trailing slashes; empty for the page's own origin. */
  baseUrl = '';
  available = false;
  config: ServerConfig | undefined;
  session: AccountSession | undefined;

  readonly #events = createEmitter<{
    probe: ServerConfig | undefined;
    unauthorized: undefined;
    /** Another server or account: what is known of the former one holds no more. */
    switched: undefined;
  }>();
  #retry: ReturnType<typeof setTimeout> | undefined;
  #failures = 0;
  #watching = false;

  readonly on = this.#events.on;

  get signedIn(): boolean {
    return this.session !== undefined;
  }

  /** Whether the server would answer this listener now. */
  get ready(): boolean {
    return this.available && this.signedIn;
  }

  /** A given `session`, also an empty one, replaces the present session. */
  configure(options: { baseUrl?: string; session?: AccountSession | undefined }): void {
    const { baseUrl, session } = this;
    if (options.baseUrl !== undefined) this.baseUrl = options.baseUrl.trim().replace(/\/+$/, '');
    if ('session' in options) this.session = options.session;
    const isOtherServer = this.baseUrl !== baseUrl;
    if (isOtherServer) {
      this.available = false;
      this.config = undefined;
    }
    if (isOtherServer || this.session?.user.id !== session?.user.id) this.#events.emit('switched');
  }

  url(path: string): string {
    return this.baseUrl + path;
  }

  askConfig(): Promise<ServerConfig | undefined> {
    return this.request('GET', '/api/config', undefined, { timeoutMs: probeTimeoutMs });
  }

  /** Asks the server for its configuration; while it does not answer, asks again on its own. */
  async probe(): Promise<ServerConfig | undefined> {
    this.#watchWaking();
    const { baseUrl } = this;
    let answered = true;
    const config = await this.askConfig().catch(() => {
      answered = false;
      return undefined;
    });
    // The address changed meanwhile: this answer is another server's.
    if (baseUrl !== this.baseUrl) return this.config;
    this.config = config;
    this.available = config !== undefined;
    // An empty answer says that there is no account server here: nothing to ask for again.
    if (answered) {
      this.#failures = 0;
      this.#cancelRetry();
    } else {
      this.#retryLater();
    }
    this.#events.emit('probe', config);
    return config;
  }

  request = async <Answer = unknown>(
    method: string,
    path: string,
    body?: unknown,
    options: ApiOptions = {},
  ): Promise<Answer> => {
    const response = await this.requestRaw(method, path, body, options);
    if (response.status === 202 || response.status === 204) return undefined as Answer;
    try {
      return await response.json();
    } catch (error) {
      throw sendError(error, options.signal, serverTexts);
    }
  };

  /** The answer of a successful request, its body still to be read. A `Blob` is sent as it is. */
  requestRaw = async (
    method: string,
    path: string,
    body?: unknown,
    options: ApiOptions = {},
  ): Promise<Response> => {
    const { timeoutMs = answerTimeoutMs, signal } = options;
    const isWrite = !/^(GET|HEAD)$/.test(method);
    const sent = isWrite ? (body ?? {}) : body;
    const { session } = this;
    const request: RequestInit = {
      method,
      headers: {
        Accept: 'application/json',
        ...options.headers,
        ...(sent !== undefined && { 'Content-Type': 'application/json' }),
        ...(isWrite && { 'X-Tembrel': '1' }),
        ...(session?.token && { Authorization: `Bearer ${session.token}` }),
      },
      credentials: this.baseUrl ? 'omit' : 'include',
      ...(sent !== undefined && { body: sent instanceof Blob ? sent : JSON.stringify(sent) }),
    };
    const limit = signalWithTimeout({ signal, timeoutMs });
    let response: Response;
    try {
      response = await abortable(this.#send(path, request, limit, options), limit);
    } catch (error) {
      throw sendError(error, signal, serverTexts);
    }
    if (response.ok) return response;
    const error = await answerError(response);
    // A late refusal of an older session says nothing about the present one.
    const isOurs = session !== undefined && session === this.session;
    if (isOurs && error.status === 401 && error.code === 'not_signed_in')
      this.#events.emit('unauthorized');
    throw error;
  };

  #send(
    path: string,
    request: RequestInit,
    signal: AbortSignal | undefined,
    { stream, timeoutMs = answerTimeoutMs }: ApiOptions,
  ): Promise<Response> {
    const address = this.url(path);
    const init = { ...request, signal: signal ?? null };
    // The phone's plain HTTP client gives an answer only once it is whole.
    if (stream && phoneShell?.streamFetch) return phoneShell.streamFetch(address, init);
    const send = () => nativeFetch(address, { ...init, timeoutMs });
    const mayHang = request.method === 'GET' && timeoutMs > probeTimeoutMs;
    return mayHang && !this.baseUrl && sharesConnections() ? readInTurn(send) : send();
  }

  #retryLater(): void {
    if (this.#retry !== undefined) return;
    const delay = retrySteps[Math.min(this.#failures++, retrySteps.length - 1)];
    this.#retry = setTimeout(() => {
      this.#retry = undefined;
      void this.probe();
    }, delay);
  }

  #cancelRetry(): void {
    clearTimeout(this.#retry);
    this.#retry = undefined;
  }

  #watchWaking(): void {
    if (this.#watching) return;
    this.#watching = true;
    const wake = () => {
      if (this.available) return;
      this.#cancelRetry();
      void this.probe();
    };
    globalThis.addEventListener?.('online', wake);
    globalThis.document?.addEventListener('visibilitychange', () => {
      if (document.visibilityState === 'visible') wake();
    });
  }
}
