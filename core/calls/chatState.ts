import type { Thought } from '@/core/brains';
import type { LiveActivity } from './activity';
import type { CallLine } from './types';

/** "gone": it ended before anyone answered. */
export type OfferAnswer = 'yes' | 'no' | 'gone';

/** The hosts would play only some music from the whole library. */
export interface ChatOffer {
  id: string;
  what: string;
  answer?: OfferAnswer;
}

/** One message of the chat. What came of a reply stands on its last message, the thought on its first. */
export interface ChatMessage extends CallLine {
  /** Still being written. */
  pending?: true;
  thought?: Thought;
  /** A change in another account that waits for the listener's yes. */
  actionId?: string;
  offer?: ChatOffer;
  /** "Stopped.", or why there is no answer. */
  notice?: string;
  /** What the hosts just saved of the listener. */
  remembered?: string;
}

export interface HostChatState {
  messages: readonly ChatMessage[];
  /** Messages of the hosts that came while the chat was closed. */
  unread: number;
  open: boolean;
  /** A reply is being written. */
  busy: boolean;
  /** The hosts may speak of the chat on air. */
  onAir: boolean;
  /** What the host does who writes the reply. */
  live?: LiveActivity;
}

export const noChat: HostChatState = {
  messages: [],
  unread: 0,
  open: false,
  busy: false,
  onAir: false,
};
