import { longestTurnMs } from './types';

export const frameMs = 20;

export interface VadOptions {
  /** How far above the noise a voice is. */
  marginDb: number;
  /** How much softer it may get once it has begun. */
  holdDb: number;
  /** Nothing softer than this is a voice, however quiet the room. */
  minDb: number;
  /** So many voiced frames of the window begin a speech. */
  onsetFrames: number;
  onsetWindow: number;
  /** The pause that ends it. */
  hangoverMs: number;
  maxMs: number;
  /** Frames at the start that only measure the noise. */
  calibrateFrames: number;
  /** The noise as an earlier listen left it, in place of measuring. */
  floorDb?: number;
}

const defaults: VadOptions = {
  marginDb: 12,
  holdDb: 5,
  minDb: -55,
  onsetFrames: 6,
  onsetWindow: 10,
  hangoverMs: 700,
  maxMs: longestTurnMs,
  calibrateFrames: 10,
};

/** While a host speaks, some of the host comes back through the microphone. */
export const bargeInTuning: Partial<VadOptions> = {
  marginDb: 13,
  minDb: -40,
  onsetFrames: 10,
  onsetWindow: 15,
};

/** Times count from the first frame. */
export type VadEvent =
  { type: 'start'; atMs: number } | { type: 'end'; atMs: number; capped: boolean };

const silenceDb = -100;

export function levelDb(samples: Float32Array): number {
  const power = samples.reduce((sum, sample) => sum + sample * sample, 0) / samples.length;
  const rms = Math.sqrt(power);
  return rms > 1e-5 ? 20 * Math.log10(rms) : silenceDb;
}

/** Finds where one speech begins and ends, from the loudness of each frame. */
export class VoiceDetector {
  floorDb: number;
  ended = false;
  private readonly options: VadOptions;
  private readonly calibration: number[] = [];
  /** Whether it knows the room's noise. */
  calibrated: boolean;
  private frames = 0;
  private startFrame: number | undefined;
  private lastVoiced = 0;
  private recent: boolean[] = [];

  constructor(options: Partial<VadOptions> = {}) {
    this.options = { ...defaults, ...options };
    this.calibrated = this.options.floorDb !== undefined;
    this.floorDb = this.options.floorDb ?? this.options.minDb;
  }

  get speaking(): boolean {
    return this.startFrame !== undefined && !this.ended;
  }

  get nowMs(): number {
    return this.frames * frameMs;
  }

  /** Voiced frames of late: someone may be beginning to speak. */
  get recentVoice(): number {
    return this.recent.filter(Boolean).length;
  }

  /** For how long someone may have been speaking, before it is sure. */
  get voiceMs(): number {
    const first = this.recent.indexOf(true);
    return first < 0 ? 0 : (this.recent.length - first) * frameMs;
  }

  push(level: number): VadEvent | undefined {
    if (this.ended) return undefined;
    const frame = this.frames++;
    const db = Number.isFinite(level) ? level : silenceDb;
    if (!this.calibrated) {
      this.calibrate(db);
      return undefined;
    }
    this.hear(db, frame);
    return this.speaking ? this.findEnd(frame) : this.findStart(frame);
  }

  /** Ends a speech in progress. */
  stop(): VadEvent | undefined {
    return this.speaking ? this.end(this.nowMs, false) : undefined;
  }

  /** The quieter half is the room; a cough among the frames must not count. */
  private calibrate(db: number): void {
    const levels = this.calibration;
    levels.push(db);
    if (levels.length < this.options.calibrateFrames) return;
    const quiet = levels.toSorted((a, b) => a - b).slice(0, Math.ceil(levels.length / 2));
    this.floorDb = quiet.reduce((sum, each) => sum + each, 0) / quiet.length;
    this.calibrated = true;
  }

  private hear(db: number, frame: number): void {
    const { marginDb, minDb, holdDb, onsetWindow } = this.options;
    const hold = this.speaking ? holdDb : 0;
    const voiced = db > Math.max(this.floorDb + marginDb, minDb) - hold;
    if (voiced) this.lastVoiced = frame;
    else this.floorDb += (db - this.floorDb) * (db < this.floorDb ? 0.3 : 0.05);
    this.recent = [...this.recent, voiced].slice(-onsetWindow);
  }

  private findStart(frame: number): VadEvent | undefined {
    if (this.recentVoice < this.options.onsetFrames) return undefined;
    this.startFrame = frame + 1 - this.recent.length + this.recent.indexOf(true);
    return { type: 'start', atMs: this.startFrame * frameMs };
  }

  private findEnd(frame: number): VadEvent | undefined {
    const { maxMs, hangoverMs } = this.options;
    const spokenMs = (frame + 1 - (this.startFrame ?? 0)) * frameMs;
    if (spokenMs >= maxMs) return this.end(this.nowMs, true);
    if ((frame - this.lastVoiced) * frameMs < hangoverMs) return undefined;
    return this.end((this.lastVoiced + 1) * frameMs, false);
  }

  private end(atMs: number, capped: boolean): VadEvent {
    this.ended = true;
    return { type: 'end', atMs, capped };
  }
}
