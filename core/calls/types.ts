import type { Thought } from '@/core/brains';
import type { SongSummary } from '@/core/db';
import type { BreakLine, Effect, FocusOutcome, MusicHooks, SongRequestResult } from '@/core/radio';
import type { ReplyActivity } from '@/core/server';

/** One line of a call or chat, as the screen shows it. */
export interface CallLine {
  id: string;
  who: 'you' | 'host';
  hostId?: string;
  text: string;
  at: number;
  /** May tell what a stranger wrote: as long as a host reads it, it could steer them. */
  outside?: true;
}

/** How a call reaches the radio. */
export interface CallDeps {
  requestSong: (words: string) => Promise<SongRequestResult | undefined>;
  nowPlaying: () => SongSummary | undefined;
  music: MusicHooks;
  /** Whether a station is on air now. */
  isOnAir: (stationId: string) => boolean;
  focus?: (words: string) => Promise<FocusOutcome | undefined>;
}

export interface ReplyOptions {
  signal?: AbortSignal;
  onLookup?: (name: string) => void;
  activity?: (event: ReplyActivity) => void;
  onInterim?: (text: string) => void;
  /** "Loading llama3…": the model has to be read from the disk first. */
  onLoading?: (notice: string) => void;
}

export interface CallReply {
  lines: Pick<BreakLine, 'hostId' | 'text'>[];
  /** Waits for the listener's yes, on a card as well. */
  actionId?: string;
  /**
   * The question that the last line puts. It counts only once the listener has heard or read it:
   * whoever brings it to them then tells `questionHeard`.
   */
  question?: Effect;
  /** For the screen, when the brain failed. */
  notice?: string;
  thought?: Thought;
  /** The brain has read a stranger's text, and may have said some of it. */
  outside?: true;
  /** What the hosts just saved of the listener. */
  remembered?: string;
  /** An offer to play only some music, to be answered with yes or no. */
  offer?: { id: string; what: string };
}
