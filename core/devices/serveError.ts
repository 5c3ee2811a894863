import { errorMessage } from '@/core/text';
import { CodedError } from './codedError';
import type { AnswerWriter } from './links/answerWriter';
import type { LinkErrorCode } from './links/frames';

/** Why this device cannot answer another one. */
export class ServeError extends CodedError<LinkErrorCode> {}

/** Tells the other device, unless it has stopped waiting; anything unforeseen under `otherwise`. */
export function answerError(
  answer: AnswerWriter,
  error: unknown,
  otherwise: { code: LinkErrorCode; message: (reason: string) => string },
): void {
  if (answer.signal.aborted) return;
  if (error instanceof ServeError) answer.error(error.code, error.message);
  else answer.error(otherwise.code, otherwise.message(errorMessage(error)));
}
