/*
 * Keeps the listener's list in the tracker table and announces changes through yourListEvents.
 * addListItem cleans a proposal, looks for the item it repeats, and then adds, merges or skips;
 * ticking off, reopening, snoozing and dismissing are all patches that go through updateListItem.
 * A write that depends on what is stored does its reading and writing in one transaction through
 * change. Events go out after that transaction has ended, so a listener that reads the table finds
 * the new state.
 */
import { db, editTime, type ListItem } from '@/core/db';
import { createEmitter } from '@/core/flow';
import { cleanText, randomId } from '@/core/text';
import { byListItemDue, cleanWhat, isClosed, isListItemOpen, prunableListItems } from './listItem';
import {
  findListMatch,
  findSameWords,
  type ListProposal,
  listItemKey,
  mergeFlags,
  mergeListItem,
} from './listMerge';

export interface YourListEvents {
  /** `added`: the item is new, or came back. */
  change: { item?: ListItem; added?: boolean; removed?: string[] };
}

export const yourListEvents = createEmitter<YourListEvents>();

/** The database queues these steps, those of other tabs too, so each sees the one before. */
const change = <T>(step: () => Promise<T>) => db.transaction('rw', db.tracker, step);

export const allListItems = () => db.tracker.toArray();

/**
 * The time matters: a snoozed item whose time has come is returned here although its stored status
 * is still "snoozed".
 */
export async function openListItems(now = Date.now()): Promise<ListItem[]> {
  const items = await allListItems();
  return items.filter((item) => isListItemOpen(item, now)).sort(byListItemDue);
}

export interface AddedListItem {
  item: ListItem;
  /** Skipped: it was closed, and only the listener can bring it back. */
  op: 'added' | 'merged' | 'skipped';
  /** The item as it was before a merge. */
  before?: ListItem;
}

/** Adds an item, or merges it into the one it repeats; a typed one repeats only its own words. */
export async function addListItem(
  proposal: ListProposal,
  now = Date.now(),
  { typed = false } = {},
): Promise<AddedListItem> {
  const what = cleanWhat(proposal.what);
  // Text made only of links or addresses cleans to nothing, so callers must expect this error.
  if (!what) throw new Error('empty item');
  // The words as typed, with only the spaces tidied. They are stored beside the cleaned ones when
  // the two differ.
  const text = proposal.what.replace(/\s+/g, ' ').trim();
  const candidate = {
    ...proposal,
    what,
    who: cleanText(proposal.who, 60) || undefined,
    ...(typed && text !== what && { typed: text }),
  };
  const { source } = candidate;
  const key = listItemKey(source, what);

  // The pruned ids are split off here: they go out as an event, not to the caller.
  const { removed, ...result } = await change(
    async (): Promise<AddedListItem & { removed?: string[] }> => {
      // Read inside the transaction, so of two equal proposals made at once the second finds the
      // item of the first.
      const items = await allListItems();
      const before = typed ? findSameWords(items, text) : findListMatch(items, candidate, key, now);
      if (before) {
        // A mail read again must not reopen what was ticked off or dismissed. Only a proposal from
        // the listener goes on to the merge.
        if (isClosed(before) && source.type !== 'you') return { item: before, op: 'skipped' };
        const item = mergeListItem(before, candidate, now);
        await db.tracker.put(item);
        return { item, op: 'merged', before };
      }
      const item = newListItem(candidate, key, now);
      await db.tracker.put(item);
      // The new item is not in the list read above, so it is added for the count: 400 open items
      // and this one make 401, one too many.
      return { item, op: 'added', removed: await prune([...items, item], now) };
    },
  );

  const { item, op, before } = result;
  if (removed?.length) yourListEvents.emit('change', { removed });
  if (op !== 'skipped') {
    // A merge that turns a done, dismissed or snoozed item into an open one is announced like a
    // new item.
    const reopened = before && before.status !== item.status && item.status === 'open';
    yourListEvents.emit('change', { item, ...((op === 'added' || reopened) && { added: true }) });
  }
  return result;
}

/**
 * Fills in what a proposal leaves out: the status becomes open, and a label that cleans to nothing
 * is replaced by the source type.
 */
function newListItem(proposal: ListProposal, key: string, now: number): ListItem {
  const { what, typed, kind, due, dueAllDay, remindAt, who, source, gtask, memoryId } = proposal;
  return {
    id: randomId(12),
    createdAt: now,
    updatedAt: now,
    what,
    ...(typed && { typed }),
    kind,
    due,
    dueAllDay,
    remindAt,
    who,
    source: { ...source, label: cleanText(source.label, 80) || source.type },
    status: proposal.status ?? 'open',
    flags: mergeFlags(undefined, proposal.flags),
    key,
    gtask,
    memoryId,
  };
}

/**
 * Call it inside the transaction that read the items, or it may delete by an outdated list.
 */
async function prune(items: ListItem[], now: number): Promise<string[]> {
  const ids = prunableListItems(items, now).map((item) => item.id);
  await db.tracker.bulkDelete(ids);
  return ids;
}

/** A field given as undefined clears it. */
export type ListItemPatch = Partial<Omit<ListItem, 'id' | 'createdAt' | 'updatedAt' | 'key'>>;

/**
 * Gives undefined, and sends no event, when the item no longer exists.
 */
export async function updateListItem(
  id: string,
  patch: ListItemPatch,
  now = Date.now(),
): Promise<ListItem | undefined> {
  const item = await change(async () => {
    // The patch goes onto the item as stored now, not onto a caller's copy, so two patches of
    // different fields both last.
    const stored = await db.tracker.get(id);
    if (!stored) return undefined;
    const updated = { ...stored, ...patch, updatedAt: editTime(stored, now) };
    // New words bring a new key, since later proposals are compared by it. Words that clean to
    // nothing leave the old ones in place.
    if (patch.what !== undefined) {
      updated.what = cleanWhat(patch.what) || stored.what;
      updated.key = listItemKey(updated.source, updated.what);
    }
    await db.tracker.put(updated);
    return updated;
  });
  if (item) yourListEvents.emit('change', { item });
  return item;
}

export const markListItemDone = (
  id: string,
  by: NonNullable<ListItem['doneBy']>,
  now = Date.now(),
) =>
  updateListItem(
    id,
    { status: 'done', doneAt: now, doneBy: by, suggestDone: undefined, snoozedUntil: undefined },
    now,
  );

/**
 * The due date and reminder stay, so an item reopened late can be overdue at once.
 */
export const reopenListItem = (id: string, now = Date.now()) =>
  updateListItem(
    id,
    { status: 'open', doneAt: undefined, doneBy: undefined, snoozedUntil: undefined },
    now,
  );

/**
 * No timer is set: isListItemOpen compares the time whenever the list is read.
 */
export const snoozeListItem = (id: string, until: number, now = Date.now()) =>
  updateListItem(id, { status: 'snoozed', snoozedUntil: until }, now);

/**
 * Sets no doneAt, so for an item that was never done the thirty days until pruning count from this
 * change.
 */
export const dismissListItem = (id: string, now = Date.now()) =>
  updateListItem(id, { status: 'dismissed', suggestDone: undefined }, now);

/** Puts an item back as it was. The time of its change still moves forward, so that it syncs. */
export async function putListItem(item: ListItem, now = Date.now()): Promise<ListItem> {
  const put = await change(async () => {
    const stored = await db.tracker.get(item.id);
    // The mentions come from the store because they may have grown since the copy was taken. If
    // the item was deleted meanwhile, it is created again with the copy's own count.
    const restored = {
      ...item,
      mentions: stored?.mentions ?? item.mentions,
      updatedAt: editTime(stored, now),
    };
    await db.tracker.put(restored);
    return restored;
  });
  yourListEvents.emit('change', { item: put });
  return put;
}

export async function deleteListItems(ids: string[]): Promise<void> {
  await db.tracker.bulkDelete(ids);
  // Names each id it was given, also those that were not in the table.
  yourListEvents.emit('change', { removed: ids });
}

/** Being talked about is no change of an item: nothing syncs, no screen draws again. */
export const countListMentions = (ids: string[], now = Date.now()) =>
  change(async () => {
    // bulkGet gives undefined for an id that is gone. An id given twice still adds one, since both
    // copies are read before the write.
    const items = (await db.tracker.bulkGet(ids)).filter((item) => item !== undefined);
    const count = (item: ListItem) => (item.mentions?.count ?? 0) + 1;
    await db.tracker.bulkPut(
      items.map((item) => ({ ...item, mentions: { count: count(item), lastAt: now } })),
    );
  });
