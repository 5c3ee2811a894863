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
}

/** How a call reaches the radio. */
export interface CallDeps {
  requestSong: (words: string) => Promise<SongRequestResult | undefined>;
  nowPlaying: () => SongSummary | undefined;
  music: MusicHooks;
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
   * The question that the last line puts. In a voice call it counts only once it was spoken: the
   * call then tells `questionHeard`.
   */
  question?: Effect;
  /** For the screen, when the brain failed. */
  notice?: string;
  thought?: Thought;
  /** What the hosts just saved of the listener. */
  remembered?: string;
  /** An offer to play only some music, to be answered with yes or no. */
  offer?: { id: string; what: string };
}
