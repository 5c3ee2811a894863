import type { SongSummary, Track } from '@/core/db';
import { player } from '@/core/player';
import { createEmitter } from '@/core/state';
import type { SongRequestResult } from '../outcomes/types';
import type { MusicHooks, RadioEvents, RadioState } from '../types';

export interface StartOptions {
  /** Begin anew although the station is on air, as after a change of its music. */
  restart?: boolean;
}

/** Runs a station on air: its music, and the breaks of its hosts. */
export class Director {
  private readonly events = createEmitter<RadioEvents>();
  private current: RadioState = { onAir: false, phase: 'off', nextBreakIn: 0 };
  readonly on = this.events.on;

  get state(): RadioState {
    return this.current;
  }

  /** Another music app on the phone plays the songs. */
  get anyAppActive(): boolean {
    return false;
  }

  get nowPlaying(): Track | SongSummary | undefined {
    return player.state.track;
  }

  isPlaying(): boolean {
    return this.state.onAir && player.state.status === 'playing';
  }

  /** Puts a station on air. Fails with a sentence for the listener. */
  async start(_stationId: string, _options: StartOptions = {}): Promise<void> {
    throw new Error('The radio is being built');
  }

  stop(): void {}

  /** Reads the station on air again. */
  async reload(): Promise<void> {}

  /** Builds the upcoming songs anew; the one that plays goes on. */
  async refreshQueue(): Promise<void> {}

  /** A call with the hosts begins or ends: they talk to the listener, not on air. */
  setCall(_active: boolean): void {}

  /** Queues a song asked for in words. */
  async requestSong(_words: string): Promise<SongRequestResult | undefined> {
    return undefined;
  }

  musicHooks(): MusicHooks {
    return { canQueue: () => true, queue: async () => undefined };
  }

  /** Ends the break on air, and the one in preparation. */
  skipBreak(): void {}
}
