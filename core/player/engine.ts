import type { Track } from '@/core/db';
import type {
  HoldJob,
  HoldLimits,
  LoadOptions,
  PlayerAdapter,
  PlayerEvents,
  PlayerState,
  RepeatMode,
  VoiceClip,
} from './types';

export declare class PlayerEngine {
  readonly state: PlayerState;
  on<E extends keyof PlayerEvents>(
    event: E,
    handler: (payload: PlayerEvents[E]) => void,
  ): () => void;
  registerAdapter(adapter: PlayerAdapter): void;
  load(tracks: readonly Track[], startIndex?: number, options?: LoadOptions): Promise<void>;
  playQueue(tracks: readonly Track[], startIndex?: number, options?: LoadOptions): Promise<void>;
  play(): Promise<void>;
  pause(): void;
  stop(): void;
  forget(): void;
  toggle(): Promise<void>;
  next(): Promise<void>;
  prev(): Promise<void>;
  jumpTo(index: number): Promise<void>;
  seek(ms: number): void;
  seekBy(deltaMs: number): void;
  setVolume(level: number): void;
  setMuted(muted: boolean): void;
  duck(level: number, ms?: number): void;
  unduck(ms?: number): void;
  playVoice(clip: VoiceClip, onEnded?: () => void): Promise<void>;
  playSting(clip: VoiceClip): Promise<void>;
  stopVoice(): void;
  holdAfterCurrent(job: HoldJob, limits?: HoldLimits): void;
  introNext(level?: number): Promise<void>;
  aheadReady(ms?: number): Promise<void>;
  markActivity(): void;
  setScreenOnly(rule?: (track: Track) => boolean): void;
  setOnScreen(visible: boolean): void;
  setVideoHidden(hidden: boolean): void;
  setShuffle(on: boolean): void;
  toggleShuffle(): void;
  setRepeat(mode: RepeatMode): void;
  cycleRepeat(): void;
  setCrossfade(ms: number): void;
  readonly crossfade: number;
  playNext(tracks: readonly Track[]): Promise<void>;
  addToQueue(tracks: readonly Track[]): Promise<void>;
  removeFromQueue(index: number): void;
  moveInQueue(from: number, to: number): void;
  clearUpcoming(): void;
  removeTracks(trackIds: readonly string[]): Promise<void>;
  updateTracks(tracks: readonly Track[]): void;
  levels(): Record<string, unknown>;
  restore(): Promise<void>;
  readonly followingTrack: Track | undefined;
  readonly playbackVisit: number;
  leaveOut(matches: (track: Track) => boolean, reason: string): number;
}

export declare const player: PlayerEngine;
