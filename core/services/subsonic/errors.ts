/**
 * Names the Subsonic error codes and gives each failure a sentence for the listener. SubsonicError
 * carries the code, so callers decide by number and not by text.
 */
export const subsonicErrorCodes = {
  generic: 0,
  missingParam: 10,
  clientTooOld: 20,
  serverTooOld: 30,
  wrongCredentials: 40,
  tokenNotSupported: 41,
  authMechanismNotSupported: 42,
  multipleAuth: 43,
  invalidApiKey: 44,
  notAuthorized: 50,
  notFound: 70,
} as const;

export class SubsonicError extends Error {
  override name = 'SubsonicError';

  constructor(
    message: string,
    /** -1 when the server gave no answer in its own form. */
    readonly code = -1,
    readonly httpStatus?: number,
  ) {
    super(message);
  }
}

const texts: Record<number, string> = {
  20: 'The server needs a newer client protocol.',
  30: 'The server is too old (needs Subsonic API 1.13 or newer).',
  40: 'Wrong username or password.',
  41: 'This server does not support token sign-in.',
  42: 'This server does not support token sign-in.',
  50: 'This user is not allowed to do that on the server.',
  70: 'Not found on the server.',
};

/**
 * The table wins over the server's own words. Code 10 has no entry: it shows the server's message,
 * or "Server error 10" when that is empty.
 */
export const subsonicErrorText = (code: number, message?: string): string =>
  texts[code] ?? (message || `Server error ${code}`);
