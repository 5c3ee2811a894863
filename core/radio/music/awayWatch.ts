import type { Track } from '@/core/db';
import { deviceIdOfRef, type PlayerStatus } from '@/core/player';
import { isDeviceOnline } from '@/core/server';
import type { StationTracks } from './types';

interface AwayWatchOptions {
  /** A device whose songs were left out is back. */
  onBack: () => void;
  available?: (deviceId: string) => boolean;
}

const checkEveryMs = 4000;

/** A stop so soon after a song's end, or after a device went, is no one's wish. */
const haltMs = 3000;

/**
 * Notices when the music ran dry since songs of an offline device were left out, and when the
 * device is back.
 */
export class AwayWatch {
  /** The music stopped since songs were left out. The director clears it. */
  halted = false;
  private waiting = new Set<string>();
  private inQueue = new Set<string>();
  private status?: PlayerStatus;
  private offlineAt = -Infinity;
  private endedAt = -Infinity;
  private timer?: ReturnType<typeof setInterval>;
  private readonly available: (deviceId: string) => boolean;

  constructor(private readonly options: AwayWatchOptions) {
    this.available = options.available ?? isDeviceOnline;
  }

  built({ tracks, leftOut }: Pick<StationTracks, 'tracks' | 'leftOut'>): void {
    this.inQueue = new Set(tracks.flatMap(deviceOf));
    this.waiting = new Set(leftOut);
    this.watch();
  }

  /** A song's device went offline; without a song, any of the queue's. */
  offline(track?: Track): void {
    this.offlineAt = Date.now();
    for (const device of track ? deviceOf(track) : this.inQueue)
      if (!this.available(device)) this.waiting.add(device);
    this.watch();
  }

  ended(): void {
    this.endedAt = Date.now();
  }

  state(status: PlayerStatus): void {
    const before = this.status;
    if (status === before) return;
    this.status = status;
    if (status === 'playing') this.offlineAt = this.endedAt = -Infinity;
    if (status === 'playing' || status === 'loading') this.halted = false;
    else if (before === 'playing' || before === 'loading')
      this.halted =
        this.waiting.size > 0 && Date.now() - Math.max(this.offlineAt, this.endedAt) <= haltMs;
  }

  stop(): void {
    this.waiting.clear();
    this.inQueue.clear();
    this.watch();
    this.halted = false;
    this.status = undefined;
    this.offlineAt = this.endedAt = -Infinity;
  }

  private watch(): void {
    if (this.waiting.size) {
      this.timer ??= setInterval(() => this.check(), checkEveryMs);
    } else {
      clearInterval(this.timer);
      this.timer = undefined;
    }
  }

  private check(): void {
    const back = [...this.waiting].filter(this.available);
    if (!back.length) return;
    for (const device of back) this.waiting.delete(device);
    this.watch();
    this.options.onBack();
  }
}

const deviceOf = ({ source, ref }: Track): string[] =>
  source === 'remote' ? [deviceIdOfRef(ref) ?? ''].filter(Boolean) : [];
