import { readAppLink } from '@/core/platform';
import {
  type AccountSession,
  ApiError,
  type ServerClient,
  storePkce,
  takePkce,
} from '@/core/server';
import { safeErrorCode, signInErrorText } from './errorTexts';
import type { AccountSessions } from './sessions';

const pkceKey = 'auth:pkce';
const patienceMs = 300_000;

interface Pending {
  resolve(session: AccountSession | undefined): void;
  reject(error: unknown): void;
  timer: ReturnType<typeof setTimeout>;
}

export interface ProviderOptions {
  scopes?: string[];
  /** Adds the provider to the account that is signed in. */
  link?: boolean;
  /** The route to come back to, where the page itself leaves. */
  returnTo: string;
}

interface Collaborators {
  client: ServerClient;
  sessions: AccountSessions;
  /** Whether the result comes back to the app by link; otherwise the page leaves and returns. */
  isAppMode(): boolean;
  open(address: string): Promise<void>;
}

/** Signs in with an account elsewhere, on a page of the server and the provider. */
export class ProviderSignIn {
  readonly #use: Collaborators;
  #pending: Pending | undefined;

  constructor(collaborators: Collaborators) {
    this.#use = collaborators;
  }

  /** Never settles where the page leaves for it. */
  async start(
    provider: string,
    { scopes = [], link = false, returnTo }: ProviderOptions,
  ): Promise<AccountSession | undefined> {
    const { client, sessions, isAppMode, open } = this.#use;
    const startPage = (query: Record<string, string>) => {
      const given = Object.entries({ ...query, scopes: scopes.join(',') });
      const text = new URLSearchParams(given.filter(([, value]) => value));
      return client.url(`/auth/${encodeURIComponent(provider)}/start?${text}`);
    };
    if (!isAppMode()) {
      await sessions.settleLogout();
      await open(startPage({ link: link ? '1' : '', return: returnTo }));
      return new Promise(() => {});
    }
    const asksMore = scopes.length > 0 && client.signedIn;
    const { ticket } =
      link || asksMore
        ? await client.request<{ ticket: string }>('POST', '/api/auth/link-ticket')
        : { ticket: '' };
    const cc = await storePkce(pkceKey);
    const signedIn = this.#wait();
    open(startPage({ app: '1', cc, link: ticket })).catch((error) => this.#claim()?.reject(error));
    return signedIn;
  }

  /** Ends a sign-in that came back by an app link, also one from before a reload. */
  async finish(link: string): Promise<boolean> {
    const { client } = this.#use;
    const { scheme, target, query } = readAppLink(link) ?? {};
    if (!query || target !== 'auth' || scheme !== (client.config?.appScheme ?? 'tembrel')) {
      return false;
    }
    const pending = this.#claim();
    try {
      const session = await this.#fetch(query);
      pending?.resolve(session);
    } catch (error) {
      if (!pending) throw error;
      pending.reject(error);
    }
    return true;
  }

  async #fetch(query: URLSearchParams): Promise<AccountSession | undefined> {
    const { client, sessions } = this.#use;
    const refusal = query.get('error');
    if (refusal) throw new ApiError(400, safeErrorCode(refusal), signInErrorText(refusal));
    const code = query.get('code');
    const linkCode = query.get('linkcode');
    if (!code && !linkCode) return sessions.me();
    const verifier = await takePkce(pkceKey);
    if (!verifier) throw new ApiError(400, 'not_started', signInErrorText('not_started'));
    if (code) {
      const body = { code, verifier };
      return sessions.adopt(await client.request('POST', '/api/auth/exchange', body));
    }
    await client.request('POST', '/api/auth/link/finish', { code: linkCode, verifier });
    return sessions.me();
  }

  #wait(): Promise<AccountSession | undefined> {
    this.#claim()?.reject(new Error('Sign-in restarted'));
    return new Promise((resolve, reject) => {
      const timer = setTimeout(() => {
        this.#claim();
        reject(new ApiError(0, 'timeout', 'Sign-in took too long. Try again.'));
      }, patienceMs);
      this.#pending = { resolve, reject, timer };
    });
  }

  /** Whoever takes it ends it: a second link finds none. */
  #claim(): Pending | undefined {
    const pending = this.#pending;
    this.#pending = undefined;
    clearTimeout(pending?.timer);
    return pending;
  }
}
