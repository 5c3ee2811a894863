/** A failed request to the account server; the message is a finished sentence for the listener. */
export class ApiError extends Error {
  override name = 'ApiError';

  constructor(
    /** 0 when no answer came. */
    readonly status: number,
    readonly code: string,
    message: string,
  ) {
    super(message);
  }
}

export const isOfflineError = (error: unknown): boolean =>
  error instanceof ApiError &&
  (error.status === 0 || error.code === 'offline' || error.code === 'timeout');

export const isTimeout = (error: unknown): boolean =>
  error instanceof Error && error.name === 'TimeoutError';

/** Far longer than any sentence for the listener; a page can't show whatever a server sends. */
const maxMessage = 1000;

/** The error that an answer other than a success stands for. */
export async function answerError(response: Response): Promise<ApiError> {
  const { status } = response;
  const body: { error?: { code?: string; message?: string } } | null = await response
    .json()
    .catch(() => null);
  const message = body?.error?.message || response.statusText || `HTTP ${status}`;
  const code = body?.error?.code || `http_${status}`;
  return new ApiError(status, code, String(message).slice(0, maxMessage));
}

/** The error that a request stands for whose answer did not come, or not whole. */
export function sendError(
  error: unknown,
  signal: AbortSignal | undefined,
  texts: { timeout: string; offline: string },
): unknown {
  if (error instanceof ApiError) return error;
  if (isTimeout(error)) return new ApiError(0, 'timeout', texts.timeout);
  return signal?.aborted ? error : new ApiError(0, 'offline', texts.offline);
}
