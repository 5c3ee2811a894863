/*
 * Computes play queues as values: the lists handed in are never changed, and a function with
 * nothing to do may return the very queue it got. `items` is the order that plays, with `index`
 * pointing into it, and `original` is the order to return to when shuffle ends. Adding, removing
 * and replacing songs therefore work on both lists, while moving a song changes the playing order
 * alone. Where one entry has to be found in the other order, objects are compared before ids, as a
 * song may be queued twice.
 */
import type { Track } from '@/core/db';
import type { RepeatMode } from './types';

export interface PlayQueue {
  items: readonly Track[];
  /** The current item, -1 when there is none. */
  index: number;
  /** The unshuffled order, present exactly while shuffle is on. */
  original?: readonly Track[];
}

export const emptyQueue: PlayQueue = { items: [], index: -1 };

/**
 * Mixes a copy from the end, swapping each place with one at or before it, which makes all orders
 * equally likely. `random` must stay below 1, as `Math.random` does, or the swap would reach past
 * the open part.
 */
export function shuffled<T>(list: readonly T[], random: () => number = Math.random): T[] {
  const mixed = [...list];
  for (let last = mixed.length - 1; last > 0; last--) {
    // The `+ 1` lets an item stay where it is: with `last` at 3 the result is 0 to 3.
    const at = Math.floor(random() * (last + 1));
    [mixed[last], mixed[at]] = [mixed[at] as T, mixed[last] as T];
  }
  return mixed;
}

export function makeQueue(
  tracks: readonly Track[],
  start = 0,
  shuffle = false,
  random?: () => number,
): PlayQueue {
  // A start of 9 among five songs becomes 4, and -3 becomes 0. For an empty list this gives 0,
  // which the next line turns into -1.
  const index = Math.max(0, Math.min(start, tracks.length - 1));
  const inOrder: PlayQueue = { items: [...tracks], index: tracks.length ? index : -1 };
  return shuffle ? shuffleQueue(inOrder, random) : inOrder;
}

export function shuffleQueue(queue: PlayQueue, random?: () => number): PlayQueue {
  // Shuffling again would store the mixed order as the original and lose the real one.
  if (queue.original) return queue;
  const { items, index } = queue;
  const current = items[index];
  // Leaves out the current song by its place and not by its id, so a second copy of it remains
  // among the others.
  const others = shuffled(
    items.filter((_, at) => at !== index),
    random,
  );
  // The current song goes to the front, so that all the others still lie ahead of it.
  return current
    ? { items: [current, ...others], index: 0, original: [...items] }
    : { items: others, index: -1, original: [...items] };
}

export function unshuffleQueue({ items, index, original }: PlayQueue): PlayQueue {
  if (!original) return { items, index };
  const current = items[index];
  if (!current) return { items: [...original], index: -1 };
  const same = original.indexOf(current);
  // The id helps when the order holds another object for the same song. If that fails too, the
  // first song becomes current.
  const alike = same >= 0 ? same : original.findIndex((track) => track.id === current.id);
  return { items: [...original], index: alike >= 0 ? alike : original.length ? 0 : -1 };
}

/** `auto`: the song ended by itself. A listener's skip leaves a song on repeat. */
export function nextIndex(count: number, index: number, repeat: RepeatMode, auto: boolean): number {
  if (!count) return -1;
  if (auto && repeat === 'one' && index >= 0) return index;
  // Also serves a queue without a current song: from -1 it leads to 0.
  if (index + 1 < count) return index + 1;
  // Repeat "one" gets here by a skip from the last song and then goes round like "all".
  return repeat === 'off' ? -1 : 0;
}

export function prevIndex(count: number, index: number, repeat: RepeatMode): number {
  if (!count) return -1;
  if (index > 0) return index - 1;
  // At the first song, or with none current, the answer is 0 unless repeat is "all".
  return repeat === 'all' ? count - 1 : 0;
}

const insertAt = <T>(list: readonly T[], at: number, more: readonly T[]): T[] => [
  ...list.slice(0, at),
  ...more,
  ...list.slice(at),
];

export function insertAfterCurrent(queue: PlayQueue, tracks: readonly Track[]): PlayQueue {
  const { items, index, original } = queue;
  const current = items[index];
  // Right behind the current song in this order too: in "b[a]c/abc" a stands at 0, so x and y go
  // in at 1 and give "axybc". Without a current song they go to the end.
  const place = current ? (original?.indexOf(current) ?? -1) + 1 : (original?.length ?? 0);
  // With `index` at -1 this is the front of the list, and the first song there then becomes
  // current.
  const next = insertAt(items, index + 1, tracks);
  return {
    items: next,
    index: index < 0 && next.length ? 0 : index,
    ...(original && { original: insertAt(original, place, tracks) }),
  };
}

export function appendToQueue(queue: PlayQueue, tracks: readonly Track[]): PlayQueue {
  const { items, index, original } = queue;
  return {
    items: [...items, ...tracks],
    index: index < 0 && tracks.length ? 0 : index,
    ...(original && { original: [...original, ...tracks] }),
  };
}

export function removeQueueItem(queue: PlayQueue, position: number): PlayQueue {
  const { items, index, original } = queue;
  const gone = items[position];
  // A position outside the list changes nothing.
  if (!gone) return queue;
  const left = items.toSpliced(position, 1);
  const place = original?.indexOf(gone) ?? -1;
  // A song removed before the current one shifts the index down by one. If the current one goes,
  // the index stays and so names the next song; after the last it falls back to the one before,
  // and to -1 when nothing is left.
  return {
    items: left,
    index: Math.min(position < index ? index - 1 : index, left.length - 1),
    ...(original && { original: place < 0 ? original : original.toSpliced(place, 1) }),
  };
}

/** In one pass: a library's worth of songs may go at once. */
export function removeQueueIds(queue: PlayQueue, ids: ReadonlySet<string>): PlayQueue {
  const stays = (track: Track) => !ids.has(track.id);
  const { items, index, original } = queue;
  const left = items.filter(stays);
  // The number of songs that remain before the current one is the new index, whether or not that
  // one stays. In "ab[c]dae" without a and c only b remains before it, so the index is 1 and d is
  // current.
  const before = items.slice(0, Math.max(0, index)).filter(stays).length;
  return {
    items: left,
    index: index < 0 ? -1 : Math.min(before, left.length - 1),
    ...(original && { original: original.filter(stays) }),
  };
}

function moveItem<T>(list: readonly T[], from: number, to: number): T[] {
  const item = list[from];
  if (item === undefined || !(to in list)) return [...list];
  // The second step counts in the list that already lacks the item, which is why the item ends up
  // exactly at `to`.
  return list.toSpliced(from, 1).toSpliced(to, 0, item);
}

export function moveQueueItem(queue: PlayQueue, from: number, to: number): PlayQueue {
  const { items, index } = queue;
  if (from === to || !(from in items) || !(to in items)) return queue;
  // Keeps the same song current when another crosses it. Moving from 4 to 1 with the index at 2
  // pushes the current song to 3.
  const shift = from < index && to >= index ? -1 : from > index && to <= index ? 1 : 0;
  return { ...queue, items: moveItem(items, from, to), index: from === index ? to : index + shift };
}

export function clearUpcomingItems(queue: PlayQueue): PlayQueue {
  // Without a current song the index is -1, so everything counts as upcoming and goes.
  const items = queue.items.slice(0, queue.index + 1);
  const kept = new Set(items);
  return {
    ...queue,
    items,
    ...(queue.original && { original: queue.original.filter((track) => kept.has(track)) }),
  };
}

/** Takes songs out of what comes next. The current one keeps its place, also in the other order. */
export function dropUpcoming(queue: PlayQueue, matches: (track: Track) => boolean): PlayQueue {
  const { items, index, original } = queue;
  // Only songs behind the current one are tested, and their ids are kept because the other order
  // has to find them without a place.
  const gone = new Set(
    items
      .slice(index + 1)
      .filter(matches)
      .map((track) => track.id),
  );
  const current = items[index];
  // In the playing order the place protects the current song, in the other order the object does,
  // even if a copy with the same id is dropped.
  return {
    index,
    items: items.filter((track, at) => at <= index || !gone.has(track.id)),
    ...(original && { original: original.filter((t) => t === current || !gone.has(t.id)) }),
  };
}

/** Puts changed records, a few at a time, in the place of the queued ones. */
export function updateQueued(queue: PlayQueue, tracks: readonly Track[]): PlayQueue {
  const changed = new Map(tracks.map((track) => [track.id, track]));
  // Keyed by the old object, since several queued objects may carry the same id.
  const replaced = new Map<Track, Track>();
  for (const track of queue.items) {
    const record = changed.get(track.id);
    if (record) replaced.set(track, record);
  }
  // Returning the same queue lets a caller see that nothing was replaced.
  if (!replaced.size) return queue;
  // A whole library may be queued: to look for the object is far quicker than to read every id.
  const update = (list: readonly Track[]) => {
    const updated = [...list];
    for (const [track, record] of replaced) {
      // Searches the old list while writing to the copy, and goes on behind each hit, so an object
      // queued twice is replaced twice. Each replaced object costs a pass over the list, which is
      // why the records should be few.
      for (let at = list.indexOf(track); at >= 0; at = list.indexOf(track, at + 1)) {
        updated[at] = record;
      }
    }
    return updated;
  };
  return {
    index: queue.index,
    items: update(queue.items),
    ...(queue.original && { original: update(queue.original) }),
  };
}
