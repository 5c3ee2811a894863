/*
 * Pins down what a break is planned to contain: when the hourly rundown takes over, which items
 * win an ordinary break, how many lines it gets and which songs are named. Nearly all cases go
 * through one helper that fixes the clock and the dice, so an expected list follows from scores
 * and rest times alone. Past breaks are given by their age in minutes and the topics they covered,
 * since that history is what holds items back. The last tests guard stored topics, setting ranges
 * and note keys.
 */
import { describe, expect, test } from 'vitest';
import { aBreak, anEvent, aPacket, aPlan, aStation, morning, song } from '../fixture';
import type { BreakPacket } from '../types';
import { noteItemKey } from './items';
import { breakTopics, getTalkMix, isBreakDue, type PlanOptions, planBreak } from './planBreak';

const minute = 60_000;
/**
 * A full day in which nearly every segment has something to offer, so that what is left out was
 * cut by a rule and not for want of material. Event times are minutes after the fixed morning.
 */
const day: Partial<BreakPacket> = {
  songBefore: song('Slow Tide'),
  songAfter: song('Paper Boats'),
  weather: { condition: 'sunny', temperature: 61 } as BreakPacket['weather'],
  calendar: [anEvent('Standup', 12), anEvent('Dentist', 200), anEvent('Budget', 300)],
  email: [{ id: 'm1', subject: 'Lease', important: true }] as BreakPacket['email'],
  news: ['news:a', 'news:b', 'news:c'].map((id) => ({
    id,
    title: id,
    source: 'Wire',
  })) as BreakPacket['news'],
  reminders: [{ id: 'r1', text: 'Call Ana', at: morning + 20 * minute }],
  inbox: [{ id: 'i1', kind: 'note', text: 'Hi', createdAt: 0 }] as BreakPacket['inbox'],
};
/**
 * A rundown 40 minutes back keeps the next one from being due, which makes a case an ordinary
 * break unless it brings its own history.
 */
const hourAgo = aBreak(40, ['rundown']);

interface Case {
  packet?: Partial<BreakPacket>;
  breaks?: BreakPacket['recentBreaks'];
  station?: Parameters<typeof aStation>[0];
  options?: PlanOptions;
}
/**
 * A case's packet replaces the full day and is not merged with it, so an empty packet really has
 * no mail or events to tell of.
 */
const plan = ({ packet = day, breaks = [hourAgo], station, options }: Case) =>
  planBreak(aStation(station), aPacket(packet), breaks, {
    now: morning,
    // Zero takes the low end of a range and the first fun fact; the options come after it, so a
    // case can set its own dice or clock.
    rand: () => 0,
    ...options,
  });
const keys = (found: ReturnType<typeof plan>) => found.items.map(({ key }) => key);

describe('the rundown', () => {
  test('runs through the day once an hour, cut to length, the second things of a kind first', () => {
    const first = plan({ breaks: [] });
    expect(first).toMatchObject({ rundown: true, lines: 5, intro: true });
    // Eight things are on offer: the time, two events, a reminder, the inbox note, the weather and
    // two headlines. Cut to five, the second headline goes first, then the dentist, then the time.
    expect(keys(first)).toEqual([
      'calendar:standup',
      'reminders:r1',
      'inbox:i1',
      'weather',
      'news:a',
    ]);
  });

  // The first row crosses into a new clock hour only ten minutes after a rundown, which must not
  // be enough; the second comes 65 minutes after it.
  test.each([
    ['at 10:05, after one at 9:55', 17, -7, undefined],
    ['at 11:00, after one at 9:55', 72, -7, true],
  ])('%s', (_, minutes, aired, due) => {
    const now = morning + minutes * minute;
    const found = plan({ breaks: [aBreak(aired, ['rundown'])], options: { now } });
    expect(found.rundown).toBe(due);
  });

  test('leaves out the event that a heads-up tells of', () => {
    const headsUps = [{ id: 'off', eventId: 'standup' }] as BreakPacket['headsUps'];
    expect(keys(plan({ breaks: [], packet: { ...day, headsUps } })).slice(0, 2)).toEqual([
      'headsup:off',
      'calendar:dentist',
    ]);
  });

  // The event is 15 hours off, inside the 16 hours looked ahead when today has none left. Such an
  // event rests for 200 minutes, so one told 61 minutes ago stays out although the rundown itself
  // is due again.
  test('tells of tomorrow’s first event, but not every hour of the evening', () => {
    const packet = { weather: day.weather, calendar: [anEvent('Dentist', 15 * 60)] };
    const told = aBreak(61, ['rundown', 'calendar', 'calendar:dentist']);
    expect(keys(plan({ packet, breaks: [] }))).toContain('calendar:dentist');
    expect(keys(plan({ packet, breaks: [told] }))).not.toContain('calendar:dentist');
  });

  // The topic matters as well as the flag: a break stored as a rundown would put off the next real
  // one.
  test('with nothing but the time to tell it is an ordinary break', () => {
    const found = plan({ packet: {}, breaks: [] });
    expect(found.rundown).toBeUndefined();
    expect(breakTopics(found)).not.toContain('rundown');
  });
});

describe('an ordinary break', () => {
  // The order follows the scores: the reminder due in 20 minutes has 100, the standup in 12
  // minutes 90 and the inbox note 85. For the repeated meeting, 25 minutes ahead and told 16
  // minutes ago, the last mention lies before the half hour leading up to it, so it may return.
  // The one starting in 2 minutes was told 18 minutes ago, already within that half hour, and
  // stays out.
  test.each<[string, Case, string[]]>([
    ['takes the most pressing things', {}, ['reminders:r1', 'calendar:standup']],
    [
      'leaves out what the listener tends to skip',
      { packet: { ...day, memory: { facts: [], ids: [], recently: [], quieter: ['reminders'] } } },
      ['calendar:standup', 'inbox:i1'],
    ],
    [
      'never offers an inbox note twice',
      {
        packet: { inbox: day.inbox, email: day.email },
        breaks: [hourAgo, aBreak(5000, ['inbox', 'inbox:i1'])],
      },
      ['email:m1', 'time'],
    ],
    [
      'comes back to a meeting that is close, when it was last told long before',
      {
        packet: { calendar: [anEvent('Standup', 25)] },
        breaks: [aBreak(16, ['rundown', 'calendar', 'calendar:standup'])],
      },
      ['calendar:standup', 'time'],
    ],
    [
      'but not when it was told shortly before its start',
      {
        packet: { calendar: [anEvent('Standup', 2)] },
        breaks: [aBreak(18, ['rundown', 'calendar', 'calendar:standup'])],
      },
      ['time', 'fact:0'],
    ],
    [
      'nor what is still hours away and was told two hours ago',
      {
        packet: { calendar: [anEvent('Dentist', 20 * 60)] },
        breaks: [hourAgo, aBreak(120, ['calendar', 'calendar:dentist'])],
      },
      ['time', 'fact:0'],
    ],
    [
      'nor tomorrow’s standup before today’s is over',
      {
        packet: {
          calendar: [anEvent('Standup', 200), { ...anEvent('Standup', 28 * 60), id: 'tomorrow' }],
        },
        breaks: [hourAgo, aBreak(20, ['calendar', 'calendar:standup'])],
      },
      ['time', 'fact:0'],
    ],
    [
      'rather repeats a segment early than leaves out the listener’s day',
      { packet: { email: day.email }, breaks: [aBreak(15, ['rundown', 'email', 'email:m0'])] },
      ['email:m1', 'time'],
    ],
    [
      'plays music first with talk mix 0',
      {
        packet: { email: [{ id: 'm2' }] as BreakPacket['email'] },
        station: { talkMix: 0, talkLength: 'short' },
      },
      ['time'],
    ],
    [
      'puts heads-ups first, on top of the rest',
      {
        packet: {
          ...day,
          headsUps: ['a', 'b', 'c'].map((id) => ({ id })) as BreakPacket['headsUps'],
        },
        station: { talkLength: 'short' },
      },
      ['headsup:a', 'headsup:b', 'reminders:r1'],
    ],
    [
      'says little on a call-in',
      { options: { kind: 'callin', callIn: 'Hi' }, station: { talkLength: 'short' } },
      [],
    ],
  ])('%s', (_, given, expected) => {
    expect(keys(plan(given))).toEqual(expected);
  });

  // The short range starts at one line, which two hosts raise to two so that both can speak. An
  // opening adds one to the normal three.
  test.each([
    ['one short line', { station: { talkLength: 'short' as const, hostIds: ['maya'] } }, 1],
    ['two hosts have two', { station: { talkLength: 'short' as const } }, 2],
    [
      'an opening has one more',
      { packet: {}, breaks: [], options: { kind: 'opening' as const } },
      4,
    ],
    [
      'chance picks the longest',
      { station: { talkLength: 'long' as const }, options: { rand: () => 0.999 } },
      8,
    ],
  ])('lines: %s', (_, given, lines) => {
    expect(plan(given).lines).toBe(lines);
  });

  test('names the song that played every few breaks, by talk mix', () => {
    // The call-in does not cover songs and must not count. With talk mix 4 the outro comes every
    // fourth break: after two song breaks this is the third, after three the fourth.
    const since = (n: number) => [
      aBreak(1, ['callin', 'weather']),
      ...Array.from({ length: n }, (_, i) => aBreak(i + 2, ['songs', 'intro', 'rundown'])),
      aBreak(50, ['songs', 'outro']),
    ];
    const outro = (talkMix: number, n: number) =>
      plan({ station: { talkMix }, breaks: since(n) }).outro;
    expect([outro(0, 0), outro(4, 2), outro(4, 3)]).toEqual([true, false, true]);
    expect(plan({ options: { kind: 'stream' } })).toMatchObject({ outro: false, intro: false });
  });
});

test('a break is stored under what it covered, each topic once', () => {
  const items = [
    { segment: 'calendar' as const, key: 'calendar:a' },
    { segment: 'calendar' as const, key: 'calendar:b' },
    { segment: 'time' as const, key: 'time' },
  ];
  // Two calendar items give their segment only once, and "time", whose key equals its segment,
  // also appears once.
  expect(breakTopics(aPlan({ items, intro: true, rundown: true }))).toEqual([
    'songs',
    'intro',
    'rundown',
    'calendar',
    'calendar:a',
    'calendar:b',
    'time',
  ]);
});

test('settings out of range are brought back into it', () => {
  const mixes = [7, -2, 2.5, undefined, 'loud'].map((talkMix) =>
    getTalkMix({ talkMix: talkMix as number }),
  );
  // Numbers are rounded and kept within 0 to 4, so 2.5 becomes 3; what is no number falls back to
  // 3.
  expect(mixes).toEqual([4, 0, 3, 3, 3]);
  const due = [0, 1, 15].map((talkEvery) =>
    [0, 9].map((songs) => isBreakDue({ talkEvery }, songs)),
  );
  expect(due).toEqual([
    [true, true],
    [true, true],
    [false, true],
  ]);
});

test('notes keep the keys under which earlier breaks stored them', () => {
  // The keys are written out because a different hash would no longer match stored topics, and
  // notes told lately would count as never told.
  expect(['Buy milk', 'Water the plants'].map(noteItemKey)).toEqual([
    'notes:1iux85x',
    'notes:y9z6io',
  ]);
});
