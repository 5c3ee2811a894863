import type { BreakRecord, Host, SongSummary, Station, Track } from '@/core/db';
import type { PlayerEngine } from '@/core/player';
import { postNowPlaying } from '@/core/server';
import type { Clip } from '@/core/voice';
import { AwayWatch, type RequestContext } from '../music';
import type { PreparedBreak, RadioState, Segment } from '../types';
import type { BreakSlot } from './slot';
import type { Studio } from './studio';

/** A break in preparation, and the song after which it belongs. */
export interface PendingBreak {
  /** The player's count of song starts; in any-app mode there is none. */
  visit?: number;
  controller: AbortController;
  /** Settles with nothing when there will be no break. */
  promise: Promise<PreparedBreak | undefined>;
  done: boolean;
  ready?: PreparedBreak;
  /** The next song began without it. */
  late: boolean;
  slot?: BreakSlot;
}

/** The break that is being spoken. */
export interface AiringBreak {
  controller: AbortController;
  /** As it will be stored; its lines are those heard so far. */
  record: BreakRecord;
  segments: Segment[];
  skipNoted?: boolean;
}

export interface HeadsUpOnAir {
  /** When it is to be heard: "in ten minutes" counts from there. */
  at: number;
  text: string;
  clip: Promise<Clip>;
}

/**
 * A station's time on air, from one start to its stop. Whatever comes back from a wait finds it
 * over, and does nothing more.
 */
export class Show {
  over = false;
  pending: PendingBreak | undefined;
  airing: AiringBreak | undefined;
  /** The song playing now, when it is one of the station's own. */
  current: Track | undefined;
  /** When it started. */
  startedAt = 0;
  /** Songs that ended since the last break that counts. */
  songsSinceBreak = 0;
  /** A break that counts aired during this song. */
  airedSinceTrack = false;
  /** A call-in at the end of this song took the place of its break. */
  covered = false;
  openingDone = false;
  /** Which song the other app plays, from its start; the song itself once its break is over. */
  otherKey: string | undefined;
  otherSong: SongSummary | undefined;
  /** Heads-ups voiced ahead, by id. */
  readonly headsUpLines = new Map<string, HeadsUpOnAir>();
  /** An AI app's wish changes the music before a break, which will know of it. */
  changesBeforeBreak = false;
  /** Of internet radio: the break that comes next, or airs. */
  streamBreak: AbortController | undefined;
  private readonly endings: (() => void)[] = [];
  private readonly timers = new Set<ReturnType<typeof setTimeout>>();

  readonly studio: Studio;
  station: Station;
  hosts: readonly Host[];
  /** Where the station's songs come from. */
  readonly source: RequestContext['music'];
  readonly away: AwayWatch;
  refreshing: Promise<void> | undefined;
  refreshAgain = false;
  /** Nothing was left behind the last song, which is over: the next order begins at once. */
  ranDry = false;
  refilledAt = 0;

  constructor(
    from: Pick<Show, 'studio' | 'station' | 'hosts' | 'source'> & { onSongsBack: () => void },
  ) {
    this.studio = from.studio;
    this.station = from.station;
    this.hosts = from.hosts;
    this.source = from.source;
    this.away = new AwayWatch({ onBack: from.onSongsBack });
  }

  get player(): PlayerEngine {
    return this.studio.player;
  }

  /** A station of one's own songs may hold internet radio too: no songs to count or talk between. */
  get music(): RequestContext['music'] {
    return this.source === 'own' && this.player.state.live ? 'live' : this.source;
  }

  /** A break belongs after the song that plays now. */
  get breakComes(): boolean {
    return this.pending !== undefined && this.pending.visit === this.player.playbackVisit;
  }

  get songBefore(): Track | SongSummary | undefined {
    return this.source === 'anyapp' ? this.otherSong : this.current;
  }

  get playing(): boolean {
    return !this.over && (this.source === 'anyapp' || this.player.state.status === 'playing');
  }

  /** How long the current song goes on; nothing when nobody knows. */
  get songLeftMs(): number | undefined {
    const { current, player } = this;
    const { durationMs, positionMs } = player.state;
    if (!current || this.music !== 'own') return undefined;
    const length = durationMs || current.durationMs;
    return length > 0 ? Math.max(0, length - positionMs) : undefined;
  }

  set(patch: Partial<RadioState>): void {
    if (!this.over) this.studio.set(patch);
  }

  later(action: () => void, ms: number): void {
    const timer = setTimeout(() => {
      this.timers.delete(timer);
      action();
    }, ms);
    this.timers.add(timer);
  }

  /** What the end of the show must undo. */
  atEnd(...undo: (() => void)[]): void {
    this.endings.push(...undo);
  }

  /** Has a break written that will be the next one. */
  beginPending(
    write: (pending: PendingBreak) => Promise<PreparedBreak | undefined>,
    visit?: number,
  ): PendingBreak {
    const pending: PendingBreak = {
      visit,
      controller: new AbortController(),
      promise: Promise.resolve(undefined),
      done: false,
      late: false,
    };
    this.pending = pending;
    pending.promise = write(pending).then((ready) => {
      pending.done = true;
      pending.ready = ready;
      return ready;
    });
    return pending;
  }

  dropPending(): void {
    this.pending?.controller.abort();
    this.pending = undefined;
  }

  end(): void {
    this.over = true;
    this.airing?.controller.abort();
    this.away.stop();
    for (const undo of this.endings.splice(0)) undo();
    for (const timer of this.timers) clearTimeout(timer);
    this.timers.clear();
    this.streamBreak?.abort();
    this.dropPending();
    this.headsUpLines.clear();
  }

  /** Tells the listener's AI apps what plays, and who speaks. */
  report(speakingHostId?: string): void {
    const song = this.songBefore;
    const speaking = this.hosts.find(({ id }) => id === speakingHostId)?.name;
    void postNowPlaying({
      playing: true,
      onAir: true,
      station: this.station.name,
      ...(song && { track: { title: song.title, artist: song.artist, album: song.album } }),
      hosts: this.hosts.map(({ name }) => name),
      ...(speaking && { speaking }),
    }).catch(() => {});
  }
}
