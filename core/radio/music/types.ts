import type { Track } from '@/core/db';
import type { StationFocus } from '@/core/music';
import type { FocusOutcome, SongRequestResult } from '../outcomes/types';

export interface StationTracks {
  /** In the order of the first pass. */
  tracks: Track[];
  /** The list is one live stream. */
  live?: true;
  /** Another music app plays the songs; the list is empty. */
  anyApp?: true;
  /** The devices whose songs had to stay out, since they are out of reach. */
  leftOut: string[];
  /** What narrowed the list. */
  focus?: StationFocus;
  /** It has no song any more, so the whole station plays. */
  focusEnded?: StationFocus;
}

export interface BuildOptions {
  random?: () => number;
  /** Null for none; without it the station's own is read. */
  focus?: StationFocus | null;
}

export interface OrderOptions {
  /** The id of the song that plays now: the order goes on after it. */
  after?: string;
  random?: () => number;
}

/** What song requests need of the radio on air. */
export interface RequestContext {
  /** Who plays: the station's songs, another music app, or a live stream (the station's or the player's). */
  readonly music: 'own' | 'anyapp' | 'live';
  /** The id of the song that plays now: a request rather finds another one. */
  readonly currentId?: string;
  /** A song was asked for: the journal has it, and the next break can tell of it. */
  queued(result: SongRequestResult): Promise<SongRequestResult>;
}

/** What the listener's AI app asked for: a song, or that only some music plays. */
export type AppMusicRequest =
  { request: SongRequestResult; focus?: undefined } | { request?: undefined; focus: FocusOutcome };
