import { changeKv, getKv } from '@/core/db';
import { chatThreadKey } from '@/core/radio';
import { hourMs } from '@/core/text';
import type { ChatMessage } from './chatState';

export interface ChatThread {
  /** When it was saved. */
  at: number;
  messages: ChatMessage[];
  /** When the listener last emptied the chat: what was written before stays away. */
  clearedAt?: number;
}

const keptMs = 12 * hourMs;
const messagesKept = 80;

const isText = (value: unknown) => typeof value === 'string';
const isTextOrNone = (value: unknown) => value === undefined || isText(value);

/** Another version may have saved something else, which the screen could not show. */
function isMessage(message: Partial<ChatMessage> | undefined): boolean {
  if (!message?.id || !Number.isFinite(message.at) || message.pending) return false;
  const { text, hostId, notice, remembered, actionId, offer, thought } = message;
  return (
    isText(text) &&
    [hostId, notice, remembered, actionId].every(isTextOrNone) &&
    (!offer || [offer.id, offer.what].every(isText)) &&
    (!thought || isText(thought.text))
  );
}

/** What a thread still holds: yesterday's talk is over. */
const messagesOf = (thread: ChatThread | undefined, now: number): ChatMessage[] =>
  thread && now - thread.at < keptMs && Array.isArray(thread.messages)
    ? thread.messages.filter(isMessage)
    : [];

/** As they were written; those of one moment stay as they are. */
export const inOrder = (messages: Iterable<ChatMessage>): ChatMessage[] =>
  [...messages].sort((a, b) => a.at - b.at);

/**
 * The messages of this tab and those that other tabs have saved, in the order they were written.
 * Of a message that both know, the saved one is newer unless this tab has changed it.
 */
export function unite(
  mine: readonly ChatMessage[],
  thread: ChatThread | undefined,
  changed: Pick<ReadonlySet<string>, 'has'>,
  now: number,
): ChatMessage[] {
  const all = new Map(mine.map((message) => [message.id, message]));
  for (const saved of messagesOf(thread, now)) {
    if (!changed.has(saved.id)) all.set(saved.id, saved);
  }
  // A clock that was put back must not hide what is written now.
  const { clearedAt = 0 } = thread ?? {};
  const since = clearedAt > now ? 0 : clearedAt;
  return inOrder(all.values()).filter(({ at }) => at >= since);
}

export const savedThread = async (): Promise<ChatThread | undefined> =>
  (await getKv<ChatThread>(chatThreadKey))?.value;

export const saveThread = (
  mine: readonly ChatMessage[],
  changed: Pick<ReadonlySet<string>, 'has'>,
): Promise<ChatThread> =>
  changeKv<ChatThread>(chatThreadKey, (thread) => {
    const now = Date.now();
    const messages = unite(mine, thread, changed, now).filter(({ pending }) => !pending);
    return { ...thread, at: now, messages: messages.slice(-messagesKept) };
  });

export const clearThread = (): Promise<ChatThread> => {
  const now = Date.now();
  return changeKv<ChatThread>(chatThreadKey, () => ({ at: now, messages: [], clearedAt: now }));
};
