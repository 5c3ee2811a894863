import type { SongSummary, Track } from '@/core/db';
import { journalRequested } from '@/core/memory';
import { musicHooks, type RequestContext, takeRequest } from '../music';
import { queuedSongs } from '../outcomes/songRequest';
import type { SongRequestResult } from '../outcomes/types';
import type { MusicHooks, RadioState } from '../types';
import { rewritePending } from './betweenSongs';
import { talkNow } from './callIn';
import { refreshQueue } from './queue';
import { skipBreak } from './skip';
import { reloadShow, type StartOptions, startShow, stopShow } from './startStop';
import { Studio, type StudioOptions, silent } from './studio';

/** Runs a station on air: its music, and the breaks of its hosts. */
export class Director {
  private readonly studio: Studio;
  readonly on: Studio['events']['on'];

  constructor(options: StudioOptions) {
    this.studio = new Studio(options);
    this.on = this.studio.events.on;
  }

  get state(): RadioState {
    return this.studio.state;
  }

  /** Another music app on the phone plays the songs. */
  get anyAppActive(): boolean {
    return this.studio.show?.source === 'anyapp';
  }

  /** The station's song, or the other app's. */
  get nowPlaying(): Track | SongSummary | undefined {
    return this.studio.show?.songBefore;
  }

  /** Puts a station on air. Fails with a sentence for the listener. */
  start(stationId: string, options: StartOptions = {}): Promise<void> {
    return startShow(this.studio, stationId, options);
  }

  stop(): void {
    stopShow(this.studio);
  }

  /** Reads the station on air again, after a change of anything but its music. */
  reload(): Promise<void> {
    return reloadShow(this.studio);
  }

  /** Builds the upcoming songs anew; the one that plays goes on. */
  async refreshQueue(): Promise<void> {
    const { show } = this.studio;
    if (show) await refreshQueue(show);
  }

  /** A call with the hosts begins or ends: meanwhile they don't talk on air. */
  setCall(active: boolean): void {
    const { studio } = this;
    studio.inCall = active;
    if (!active) return;
    studio.show?.airing?.controller.abort();
    studio.player.stopVoice();
    if (studio.state.phase === 'talking') studio.set({ ...silent, phase: 'music' });
  }

  /** Queues a song asked for in words. */
  requestSong(words: string): Promise<SongRequestResult | undefined> {
    return takeRequest(words, this.requests());
  }

  musicHooks(): MusicHooks {
    return musicHooks(this.requests());
  }

  /** The listener says something to the hosts on air, or just looks in; they answer over the music. */
  talkNow(words?: string): Promise<void> {
    return talkNow(this.studio, this.requests(), words);
  }

  /** Ends the break on air, and the one in preparation. */
  skipBreak(): void {
    const { show } = this.studio;
    if (show) skipBreak(show);
  }

  /** Reads the radio anew each time: a chat outlives many songs. */
  private requests(): RequestContext {
    const { studio } = this;
    return {
      get music() {
        return studio.show?.music ?? (studio.player.state.live ? 'live' : 'own');
      },
      get currentId() {
        return studio.player.state.track?.id;
      },
      async queued(result) {
        const { show } = studio;
        const songs = queuedSongs(result);
        for (const song of songs) void journalRequested(song);
        if (songs.length && show) rewritePending(show);
        return result;
      },
    };
  }
}
