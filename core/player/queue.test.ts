/*
 * Checks the queue functions by means of a short notation: `queue` reads a text such as
 * "b[a]c/abc", and `text` writes a result the same way, so one table row holds a whole case. The
 * songs come from one shared list, so the same letter means the same object, which counts where
 * the code compares objects and not ids. Shuffles get a fixed source of chance, which makes their
 * order predictable.
 */
import { describe, expect, test } from 'vitest';
import { songs } from './player.fixture';
import {
  appendToQueue,
  clearUpcomingItems,
  dropUpcoming,
  insertAfterCurrent,
  makeQueue,
  moveQueueItem,
  nextIndex,
  type PlayQueue,
  prevIndex,
  removeQueueIds,
  removeQueueItem,
  shuffleQueue,
  unshuffleQueue,
  updateQueued,
} from './queue';

const all = songs('abcdexy');
/**
 * Brackets match no song; the empty list in their place makes `flatMap` drop them, so "a[b]" gives
 * a and b.
 */
const pick = (ids: string) => [...ids].flatMap((id) => all.find((track) => track.id === id) ?? []);

/** "ab[c]d" is a queue with c current; after a slash stands the unshuffled order. */
function queue(text: string): PlayQueue {
  // Without a slash `original` is undefined and shuffle is off. A lone "/" gives an empty list
  // instead: shuffle on, nothing queued.
  const [playing = '', original] = text.split('/');
  // The bracket's place is the index of the song behind it: in "ab[c]d" it stands at 2, and c is
  // `items[2]`.
  return {
    items: pick(playing),
    index: playing.indexOf('[') < 0 ? -1 : playing.indexOf('['),
    ...(original !== undefined && { original: pick(original) }),
  };
}

function text({ items, index, original }: PlayQueue): string {
  const playing = items.map(({ id }, at) => (at === index ? `[${id}]` : id)).join('');
  // An empty `original` still counts as present, so an empty shuffled queue is written "/".
  return original ? `${playing}/${original.map(({ id }) => id).join('')}` : playing;
}

test.each<[what: string, result: PlayQueue, expected: string]>([
  ['starts within the list', makeQueue(pick('abcde'), 9), 'abcd[e]'],
  ['starts at the front at the earliest', makeQueue(pick('abc'), -3), '[a]bc'],
  ['remembers shuffle while empty', makeQueue([], 0, true), '/'],
  [
    'inserts after the current song',
    insertAfterCurrent(queue('b[a]c/abc'), pick('xy')),
    'b[a]xyc/axybc',
  ],
  ['inserts into an empty queue', insertAfterCurrent(queue(''), pick('xy')), '[x]y'],
  ['appends to both orders', appendToQueue(queue('[b]a/ab'), pick('x')), '[b]ax/abx'],
  ['the next song takes a removed one’s place', removeQueueItem(queue('a[b]c/cba'), 1), 'a[c]/ca'],
  ['the song before a removed last one', removeQueueItem(queue('ab[c]'), 2), 'a[b]'],
  ['removes the only song', removeQueueItem(queue('[a]'), 0), ''],
  ['removes a song before the current one', removeQueueItem(queue('ab[c]'), 0), 'b[c]'],
  ['removes many', removeQueueIds(queue('ab[c]dae/aabcde'), new Set('ac')), 'b[d]e/bde'],
  ['removes all from the current on', removeQueueIds(queue('ab[c]d'), new Set('cd')), 'a[b]'],
  ['moves over the current song', moveQueueItem(queue('ab[c]de'), 4, 1), 'aeb[c]d'],
  ['moves the current song', moveQueueItem(queue('[a]bc/abc'), 0, 2), 'bc[a]/abc'],
  ['moves nothing out of range', moveQueueItem(queue('[a]b'), 0, 2), '[a]b'],
  ['clears what comes next', clearUpcomingItems(queue('b[a]dc/abcd')), 'b[a]/ab'],
  [
    'drops what comes next',
    dropUpcoming(queue('x[a]xab/abxax'), (t) => 'ax'.includes(t.id)),
    'x[a]b/aba',
  ],
])('%s', (_, result, expected) => {
  expect(text(result)).toBe(expected);
});

test('shuffle plays the chosen song first, and gives the order back', () => {
  // With chance at 0 each step swaps the last open place with the first: abde becomes ebda, then
  // dbea, then bdea, behind the chosen c.
  const shuffledQueue = makeQueue(pick('abcde'), 2, true, () => 0);
  expect(text(shuffledQueue)).toBe('[c]bdea/abcde');
  expect(shuffleQueue(shuffledQueue)).toBe(shuffledQueue);
  expect(text(unshuffleQueue(shuffledQueue))).toBe('ab[c]de');
  // Of two copies of a song, the one that plays stays current.
  const twice = makeQueue([...pick('ab'), ...songs('a')], 2, true, () => 0);
  // The second a is an object of its own at place 2. A search by id would have stopped at place 0.
  expect(text(unshuffleQueue(twice))).toBe('ab[a]');
});

test('a changed song is changed wherever it is queued', () => {
  const [changed] = songs('a', { liked: true });
  const { items, original } = updateQueued(queue('b[a]ca/aabc'), changed ? [changed] : []);
  // Song a stands at 1 and 3 in the playing order and at 0 and 1 in the other; all four must hold
  // the new record.
  expect([items[1], items[3], original?.[0], original?.[1]]).toEqual(Array(4).fill(changed));
  // Song b was not changed, so both orders still share its one object.
  expect(items[0]).toBe(original?.[2]);
});

describe('what comes next', () => {
  test.each([
    [3, 2, 'one', true, 2],
    [3, 2, 'one', false, 0],
    [3, 2, 'all', true, 0],
    [3, 2, 'off', false, -1],
    [3, 0, 'off', true, 1],
    [0, -1, 'all', true, -1],
  ] as const)(
    'of %i songs after %i with repeat %s (by itself: %s): %i',
    (count, at, repeat, auto, n) => {
      // With repeat "one" the last of three songs comes again by itself, but a skip goes round to
      // 0.
      expect(nextIndex(count, at, repeat, auto)).toBe(n);
    },
  );

  // Going back from the first song stays on it, except with repeat "all", which leads to the last.
  test.each([
    [3, 1, 'off', 0],
    [3, 0, 'off', 0],
    [3, 0, 'all', 2],
    [0, -1, 'all', -1],
  ] as const)('of %i songs before %i with repeat %s: %i', (count, at, repeat, n) => {
    expect(prevIndex(count, at, repeat)).toBe(n);
  });
});
