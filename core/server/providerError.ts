import { parseJson } from './json';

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
}

/** A stream that sent nothing for too long. */
export class StallError extends ProviderError {
  override name = 'StallError';

  constructor(label: string, stallMs: number) {
    super(`${label} sent nothing for ${Math.round(stallMs / 1000)} s`);
  }
}

const textIn = (value: unknown): string | undefined =>
  typeof value === 'string' ? value || undefined : undefined;
const messageIn = (value: unknown): string | undefined =>
  textIn((value as { message?: unknown } | null | undefined)?.message);

export function providerErrorText(status: number, body: string): string {
  const json = parseJson<{ error?: unknown; detail?: unknown }>(body);
  const said =
    textIn(json?.error) ??
    messageIn(json?.error) ??
    messageIn(json) ??
    textIn(json?.detail) ??
    messageIn(json?.detail);
  if (said) return `${said} (HTTP ${status})`;
  if (status === 401 || status === 403) return `The provider refused the key (HTTP ${status})`;
  if (status === 404) return 'Not found: check the address and model (HTTP 404)';
  return body.trim().slice(0, 200) || `HTTP ${status}`;
}
