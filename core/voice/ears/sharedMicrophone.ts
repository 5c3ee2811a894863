/*
 * Lends one open microphone to the listens that ask for it and counts its users. When the last one
 * leaves, it is closed at once or after keepOpenMs, and a use that comes earlier cancels that
 * timer.
 */
import { abortable } from '@/core/flow';
import type { Microphone, OpenMicrophone } from './microphone';

/** One microphone for all listens of a call: opening it each time would lose the first words. */
export class SharedMicrophone {
  private opened: { life: AbortController; microphone: Promise<Microphone> } | undefined;
  private users = 0;
  private closing: ReturnType<typeof setTimeout> | undefined;

  constructor(
    private readonly open: OpenMicrophone,
    /** How long it stays open for the next listen. */
    private readonly keepOpenMs: number,
  ) {}

  async use<Result>(
    signal: AbortSignal,
    job: (microphone: Microphone) => Promise<Result>,
  ): Promise<Result> {
    clearTimeout(this.closing);
    this.users++;
    try {
      // The caller's signal ends only the wait for the microphone. The opening itself hangs on the
      // life signal, which close aborts.
      return await job(await abortable(this.take(), signal));
    } finally {
      if (--this.users === 0) this.closeLater();
    }
  }

  close(): void {
    clearTimeout(this.closing);
    this.opened?.life.abort();
    this.opened = undefined;
  }

  private async take(): Promise<Microphone> {
    const known = this.opened;
    if (known) {
      const microphone = await known.microphone;
      if (microphone.live || this.opened !== known) return microphone;
      this.close();
    }
    const life = new AbortController();
    const opened = { life, microphone: this.open(life.signal) };
    this.opened = opened;
    opened.microphone.catch(() => {
      // A failed opening is forgotten so that the next use tries again. The comparison keeps a
      // late failure from wiping out a newer opening.
      if (this.opened === opened) this.opened = undefined;
    });
    return opened.microphone;
  }

  private closeLater(): void {
    if (this.keepOpenMs > 0) this.closing = setTimeout(() => this.close(), this.keepOpenMs);
    else this.close();
  }
}
