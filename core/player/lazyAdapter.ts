import type { Track, TrackSource } from '@/core/db';
import { createEmitter } from '@/core/flow';
import type { AdapterEvents, PlayerAdapter } from './types';

/** Stands for an adapter whose code is fetched with its first song: a saved queue may begin with one. */
export class LazyAdapter implements PlayerAdapter {
  readonly #events = createEmitter<AdapterEvents>();
  readonly on = this.#events.on;
  #real: PlayerAdapter | undefined;
  #coming: Promise<PlayerAdapter> | undefined;
  /** Grows with every song that is loaded or let go. */
  #turn = 0;

  constructor(
    readonly id: TrackSource,
    private readonly fetch: () => Promise<PlayerAdapter>,
  ) {}

  canPlay({ source }: Track): boolean {
    return source === this.id;
  }

  async load(track: Track): Promise<void> {
    const turn = ++this.#turn;
    const adapter = await this.#fetched();
    // Another song, or none, may have been asked for while the code came.
    if (turn === this.#turn) await adapter.load(track);
  }

  async play(): Promise<void> {
    await this.#real?.play();
  }

  pause(): void {
    this.#real?.pause();
  }

  seek(ms: number): void {
    this.#real?.seek(ms);
  }

  volume(level: number): void {
    this.#real?.volume(level);
  }

  rampVolume(level: number, ms: number): void {
    if (this.#real?.rampVolume) this.#real.rampVolume(level, ms);
    else this.#real?.volume(level);
  }

  unload(): void {
    this.#turn++;
    this.#real?.unload?.();
  }

  async probe(track: Track): Promise<void> {
    await (await this.#fetched()).probe?.(track);
  }

  #fetched(): Promise<PlayerAdapter> {
    this.#coming ??= this.fetch().then(
      (adapter) => {
        for (const event of ['time', 'play', 'pause', 'ended', 'error'] as const)
          adapter.on(event, (payload) => this.#events.emit(event, payload as never));
        this.#real = adapter;
        return adapter;
      },
      (error) => {
        this.#coming = undefined;
        throw error;
      },
    );
    return this.#coming;
  }
}
