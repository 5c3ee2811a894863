/*
 * Sends requests to providers and turns what goes wrong into a `ProviderError` with a readable
 * message. The JSON, blob and form helpers go through `providerFetch`, which picks the way to
 * send, applies the time limit and refuses bad statuses. They then read the body through
 * `readBody`, since a request can still fail after its headers have come. JSON answers are checked
 * once more for an `error` inside a success. A cancel by the caller is handed back unwrapped, so
 * that it can be told from a failure.
 */
import { abortable, signalWithTimeout } from '@/core/flow';
import {
  type FetchOptions,
  isDesktop,
  isNative,
  nativeFetch,
  phoneShell,
  proxyErrorHeader,
  proxyFetch,
} from '@/core/platform';
import { parseJson } from '@/core/text';
import { isTimeout } from './apiError';
import {
  isWebPage,
  messageIn,
  oddAnswerText,
  ProviderError,
  providerErrorText,
  withoutKey,
} from './providerError';

export type ProviderFetch = (address: string, init?: RequestInit) => Promise<Response>;

export interface ProviderOptions {
  signal?: AbortSignal;
  timeoutMs?: number;
  /** The body is read as it arrives. */
  stream?: boolean;
  /** Sends the request in place of the shell's own fetch. */
  via?: ProviderFetch;
}

export const joinUrl = (base: string, path: string): string =>
  `${base.replace(/\/+$/, '')}/${path.replace(/^\/+/, '')}`;

export const platformFetch = (address: string, options: FetchOptions = {}): Promise<Response> =>
  isNative ? nativeFetch(address, options) : proxyFetch(address, options);

/**
 * The phone's streaming fetch is tried for https addresses alone. Without it, or when it fails for
 * a reason other than a cancel, `platformFetch` sends the request.
 */
async function streamFetch(address: string, options: FetchOptions = {}): Promise<Response> {
  if (phoneShell?.streamFetch && /^https:/i.test(address)) {
    try {
      return await phoneShell.streamFetch(address, options);
    } catch (error) {
      if (options.signal?.aborted) throw error;
    }
  }
  return platformFetch(address, options);
}

/** What to check, by the shell that could not get through. */
function unreachable(address: string, sendsForm: boolean): string {
  // "localhost:1234" reads as an address without a host.
  const host = (URL.canParse(address) && new URL(address).host) || address;
  const device = isDesktop ? 'computer' : isNative ? 'phone' : '';
  const checks = ['Check the address', 'that it is running'];
  if (device) checks.push(`that this ${device} is on its network`);
  // The phone's own HTTP client sends texts only: a recording goes by the page, which has to ask.
  if (!device || (isNative && sendsForm)) checks.push('that it allows this app (CORS)');
  return `Could not reach ${host}. ${checks.slice(0, -1).join(', ')}, and ${checks.at(-1)}.`;
}

interface Sent {
  address: string;
  signal?: AbortSignal;
  sendsForm?: boolean;
}

/**
 * The order matters: a timeout gets its own text before the cancel test, a cancel or a finished
 * `ProviderError` goes back as it is, and what is left counts as not reached.
 */
function sendError(error: unknown, { address, signal, sendsForm = false }: Sent): unknown {
  if (isTimeout(error)) return new ProviderError('The provider took too long to answer');
  const isCancel = signal?.aborted || (error instanceof Error && error.name === 'AbortError');
  if (isCancel || error instanceof ProviderError) return error;
  return new ProviderError(unreachable(address, sendsForm));
}

/** The raw answer of a successful request. */
export async function providerFetch(
  address: string,
  request: RequestInit = {},
  options: ProviderOptions = {},
): Promise<Response> {
  // Goes along with the request, so it still applies while a caller reads the body after this
  // function has returned.
  const signal = signalWithTimeout(options);
  // A caller's `via` wins over `stream`, which then has no effect here.
  const send: ProviderFetch = options.via ?? (options.stream ? streamFetch : platformFetch);
  const init: FetchOptions = {
    ...request,
    ...(signal && { signal }),
    ...(options.timeoutMs && { timeoutMs: options.timeoutMs }),
  };
  let response: Response;
  try {
    response = await abortable(send(address, init), signal);
  } catch (error) {
    const sendsForm = request.body instanceof FormData;
    // The caller's own signal, not the joined one: aborted must mean a cancel here, not that the
    // time ran out.
    throw sendError(error, { address, signal: options.signal, sendsForm });
  }
  // The header marks a failure of the proxy itself, whatever the status says, so it is tested
  // before `ok`.
  if (response.headers.has(proxyErrorHeader)) {
    const answer = await response.json().catch(() => null);
    const host = new URL(address).host;
    throw new ProviderError(answer?.error?.message || `Could not reach ${host}`);
  }
  if (!response.ok) {
    // The key is taken out first, since the body goes both into the message and onto the error. A
    // body that cannot be read counts as empty, and the text is then made from the status.
    const body = withoutKey(await response.text().catch(() => ''), request.headers);
    throw new ProviderError(providerErrorText(response.status, body), response.status, body);
  }
  return response;
}

/** Reads a body whose request can still be cancelled, time out or break off. */
async function readBody<Body>(
  read: () => Promise<Body>,
  address: string,
  options: ProviderOptions,
): Promise<Body> {
  try {
    return await read();
  } catch (error) {
    throw sendError(error, { address, signal: options.signal });
  }
}

const jsonPost = (body: unknown, headers: Record<string, string>): RequestInit => ({
  method: 'POST',
  headers: { 'Content-Type': 'application/json', ...headers },
  body: JSON.stringify(body),
});

/** Every answer is an object or a list; some providers tell of errors with a status of success. */
async function readJson<Answer>(
  response: Response,
  address: string,
  headers: Record<string, string>,
  options: ProviderOptions,
): Promise<Answer> {
  const { status } = response;
  const text = await readBody(() => response.text(), address, options);
  const answer = parseJson<Answer & object>(text);
  // Valid JSON is refused as well when it is a bare value such as `5` or `null`.
  if (!answer || typeof answer !== 'object') {
    throw new ProviderError(oddAnswerText(status, text), status);
  }
  refuseError(answer, status, headers);
  return answer;
}

function refuseError(answer: object, status: number, headers: Record<string, string>): void {
  const error = 'error' in answer && messageIn(answer.error);
  // The key is taken out here too, as `providerFetch` does so only for requests that failed by
  // status.
  if (error) throw new ProviderError(withoutKey(error, headers), status);
}

export async function providerPostJson<Answer = unknown>(
  address: string,
  body: unknown,
  headers: Record<string, string> = {},
  options: ProviderOptions = {},
): Promise<Answer> {
  const response = await providerFetch(address, jsonPost(body, headers), options);
  return readJson(response, address, headers, options);
}

export async function providerGetJson<Answer = unknown>(
  address: string,
  headers: Record<string, string> = {},
  options: ProviderOptions = {},
): Promise<Answer> {
  const response = await providerFetch(address, { headers }, options);
  return readJson(response, address, headers, options);
}

export async function providerPostBlob(
  address: string,
  body: unknown,
  headers: Record<string, string> = {},
  options: ProviderOptions = {},
): Promise<Blob> {
  const response = await providerFetch(address, jsonPost(body, headers), options);
  const audio = await readBody(() => response.blob(), address, options);
  // A success without a single byte would otherwise pass for a recording.
  if (audio.size === 0) throw new ProviderError('The voice came back empty');
  return audio;
}

/** For speech servers, which answer a form with JSON or with plain words. */
export async function providerPostForm(
  address: string,
  form: FormData,
  headers: Record<string, string> = {},
  options: ProviderOptions = {},
): Promise<string> {
  // No content type is set here: it has to name the form's boundary, which is settled when the
  // form is packed for sending.
  const response = await providerFetch(address, { method: 'POST', headers, body: form }, options);
  const text = await readBody(() => response.text(), address, options);
  if (isWebPage(text))
    throw new ProviderError(oddAnswerText(response.status, text), response.status);
  // Plain words do not parse and go back as they are. JSON is only looked at for an `error` and is
  // returned as text too, left for the caller to parse.
  const answer = parseJson(text);
  if (answer && typeof answer === 'object') refuseError(answer, response.status, headers);
  return text;
}
