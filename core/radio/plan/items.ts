import type { LifeEvent, Station } from '@/core/db';
import { lifeEventWhen } from '@/core/memory';
import { dayKey, hourMs, minuteMs, textHash } from '@/core/text';
import type { BreakItem, BreakPacket, Segment } from '../types';
import type { LastAired } from './airHistory';
import { spacing } from './pacing';

/** A meeting or reminder may come back once more when it is this close. */
const dueSoon = 30 * minuteMs;
const graceAfterStart = 15 * minuteMs;
/** What nobody can do anything about yet is worth a word now and then, not with every break. */
const restFar = {
  event: 5 * hourMs,
  today: 5 * hourMs,
  ahead: 20 * hourMs,
  note: 6 * hourMs,
  weather: 1.5 * hourMs,
};
/** From this hour on, nobody needs to hear what day it has been. */
const dayIsOldFrom = 17;

export interface Candidate extends BreakItem {
  score: number;
}

type PlannedEvent = NonNullable<BreakPacket['calendar']>[number];

/** What the key of an item names behind its kind, such as the event of "calendar:<event id>". */
export const recordIdOf = ({ key }: Pick<BreakItem, 'key'>): string =>
  key.slice(key.indexOf(':') + 1);

export const headsUpItem = ({ id }: { id: string }): BreakItem => ({
  segment: 'headsUp',
  key: `headsup:${id}`,
});

/** Notes are plain texts, so the text itself names them. */
export const noteItemKey = (text: string): string => `notes:${textHash(text)}`;

const hasEnded = (event: PlannedEvent, now: number) => (event.end ?? event.start + hourMs) <= now;

/** Whether one of a series comes before that time: tomorrow's standup can wait until today's is over. */
const isToCome = (title: string, { calendar = [] }: BreakPacket, before: number, now: number) =>
  calendar.some((event) => event.title === title && event.start < before && !hasEnded(event, now));

const isToday = (event: LifeEvent, now: number) => lifeEventWhen(event, now)?.daysAway === 0;

/** Everything the packet offers, in the order in which a segment's first fitting thing is taken. */
function* offers(
  { segments }: Station,
  packet: BreakPacket,
  now: number,
): Generator<Candidate & { due?: number; rest?: number }> {
  const today = dayKey(now);
  for (const { id, kind } of packet.inbox ?? []) {
    yield { segment: 'inbox', key: `inbox:${id}`, score: kind === 'segment' ? 95 : 85 };
  }
  if (segments.reminders) {
    for (const { id, at } of packet.reminders ?? []) {
      const score = at - now <= dueSoon ? 100 : 70;
      yield { segment: 'reminders', key: `reminders:${id}`, score, due: at };
    }
  }
  if (segments.time) yield { segment: 'time', key: 'time', score: 30 };
  if (segments.weather && packet.weather) {
    yield { segment: 'weather', key: 'weather', score: 40, rest: restFar.weather };
  }
  if (segments.calendar) {
    for (const event of packet.calendar ?? []) {
      const { id, start, allDay } = event;
      const soon = !allDay && start - now <= 2 * hourMs && now - start < graceAfterStart;
      const current = dayKey(start) === today || (start <= now && !hasEnded(event, now));
      if (allDay && current && new Date(now).getHours() >= dayIsOldFrom) continue;
      if (!current && isToCome(event.title, packet, start, now)) continue;
      const score = soon ? 90 : current ? 66 : 40;
      yield {
        segment: 'calendar',
        key: `calendar:${id}`,
        score,
        // The closer it comes, the more often.
        rest: allDay ? restFar.event : Math.min(restFar.event, (start - now) / 3),
        ...(!allDay && { due: start }),
      };
    }
  }
  if (segments.email) {
    for (const { id, important } of packet.email ?? []) {
      yield { segment: 'email', key: `email:${id}`, score: important ? 58 : 42 };
    }
  }
  if (segments.news) {
    for (const { id } of packet.news ?? []) yield { segment: 'news', key: id, score: 50 };
  }
  if (segments.lifeEvents) {
    for (const event of packet.lifeEvents ?? []) {
      const score = isToday(event, now) ? 82 : 46;
      const rest = isToday(event, now) ? restFar.today : restFar.ahead;
      yield { segment: 'lifeEvents', key: `lifeEvents:${event.id}`, score, rest };
    }
  }
  if (segments.notes) {
    for (const note of packet.notes ?? []) {
      yield { segment: 'notes', key: noteItemKey(note), score: 53, rest: restFar.note };
    }
  }
  // Which fact it is gets decided when the segment was chosen.
  if (segments.funFacts) yield { segment: 'funFacts', key: 'fact', score: 16 };
}

/** One thing at most for each segment whose rest, times `restFactor`, is over. */
export function segmentCandidates(
  station: Station,
  packet: BreakPacket,
  lastAired: LastAired,
  now: number,
  restFactor = 1,
): Candidate[] {
  const found = new Map<Segment, Candidate>();
  for (const { segment, key, score, due, rest = 0 } of offers(station, packet, now)) {
    const segmentAge = now - lastAired(segment);
    if (found.has(segment) || segmentAge < spacing[segment].segment * restFactor) continue;
    const last = lastAired(key);
    const comesUp =
      due !== undefined &&
      due - now <= dueSoon &&
      now - due <= graceAfterStart &&
      last < due - dueSoon &&
      now - last >= graceAfterStart;
    if (now - last < Math.max(rest, spacing[segment].item) && !comesUp) continue;
    const freshness = Math.min(20, segmentAge / minuteMs / 4);
    found.set(segment, { segment, key, score: score + freshness });
  }
  return [...found.values()];
}

/** The run through the listener's day, soonest things first, before it is cut to length. */
export function rundownItems(
  { segments }: Station,
  packet: BreakPacket,
  lastAired: LastAired,
  now: number,
  headlines: number,
): BreakItem[] {
  const rested = (key: string, minutes: number) => now - lastAired(key) >= minutes * minuteMs;
  const take = (segment: Segment, keys: string[], minutes: number, atMost: number) =>
    (segment === 'inbox' || segments[segment as keyof typeof segments]
      ? keys.filter((key) => rested(key, minutes)).slice(0, atMost)
      : []
    ).map((key) => ({ segment, key }));

  const ahead = (packet.calendar ?? []).filter(
    (event) => !hasEnded(event, now) && now - event.start <= graceAfterStart,
  );
  const today = ahead.filter(({ start }) => dayKey(start) === dayKey(now));
  const next = ahead.filter(({ start }) => start - now <= 16 * hourMs).slice(0, 1);
  const events = today.length ? today : next;
  const lifeEvents = (packet.lifeEvents ?? []).filter((event) => isToday(event, now));

  const keys = (prefix: string, records: readonly { id: string }[] = []) =>
    records.map(({ id }) => `${prefix}${id}`);
  return [
    ...take('time', ['time'], 10, 1),
    // All evening long, once an hour, tomorrow's dentist is no news.
    ...take('calendar', keys('calendar:', events), today.length ? 20 : 200, 2),
    ...take('reminders', keys('reminders:', packet.reminders), 20, 2),
    ...take('lifeEvents', keys('lifeEvents:', lifeEvents), 240, 1),
    ...take('inbox', keys('inbox:', packet.inbox), Number.POSITIVE_INFINITY, 1),
    ...take('weather', packet.weather ? ['weather'] : [], 20, 1),
    ...take('news', keys('', packet.news), 720, headlines),
  ];
}

/** Second things of a kind go first, then what the listener misses least. */
const droppedFirst: [Segment, keep: number][] = [
  ['news', 1],
  ['calendar', 1],
  ['reminders', 1],
  ['time', 0],
  ['lifeEvents', 0],
  ['weather', 0],
  ['inbox', 0],
];

export function trimRundown(items: readonly BreakItem[], atMost: number): BreakItem[] {
  const kept = [...items];
  while (kept.length > atMost) {
    const segment = droppedFirst.find(
      ([segment, keep]) => kept.filter((item) => item.segment === segment).length > keep,
    )?.[0];
    kept.splice(segment ? kept.findLastIndex((item) => item.segment === segment) : -1, 1);
  }
  return kept;
}
