import { abortable, eitherSignal } from '@/core/flow';
import { StallError } from './providerError';

/** The limit for replies that stream straight from a provider. */
export const streamStallMs = 120_000;

export type StallJob<Result> = (
  signal: AbortSignal,
  /** Something arrived: the wait starts anew. */
  touch: () => void,
  /** The reply is long enough: ends the request, not the job. */
  stopEarly: () => void,
) => Promise<Result>;

/** Runs a job that reads a stream, and fails it when the stream falls silent. */
export async function withStallGuard<Result>(
  stallMs: number | undefined,
  caller: AbortSignal | undefined,
  label: string,
  job: StallJob<Result>,
): Promise<Result> {
  const stall = new AbortController();
  const enough = new AbortController();
  const failed = caller ? eitherSignal(caller, stall.signal) : stall.signal;
  failed.throwIfAborted();
  let timer: ReturnType<typeof setTimeout> | undefined;
  const touch = () => {
    clearTimeout(timer);
    if (stallMs && !failed.aborted)
      timer = setTimeout(() => stall.abort(new StallError(label, stallMs)), stallMs);
  };
  const stopEarly = () => enough.abort(new DOMException('Long enough', 'AbortError'));
  touch();
  try {
    const running = job(eitherSignal(failed, enough.signal), touch, stopEarly);
    return await abortable(running, failed);
  } finally {
    clearTimeout(timer);
  }
}
