import { parseJson } from '@/core/text';

/** A failed request to an AI or voice provider; the message is a finished sentence. */
export class ProviderError extends Error {
  override name = 'ProviderError';

  constructor(
    message: string,
    /** 0 when no answer came. */
    readonly status = 0,
    readonly body = '',
  ) {
    super(message);
  }

  /** Also what the message leaves out, such as the name of the field that was refused. */
  get wording(): string {
    return `${this.message} ${this.body.slice(0, 200)}`;
  }
}

/** A stream that sent nothing for too long. */
export class StallError extends ProviderError {
  override name = 'StallError';

  constructor(label: string, stallMs: number) {
    super(`${label} sent nothing for ${Math.round(stallMs / 1000)} s`);
  }
}

const messageKeys = ['error', 'message', 'msg', 'detail', 'errors'];
const markup = /<[a-z!/]/i;
export const isWebPage = (body: string) => /^\s*</.test(body);

/** What a provider says in its own words, wherever its answer keeps them; never markup or JSON. */
export function messageIn(value: unknown): string | undefined {
  if (typeof value === 'string') {
    const inner = /^\s*[[{]/.test(value) && parseJson<object>(value);
    if (inner || /^\s*\{/.test(value)) return messageIn(inner);
    const text = value.replace(/\s+/g, ' ').trim();
    return text && !markup.test(text) ? text.slice(0, 300) : undefined;
  }
  if (typeof value !== 'object' || !value) return undefined;
  const parts: unknown[] = Array.isArray(value)
    ? value
    : messageKeys.map((key): unknown => Reflect.get(value, key));
  for (const part of parts) {
    const found = messageIn(part);
    if (found) return found;
  }
  return undefined;
}

/** An answer that is none: a sign-in page of the network, the page of a proxy, a stranger's form. */
export const oddAnswerText = (status: number, body: string): string =>
  isWebPage(body)
    ? `The provider answered with a web page (HTTP ${status})`
    : 'The provider gave an answer Tembrel cannot read';

/** A list in an answer that may hold anything in its place. */
export function answerList<Entry extends object>(value: unknown): Entry[] {
  if (value === undefined || value === null) return [];
  if (!Array.isArray(value)) throw new ProviderError(oddAnswerText(200, ''));
  return value.filter((entry) => typeof entry === 'object' && entry);
}

export function providerErrorText(status: number, body: string): string {
  const json = parseJson<object>(body);
  const said = json && messageIn(json);
  if (said) return `${said} (HTTP ${status})`;
  if (status === 404) return 'Not found: check the address and model (HTTP 404)';
  if (isWebPage(body)) return oddAnswerText(status, body);
  if (status === 401 || status === 403) return `The provider refused the key (HTTP ${status})`;
  if (json) return `${oddAnswerText(status, body)} (HTTP ${status})`;
  return messageIn(body)?.slice(0, 200) ?? `HTTP ${status}`;
}

/** Some providers repeat the key that they refuse, and what they say is shown. */
export function withoutKey(text: string, headers?: HeadersInit): string {
  let shown = text;
  for (const [name, value] of new Headers(headers)) {
    const key = value.replace(/^Bearer\s+/i, '');
    if (/authorization|key/i.test(name) && key.length >= 8) shown = shown.replaceAll(key, '…');
  }
  return shown;
}
