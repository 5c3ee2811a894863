import type { Track } from '@/core/db';
import type { PlayerStatus } from '@/core/player';
import type { StationTracks } from './types';

export interface AwayWatchOptions {
  /** A device whose songs were left out is back. */
  onBack: () => void;
  now?: () => number;
  available?: (deviceId: string) => boolean;
  everyMs?: number;
}

/** Notices when the music ran dry since songs of an offline device were left out, and when they are back. */
export class AwayWatch {
  /** The music stopped since songs were left out. The director clears it. */
  halted = false;

  constructor(readonly options: AwayWatchOptions) {}

  built(_list: StationTracks): void {}
  /** A song's device went offline; without a song, any of the queue's. */
  offline(_track?: Track): void {}
  ended(): void {}
  state(_status: PlayerStatus): void {}
  stop(): void {}
}
