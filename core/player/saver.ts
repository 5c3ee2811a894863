import type { PlayQueue } from './queue';
import { type PlayerPrefs, savePlace, saveResume, writePrefs } from './saved';

const betweenWritesMs = 5000;
const settleMs = 1000;

/** Decides when the queue and the preferences are written. A write that fails stops no music. */
export class Saver {
  private timer: ReturnType<typeof setTimeout> | undefined;
  private lastWrite = 0;
  /** Off until the last queue was read: what is there before must not replace it. */
  private on = false;

  constructor(
    private readonly persist: boolean,
    private readonly read: {
      prefs(): PlayerPrefs;
      place(): [queue: PlayQueue, positionMs: number];
    },
  ) {}

  /** Keeps nothing more of a listener who signs out, until something new is played. */
  stop(): void {
    this.on = false;
    clearTimeout(this.timer);
  }

  start(): void {
    this.on = this.persist;
  }

  prefs(): void {
    if (this.on) void writePrefs(this.read.prefs()).catch(() => {});
  }

  now(): void {
    if (!this.on) return;
    clearTimeout(this.timer);
    this.lastWrite = Date.now();
    void saveResume(...this.read.place()).catch(() => {});
  }

  /** The page is hidden, or about to go. */
  leaving(): void {
    if (!this.on) return;
    savePlace(...this.read.place());
    this.now();
  }

  /** The position changes several times a second, and the queue may be long. */
  soon(): void {
    if (!this.on) return;
    clearTimeout(this.timer);
    if (Date.now() - this.lastWrite > betweenWritesMs) this.now();
    else this.timer = setTimeout(() => this.now(), settleMs);
  }
}
