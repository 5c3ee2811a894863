import type { Ears, ListenRequest } from '@/core/voice';

type Request = Omit<ListenRequest, 'signal' | 'finish'>;

/** The listens of one call: one at a time, and another while a host speaks. */
export class Listens {
  private readonly running = new Set<{ cancel: AbortController; finish: AbortController }>();

  constructor(private readonly ears: Ears) {}

  async listen(request: Request): Promise<string> {
    const own = { cancel: new AbortController(), finish: new AbortController() };
    this.running.add(own);
    const { signal } = own.cancel;
    try {
      return await this.ears.listen({ ...request, signal, finish: own.finish.signal });
    } finally {
      this.running.delete(own);
    }
  }

  /** Takes what was heard so far. */
  finish(): void {
    for (const { finish } of this.running) finish.abort();
  }

  /** Forgets what was heard. */
  drop(): void {
    for (const { cancel } of this.running) cancel.abort();
  }

  /** Nobody listens, and the microphone is free. */
  close(): void {
    this.drop();
    this.ears.release?.();
  }
}
