import type { Track } from '@/core/db';

export type PlayerStatus = 'idle' | 'loading' | 'playing' | 'paused';
export type RepeatMode = 'off' | 'all' | 'one';

/** What a queue came from, and the route that shows it. */
export interface QueueSource {
  from?: string;
  to?: string;
}

export interface PlayerState {
  /** "idle": there is no current song. */
  status: PlayerStatus;
  /** The current item's position in `queue`, -1 when there is none. */
  index: number;
  /** In playing order: the shuffled one while shuffle is on. */
  queue: readonly Track[];
  source?: QueueSource;
  track?: Track;
  positionMs: number;
  /** 0 for a live stream. */
  durationMs: number;
  shuffle: boolean;
  repeat: RepeatMode;
  volume: number;
  muted: boolean;
  /** The music is held between two songs while a break airs. */
  holding: boolean;
  ducked: boolean;
  /** Internet radio: no length, no seeking. */
  live: boolean;
  /** Why a song that must be seen waits; "resume": for so long that the listener starts it again. */
  waiting?: 'screen' | 'video' | 'resume';
}

export interface PlayerEvents {
  /** The whole state, after every change. */
  state: PlayerState;
  /** Once per start, when the song really plays. */
  trackstart: Track;
  /** Once per start: 20 s before the end, or at the start of a song of up to 45 s. */
  nearend: Track;
  /** The song ended by itself, before any break is aired. */
  trackend: Track;
  userskip: { track: Track; positionMs: number; durationMs: number };
  /** The listener skipped while a break aired. */
  breakskip: undefined;
  /** A song was passed over: it will not play here, or its device is offline. */
  skipped: { track: Track; reason: string };
  /** Upcoming songs were taken out of the queue: their device or service can't be reached. */
  leftout: { count: number; reason: string };
  error: Error;
}

export interface AdapterEvents {
  time: { positionMs: number; durationMs: number };
  play: undefined;
  pause: undefined;
  ended: undefined;
  error: Error;
}

/** What plays the songs of some sources. Its events speak of its current song only. */
export interface PlayerAdapter {
  readonly id: string;
  canPlay(track: Track): boolean;
  on<E extends keyof AdapterEvents>(
    event: E,
    handler: (payload: AdapterEvents[E]) => void,
  ): () => void;
  /** Resolves when the song can start. */
  load(track: Track): Promise<void>;
  /** Resolves once playing has begun. */
  play(): Promise<void>;
  pause(): void;
  seek(ms: number): void;
  /** Sets the level, 0 to 1, at once. */
  volume(level: number): void;
  rampVolume?(level: number, ms: number): void;
  unload?(): void;
  /** Looks at an upcoming song: rejects when it will not play. */
  probe?(track: Track): Promise<void>;
}

export interface LoadOptions {
  /** Play in the given order although the listener's shuffle is on. */
  keepOrder?: boolean;
  source?: QueueSource;
}

/** A break between two songs: works until it resolves, or until the signal ends it. */
export type HoldJob = (signal: AbortSignal) => Promise<unknown>;

export interface HoldLimits {
  maxMs?: number;
  /** How long the job may be silent without a sign of activity. */
  idleMs?: number;
}

/** An address, or the bytes of a recording. */
export type VoiceClip = string | Blob;
