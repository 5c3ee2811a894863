/*
 * Sends a JSON request through `helperFetch`, under a time limit joined with the caller's signal,
 * and gives back the parsed answer. A refused answer and a failure on the way end in the same
 * catch, where `sendError` makes the error to throw.
 */
import { abortable, signalWithTimeout } from '@/core/flow';
import { helperFetch } from '@/core/platform';
import { answerError, sendError } from './apiError';

const answerTimeoutMs = 30_000;

const texts = {
  timeout: 'Tembrel on this computer took too long to answer',
  offline: 'The Tembrel helper on this computer is not answering. Restart Tembrel.',
};

/** One JSON request to the helper that runs beside the desktop app. */
export async function helperApi<Answer = unknown>(
  method: string,
  path: string,
  body?: unknown,
  options: { timeoutMs?: number; signal?: AbortSignal } = {},
): Promise<Answer> {
  const { signal, timeoutMs = answerTimeoutMs } = options;
  const limit = signalWithTimeout({ signal, timeoutMs });
  // A GET or HEAD without a body sends none and no content type; other methods send `{}` in its
  // place.
  const sent = /^(GET|HEAD)$/.test(method) ? body : (body ?? {});
  const request: RequestInit = {
    method,
    headers: {
      accept: 'application/json',
      ...(sent !== undefined && { 'content-type': 'application/json' }),
    },
    ...(sent !== undefined && { body: JSON.stringify(sent) }),
    ...(limit && { signal: limit }),
  };
  try {
    const response = await abortable(helperFetch(path, request), limit);
    if (!response.ok) throw await answerError(response);
    return await response.json();
  } catch (error) {
    // Gets the caller's own signal, not the joined `limit`, which the time limit aborts as well.
    throw sendError(error, signal, texts);
  }
}
