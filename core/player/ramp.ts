export const clamp01 = (level: number): number => (level > 0 ? Math.min(1, level) : 0);

/** A level from 0 to 1 that moves in a straight line. Reading it changes nothing. */
export class LevelRamp {
  private from: number;
  private to: number;
  private start = 0;
  private dur = 0;

  constructor(
    level: number,
    private readonly now: () => number = () => performance.now(),
  ) {
    this.from = this.to = clamp01(level);
  }

  get value(): number {
    const done = this.dur > 0 ? Math.max(0, (this.now() - this.start) / this.dur) : 1;
    return done >= 1 ? this.to : this.from + (this.to - this.from) * done;
  }

  get target(): number {
    return this.to;
  }

  get remainingMs(): number {
    return Math.max(0, this.start + this.dur - this.now()) * Math.sign(this.dur);
  }

  get ramping(): boolean {
    return this.remainingMs > 0;
  }

  set(level: number): void {
    this.from = this.to = clamp01(level);
    this.dur = 0;
  }

  /** Returns the level it starts from, for outputs that run the same ramp themselves. */
  rampTo(level: number, ms: number): number {
    const from = this.value;
    this.from = from;
    this.to = clamp01(level);
    this.start = this.now();
    this.dur = Math.max(0, ms);
    return from;
  }
}
