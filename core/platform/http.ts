import { abortable, signalWithTimeout } from '@/core/flow';
import { base64Decode } from './base64';
import type { HttpPlugin } from './phone';
import { desktopBridge, plugin } from './shell';

export interface FetchOptions extends RequestInit {
  timeoutMs?: number;
}

export const isHttpUrl = (text: string): boolean =>
  /^https?:\/\/\S+$/i.test(text.trim()) && URL.canParse(text.trim());

/** False for what is no web address: only web addresses can go around the page's origin rules. */
export function isCrossOrigin(address: string): boolean {
  const page = globalThis.location;
  if (!URL.canParse(address, page?.href)) return false;
  const url = new URL(address, page?.href);
  return /^https?:$/.test(url.protocol) && url.origin !== page?.origin;
}

/** The header by which the desktop's helper marks a proxied request that failed. */
export const proxyErrorHeader = 'x-tb-proxy-error';

export async function helperFetch(path: string, options: RequestInit = {}): Promise<Response> {
  if (!desktopBridge) throw new Error('Not in the desktop app');
  const { url, token } = desktopBridge.helper;
  const headers = new Headers(options.headers);
  headers.set('x-tb-helper', token);
  return fetch(url + path, { ...options, headers, credentials: 'omit' });
}

export const proxyFetch = (address: string, options?: RequestInit): Promise<Response> =>
  desktopBridge && isCrossOrigin(address)
    ? helperFetch(`/proxy?url=${encodeURIComponent(address)}`, options)
    : fetch(address, options);

/**
 * On the phone a write to another origin goes through the phone's own HTTP client, which asks no
 * server for leave first. Everything else is a plain fetch.
 */
export function nativeFetch(address: string, options: FetchOptions = {}): Promise<Response> {
  const { method = 'GET', body, signal } = options;
  const http = plugin('Http');
  const native =
    http &&
    isCrossOrigin(address) &&
    !/^(GET|HEAD)$/i.test(method) &&
    (body == null || typeof body === 'string' || isJson(body));
  if (!native) return fetch(address, { ...options, signal: signalWithTimeout(options) ?? null });
  return abortable(nativeRequest(http, address, method, options), signal);
}

/** A long text comes as a blob, for the browser sends that without holding up the page. */
const isJson = (body: unknown): body is Blob =>
  body instanceof Blob && body.type === 'application/json';

async function nativeRequest(
  http: HttpPlugin,
  url: string,
  method: string,
  { headers: given, body, timeoutMs, signal }: FetchOptions,
): Promise<Response> {
  // A request that was cancelled before it began must not change anything at the other end.
  signal?.throwIfAborted();
  const headers = new Headers(given);
  const text = isJson(body) ? await body.text() : body;
  const data = typeof text === 'string' ? text : undefined;
  if (data !== undefined && !headers.has('content-type'))
    headers.set('content-type', 'text/plain;charset=UTF-8');
  const answer = await http.request({
    url,
    method,
    headers: Object.fromEntries(headers),
    responseType: 'arraybuffer',
    ...(data !== undefined && { data }),
    ...(timeoutMs && { connectTimeout: timeoutMs, readTimeout: timeoutMs }),
  });
  return toResponse(answer);
}

function toResponse(answer: Awaited<ReturnType<HttpPlugin['request']>>): Response {
  const headers = new Headers();
  for (const [name, value] of Object.entries(answer.headers ?? {}))
    if (value != null) headers.set(name, value);
  const status = answer.status >= 200 && answer.status <= 599 ? answer.status : 502;
  const isText = answer.status >= 400 || /json/i.test(headers.get('content-type') ?? '');
  const response = new Response(
    answer.data == null || [101, 204, 205, 304].includes(answer.status)
      ? null
      : bodyOf(answer.data, isText),
    { status, headers },
  );
  if (answer.url) Object.defineProperty(response, 'url', { value: answer.url });
  return response;
}

function bodyOf(data: unknown, isText: boolean): BodyInit {
  if (typeof data !== 'string') return JSON.stringify(data);
  if (isText) return data;
  try {
    return base64Decode(data);
  } catch {
    return data;
  }
}
