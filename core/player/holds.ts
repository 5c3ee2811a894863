import { clamp } from '@/core/text';
import type { HoldJob, HoldLimits } from './types';

export type HoldReason = 'done' | 'skip' | 'pause' | 'timeout' | 'error';

export interface HoldOutcome {
  reason: HoldReason;
  /** The break started the next song itself, to talk over its first bars. */
  intro: boolean;
}

export interface BreakHoldsOptions {
  idleTimeoutMs?: number;
  maxMs?: number;
  voiceBusy(): boolean;
  stopVoice(): void;
  /** True when a run starts, false when it ends. */
  onChange(holding: boolean): void;
}

interface Job {
  run: HoldJob;
  maxMs: number;
  idleMs: number;
}

interface RunningJob {
  controller: AbortController;
  lastActivity: number;
  intro: boolean;
  reason?: HoldReason;
}

/**
 * The breaks that wait for the current song's end, with a watchdog: one that goes quiet or on for
 * too long is ended, so that the listener is never left in silence.
 */
export class BreakHolds {
  private jobs: Job[] = [];
  private current: RunningJob | undefined;
  private readonly idleTimeoutMs: number;
  private readonly maxMs: number;

  constructor(private readonly options: BreakHoldsOptions) {
    this.idleTimeoutMs = options.idleTimeoutMs ?? 25_000;
    this.maxMs = options.maxMs ?? 180_000;
  }

  get pending(): boolean {
    return this.jobs.length > 0;
  }

  get running(): boolean {
    return this.current !== undefined;
  }

  get aborted(): boolean {
    return this.current?.controller.signal.aborted ?? false;
  }

  /** A break airs and the next song has not begun. */
  get between(): boolean {
    return this.current?.intro === false;
  }

  add(run: HoldJob, limits: HoldLimits = {}): void {
    const maxMs = limits.maxMs && limits.maxMs > 0 ? clamp(limits.maxMs, 50, 600_000) : this.maxMs;
    const idleMs =
      limits.idleMs && limits.idleMs > 0
        ? clamp(limits.idleMs, 20, maxMs)
        : Math.min(this.idleTimeoutMs, maxMs);
    this.jobs.push({ run, maxMs, idleMs });
  }

  clear(): void {
    this.jobs = [];
  }

  activity(): void {
    if (this.current) this.current.lastActivity = Date.now();
  }

  markIntro(): void {
    if (this.current) this.current.intro = true;
  }

  abort(reason: 'skip' | 'pause'): void {
    if (!this.current) return;
    // Over an intro only the talk ends; breaks asked for since belong to the song that plays now.
    if (!this.current.intro) this.clear();
    this.end(this.current, reason);
  }

  async run(): Promise<HoldOutcome> {
    const outcome: HoldOutcome = { reason: 'done', intro: false };
    if (!this.pending) return outcome;
    this.options.onChange(true);
    try {
      for (let job = this.jobs.shift(); job; job = this.jobs.shift()) {
        const running = {
          controller: new AbortController(),
          lastActivity: Date.now(),
          intro: false,
        };
        this.current = running;
        outcome.reason = await this.runJob(job, running);
        outcome.intro = running.intro;
        if (outcome.intro || outcome.reason === 'skip' || outcome.reason === 'pause') break;
      }
    } finally {
      this.current = undefined;
      this.options.onChange(false);
    }
    return outcome;
  }

  private end(running: RunningJob, reason: HoldReason): void {
    if (running.controller.signal.aborted) return;
    running.reason = reason;
    running.controller.abort();
    this.options.stopVoice();
  }

  private async runJob(job: Job, running: RunningJob): Promise<HoldReason> {
    const { signal } = running.controller;
    const start = Date.now();
    const watchdog = setInterval(
      () => {
        const now = Date.now();
        const idle = !this.options.voiceBusy() && now - running.lastActivity > job.idleMs;
        if (idle || now - start > job.maxMs) this.end(running, 'timeout');
      },
      clamp(job.idleMs / 4, 20, 500),
    );
    const aborted = new Promise<HoldReason>((resolve) => {
      signal.addEventListener('abort', () => resolve(running.reason ?? 'skip'), { once: true });
    });
    // On the next turn, so that everyone knows of the hold before the break begins.
    const finished = new Promise((resolve) => setTimeout(resolve))
      .then(() => job.run(signal))
      .then(
        (): HoldReason => 'done',
        (error): HoldReason => {
          if (signal.aborted) return running.reason ?? 'skip';
          console.warn('[tembrel] break failed, playing on', error);
          return 'error';
        },
      );
    try {
      return await Promise.race([aborted, finished]);
    } finally {
      clearInterval(watchdog);
    }
  }
}
