/*
 * Puts one QuickCards through its life on a small stored list: shown, held, answered, taken back,
 * and reported to the next break. The clock is faked, so a test moves time by hand and checks
 * which cards are still open. `shown` reads the ids of the open cards, and `stored` reads the row
 * behind a card to see what an answer wrote. The last table checks snooze times alone, without any
 * card.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { db, type ListItem } from '@/core/db';
import { allListItems, lastAskedItem, setLastAsked } from '@/core/memory';
import type { BreakLine } from '@/core/radio';
import { hourMs, minuteMs } from '@/core/text';
import { listItem } from '../words/fixture';
import { quickSnoozeUntil } from './quickAnswers';
import { openQuickCards, QuickCards } from './quickCards';

const start = new Date(2026, 2, 3, 10).getTime();
let cards: QuickCards;

const line = (items: string[], asks: string[] = []): BreakLine => ({
  hostId: 'ana',
  text: '',
  items,
  asks,
});
const shown = () => openQuickCards(cards.state()).map(({ itemId }) => itemId);
const stored = async (id: string) => (await allListItems()).find((item) => item.id === id);

beforeEach(async () => {
  // Only the date and the timeouts are faked. A card leaves by a timeout, so it goes when a test
  // advances the clock and not before.
  vi.useFakeTimers({ toFake: ['Date', 'setTimeout', 'clearTimeout'], now: start });
  cards = new QuickCards();
  await setLastAsked(null);
  await db.tracker.clear();
  await db.tracker.bulkPut([
    ...Array.from({ length: 9 }, (_, n) => listItem(`Task ${n}`)),
    listItem('bill', { what: 'Pay the bill', due: '2026-03-04', dueAllDay: true }),
    listItem('scam', { flags: { careful: true } }),
    listItem('done', { status: 'done' }),
  ]);
});
afterEach(() => void vi.useRealTimers());

it('shows a card while a line speaks of an item, and 45 seconds after it', async () => {
  await cards.show(line(['bill', 'scam', 'done']));
  // A full minute changes nothing while the line is on air: a card that is spoken of has no time
  // to hide. The careful item and the done one get no card at all.
  vi.advanceTimersByTime(60_000);
  expect(shown()).toEqual(['bill']);
  cards.finishLine(line(['bill']));
  // 43 of the 45 seconds are used up, so 2 are left when the pointer comes. Letting go gives at
  // least 5: the card is there after 4.9 seconds and gone after 5.1.
  vi.advanceTimersByTime(43_000);
  cards.hold('bill', 'pointer', true);
  vi.advanceTimersByTime(60_000);
  cards.hold('bill', 'pointer', false);
  vi.advanceTimersByTime(4_900);
  expect(shown()).toEqual(['bill']);
  vi.advanceTimersByTime(200);
  expect(shown()).toEqual([]);
});

it('shows eight at most, and none of a station that has stopped meanwhile', async () => {
  // Not awaited on purpose: `clear` has to come while `show` is still reading the list.
  const showing = cards.show(line(['bill']));
  cards.clear();
  await showing;
  expect(shown()).toEqual([]);

  for (let n = 0; n < 9; n++) {
    await cards.show(line([`Task ${n}`]));
    cards.finishLine(line([`Task ${n}`]));
  }
  expect(shown()).toHaveLength(8);
  expect(shown()).not.toContain('Task 0');
});

it('tells the next break what was tapped, once', async () => {
  await cards.show(line(['bill']));
  // Yes belongs to the buttons of a question, and nobody asked about the bill here, so it is
  // refused and the card stays open for Snooze.
  expect(await cards.answer('bill', 'yes')).toBe(false);
  expect(await cards.answer('bill', 'snooze')).toBe(true);
  const { lines, ids } = cards.facts();
  expect(lines).toEqual(['- "Pay the bill": they tapped Snooze: leave it until tomorrow.']);
  cards.consume(ids);
  expect(cards.facts().lines).toEqual([]);
});

it('takes an answer back within six seconds, with the question it settled', async () => {
  await setLastAsked({ itemId: 'bill', at: start });
  const before = await stored('bill');
  await cards.show(line(['bill'], ['bill']));
  await cards.answer('bill', 'yes');
  expect(await stored('bill')).toMatchObject({ status: 'done', doneBy: 'you' });
  expect(await lastAskedItem(start)).toBeUndefined();

  expect(await cards.undo()).toBe(true);
  // Everything but the time of writing must be as it was before the answer.
  expect(await stored('bill')).toEqual({ ...before, updatedAt: expect.any(Number) });
  expect(await lastAskedItem(start)).toMatchObject({ itemId: 'bill' });
  expect(shown()).toEqual(['bill']);

  await cards.answer('bill', 'yes');
  // The banner lasts 6 seconds and an answered card 1.1, so after 6.1 both have gone.
  vi.advanceTimersByTime(6_100);
  expect(await cards.undo()).toBe(false);
  expect(cards.state()).toEqual({ cards: [] });
});

it('shows the card again when the list could not be written', async () => {
  const warned = vi.spyOn(console, 'warn').mockImplementation(() => {});
  await cards.show(line(['bill']));
  // The row goes while its card is up, so the answer finds no item to write.
  await db.tracker.delete('bill');
  expect(await cards.answer('bill', 'done')).toBe(false);
  expect(shown()).toEqual(['bill']);
  expect(warned).toHaveBeenCalledOnce();
});

it.each<[string, Partial<ListItem>, number]>([
  ['without a date, tomorrow morning', {}, start + 23 * hourMs],
  ['in time for tomorrow at ten', { remindAt: start + 24 * hourMs }, start + 23 * hourMs],
  ['half the time that is left', { remindAt: start + 40 * minuteMs }, start + 20 * minuteMs],
  ['an hour before it is due', { remindAt: start + 5 * hourMs }, start + 4 * hourMs],
])('snoozes an item %s', (_, fields, until) => {
  expect(quickSnoozeUntil(listItem('x', fields), start)).toBe(until);
});
