import type { ListItem, SongSummary } from '@/core/db';
import type { FocusPick, StationFocus } from '@/core/music';

export type ServerActionType =
  | 'task.add'
  | 'task.edit'
  | 'task.complete'
  | 'task.delete'
  | 'task.move'
  | 'calendar.add'
  | 'calendar.update'
  | 'calendar.delete'
  | 'invite.respond'
  | 'notion.add';

export type ServerActionStatus =
  | 'proposed'
  | 'confirmed'
  | 'executing'
  | 'done'
  | 'failed'
  | 'cancelled'
  | 'expired'
  | 'undone'
  | 'undo_failed';

/** A change in an outside account; it waits for the listener's yes. */
export interface ServerAction {
  id: string;
  type: ServerActionType;
  payload: Record<string, unknown>;
  summary: string;
  /** 2: only the listener sees it; 3: other people do. */
  level: 2 | 3;
  others?: string;
  status: ServerActionStatus;
  expiresAt: number;
  createdAt: number;
  confirmedAt?: number;
  executedAt?: number;
  undoneAt?: number;
  undoable?: boolean;
  payloadHash: string;
  result?: Record<string, unknown>;
  error?: { message: string };
}

/** What came of something the app does itself: a list change, an outside action. */
export interface Effect {
  kind:
    | 'asked'
    | 'done'
    | 'failed'
    | 'cancelled'
    | 'expired'
    | 'refused'
    | 'problem'
    | 'added'
    | 'closed'
    | 'needs'
    | 'held';
  /** What the hosts must know. */
  fact: string;
  /** What the app says itself, word for word, in the lead host's voice. */
  line: string;
  action?: ServerAction;
  /** The actions that a yes to `line` carries out, where it asks about more than `action`. */
  asks?: string[];
  item?: ListItem;
}

export interface NotionAsk {
  kind: 'todo' | 'note';
  text: string;
}

export interface NotionWrite extends NotionAsk {
  from: 'call' | 'app';
  ok: boolean;
  pageTitle?: string;
  /** Why nothing was written, as a host can say it. */
  problem?: string;
}

/** What came of a song asked for in words. */
export interface SongRequestResult {
  query: string;
  found?: SongSummary;
  /** The device that has the song while it is offline. */
  offline?: string;
  /** What came of the other songs asked for in the same breath; those that play come first. */
  also?: SongRequestResult[];
  /** Songs of the same wish that were queued earlier, and play first. */
  before?: SongSummary[];
}

/** What came of asking a station to play only some artists or albums. */
export type FocusOutcome = { from: 'listener' | 'app' } & (
  | {
      did: 'set';
      /** What was asked for now; the focus may have more. */
      picks: readonly FocusPick[];
      focus: StationFocus;
      count: number;
      added?: boolean;
      /** The station is off, and will play it once it is on air. */
      later?: boolean;
      /** What else was named, and the station doesn't have. */
      missing?: string[];
    }
  | {
      did: 'offered';
      picks: readonly FocusPick[];
      count: number;
      offerId: string;
      /** What else was named, and isn't in the library. */
      missing?: string[];
    }
  | { did: 'accepted'; picks: readonly FocusPick[]; focus: StationFocus }
  | { did: 'declined'; picks: readonly FocusPick[] }
  | { did: 'cleared'; was: StationFocus }
  | { did: 'everything' }
  | { did: 'offline'; query: string; device: string }
  | { did: 'missing'; query: string; hint?: 'album' | 'artist' }
);

/** What the listener tapped on the quick-answer cards since the last break. */
export interface QuickAnswerFacts {
  /** For the prompt, each beginning "- ". */
  lines: string[];
  /** The Your list items they are about. */
  ids: string[];
  /** For the scripted writer. */
  spoken: string[];
}
