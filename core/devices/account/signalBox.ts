import { openSignal, ReplayGuard, type SignalMessage, sealSignal } from '@/core/account';
import { serial } from '@/core/flow';

const maxKnown = 512;

interface SignalBoxOptions {
  /** The account's key for signals. */
  key(): CryptoKey | undefined;
  me(): string | undefined;
  /** The server's time, since the devices' own clocks differ. */
  now(): number;
  opened(from: string, message: SignalMessage): void;
  wrongTime(from: string, skewMs: number): void;
}

/** Closes and opens what linked devices tell each other through the server. */
export class SignalBox {
  readonly #options: SignalBoxOptions;
  readonly #replays = new ReplayGuard();
  readonly #known = new Set<string>();
  readonly #inTurn = serial();

  constructor(options: SignalBoxOptions) {
    this.#options = options;
  }

  async seal(to: string, message: SignalMessage): Promise<string | undefined> {
    const { key, me, now } = this.#options;
    const [used, from] = [key(), me()];
    return used && from ? sealSignal(used, from, to, message, now()) : undefined;
  }

  /** One after the other, so that candidates don't come before their offer. */
  receive(from: string, data: string): Promise<void> {
    const id = `${from}\0${data}`;
    if (this.#known.has(id)) return Promise.resolve();
    this.#known.add(id);
    const [oldest] = this.#known;
    if (this.#known.size > maxKnown && oldest) this.#known.delete(oldest);
    return this.#inTurn(() => this.#open(from, data));
  }

  async #open(from: string, data: string): Promise<void> {
    const { key, me, now, opened, wrongTime } = this.#options;
    const [used, to] = [key(), me()];
    if (!used || !to) return;
    const signal = await openSignal(used, from, to, data, this.#replays, now());
    if (!signal.fail) opened(from, signal.payload);
    else if (signal.fail === 'time') wrongTime(from, signal.skewMs);
  }
}
