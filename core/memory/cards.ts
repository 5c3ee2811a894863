import { db, editTime, type MemoryCard } from '@/core/db';
import { cleanCardText } from './card';
import { looksSecret, sensitiveTopic } from './cardCheck';
import { type CardProposal, type MergePlan, mergeCard, tidyCards } from './cardMerge';
import { memoryEvents } from './events';

/*
 * Each change reads and writes inside one transaction: the database queues those of all tabs, so
 * every change sees the one before.
 */
const change = <T>(step: () => Promise<T>) => db.transaction('rw', db.memories, step);

/** All cards, most recently updated first. */
export const allCards = () => db.memories.orderBy('updatedAt').reverse().toArray();

/** Adds a card or merges it into a similar one. */
export async function addCard(proposal: CardProposal, now = Date.now()): Promise<MergePlan> {
  const plan = await change(async () => {
    const merged = mergeCard(await allCards(), proposal, now);
    if (merged.put) {
      await db.memories.bulkDelete(merged.drop);
      await db.memories.put(merged.put);
    }
    return merged;
  });
  if (plan.put) {
    memoryEvents.emit('change', { card: plan.put, added: !plan.updated, removed: plan.drop });
  }
  return plan;
}

export interface CardChanges {
  text?: string;
  kind?: MemoryCard['kind'];
  pinned?: boolean;
  /** Null removes it. */
  expiresAt?: number | null;
}

export async function editCard(
  id: string,
  { text, kind, pinned, expiresAt }: CardChanges,
  now = Date.now(),
): Promise<MemoryCard | undefined> {
  const edited = await change(async () => {
    const stored = await db.memories.get(id);
    if (!stored) return undefined;
    const card = { ...stored, updatedAt: editTime(stored, now) };
    if (text !== undefined && text.trim() !== stored.text) {
      const words = cleanCardText(text);
      if (looksSecret(words)) {
        throw new Error('Passwords, codes, numbers and addresses are never kept.');
      }
      const sensitive = !!sensitiveTopic(words) || undefined;
      Object.assign(card, { text: words, sensitive, editedAt: now });
    }
    if (kind) card.kind = kind;
    if (pinned) card.pinned = true;
    else if (pinned === false) delete card.pinned;
    if (expiresAt === null) delete card.expiresAt;
    else if (expiresAt !== undefined) card.expiresAt = expiresAt;
    await db.memories.put(card);
    return card;
  });
  if (edited) memoryEvents.emit('change', { card: edited });
  return edited;
}

export async function putCard(card: MemoryCard): Promise<void> {
  await db.memories.put(card);
  memoryEvents.emit('change', { card });
}

export async function deleteCards(ids: string[]): Promise<void> {
  if (!ids.length) return;
  await db.memories.bulkDelete(ids);
  memoryEvents.emit('change', { removed: ids });
}

/**
 * Puts one card, or nothing, in the place of those a brain has read. It thinks for a while: when the
 * listener changed one of them meanwhile, nothing happens.
 */
export async function replaceCards(seen: MemoryCard[], put?: MemoryCard): Promise<boolean> {
  const removed = seen.map((card) => card.id).filter((id) => id !== put?.id);
  const replaced = await change(async () => {
    const stored = await db.memories.bulkGet(seen.map((card) => card.id));
    if (stored.some((card, i) => card?.updatedAt !== seen[i]?.updatedAt)) return false;
    await db.memories.bulkDelete(removed);
    if (put) await db.memories.put(put);
    return true;
  });
  if (replaced) memoryEvents.emit('change', { ...(put && { card: put }), removed });
  return replaced;
}

/** Drops what is over, faded or told twice; gives the ids dropped. */
export async function tidyMemory(now = Date.now()): Promise<string[]> {
  const dropped = await change(async () => {
    const { drop } = tidyCards(await allCards(), now);
    await db.memories.bulkDelete(drop);
    return drop;
  });
  if (dropped.length) memoryEvents.emit('change', { removed: dropped });
  return dropped;
}

/** The hosts' change log keeps whole cards, so that "undo that" can bring one back. */
const changeLog = 'agent:changes';
const keepsCard = (entry: { undo?: { op?: string } }) =>
  entry.undo?.op === 'memory-restore' || entry.undo?.op === 'memory-remove';

let forgotten = 0;

/** Tells whether the listener has had everything forgotten since: a brain may still be thinking of it. */
export function whileRemembered(): () => boolean {
  const before = forgotten;
  return () => forgotten === before;
}

export async function forgetEverything(): Promise<void> {
  forgotten++;
  await db.transaction('rw', db.memories, db.journal, db.kv, async () => {
    await db.memories.clear();
    await db.journal.clear();
    await db.kv.bulkDelete(['memory:upkeep', 'memory:learned']);
    const log = await db.kv.get(changeLog);
    if (Array.isArray(log?.value)) {
      const value = log.value.filter((entry) => !keepsCard(entry));
      await db.kv.put({ ...log, value, updatedAt: Date.now() });
    }
  });
  memoryEvents.emit('change', { removed: [] });
  memoryEvents.emit('journal', {});
}
