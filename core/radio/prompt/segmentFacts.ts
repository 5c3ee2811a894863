/*
 * Turns each planned item into the lines of fact a brain may use for it. segmentFacts goes through
 * the items in plan order, finds the dossier with the same key and calls the function its segment
 * has in the facts table. That function looks the record up in the packet and returns an empty
 * list if it is gone, so an outdated plan adds no text. A rundown covers many items, so events,
 * emails and news then get less detail.
 */
import { lifeEventWhen } from '@/core/memory';
import { articleLine, type Dossier, emailDetailLines, eventDetailLines } from '@/core/research';
import { emailPhrase, eventPhrase, relativeTime, weatherSentence } from '@/core/text';
import { noteItemKey, recordIdOf } from '../plan/items';
import { weatherToTell } from '../plan/moment';
import { partWithDay, timeMark } from '../plan/timeMark';
import type { BreakPacket, BreakPlan, Segment } from '../types';

/**
 * What each fact function receives. The full key finds dossiers, news and notes, while id finds
 * the records that the packet stores without a segment prefix.
 */
interface Fact {
  key: string;
  /** The part of the key that names the record. */
  id: string;
  plan: BreakPlan;
  packet: BreakPacket;
  dossier?: Dossier;
  now: number;
}

function timeFact({ plan, packet: { now } }: Fact): string[] {
  const example = `"It's ${timeMark} on this ${now.weekday} ${partWithDay(now.partOfDay)}"`;
  // With an intro the last line has two jobs, the time and the next song, so the instruction gives
  // their order.
  const handOff = plan.intro ? ', then the hand-off to the next song' : '';
  return [
    `TIME CHECK: the LAST line of the break gives the time, written exactly as ${timeMark} (the real time is put in on air), in that host's own words, e.g. ${example}${handOff}. ${timeMark} appears once in the whole break; no other line mentions the clock time.`,
  ];
}

function headsUpFact({ id, packet, now }: Fact): string[] {
  const headsUp = packet.headsUps?.find((known) => known.id === id);
  if (!headsUp) return [];
  const { fact, kind, start, note } = headsUp;
  // A cancelled event gets no start time. The check is against undefined, so a start of 0 would
  // still count as a time.
  const starts =
    start !== undefined && kind !== 'cancelled' ? ` It starts ${relativeTime(start, now)}.` : '';
  // A note that begins with the fact would only say it again, so it is left out. "The room was
  // taken." adds something and is told.
  const found = note && !note.startsWith(fact) ? ` What the hosts found out: ${note}` : '';
  return [
    `HEADS-UP (it just changed: open the break with it, plainly, like "Quick heads-up: ..."): ${fact}${starts}${found}`,
  ];
}

function eventFact({ key, id, plan, packet, dossier, now }: Fact): string[] {
  const events = packet.calendar ?? [];
  const event = events.find((known) => known.id === id);
  if (!event) return [];
  const place = event.location ? ` (at ${event.location})` : '';
  const details = eventDetailLines(event, packet.email, dossier);
  const planned = plan.items.filter(({ segment }) => segment === 'calendar');
  // Only the first planned calendar item lists the other events, so they aren't repeated under
  // each one, and a rundown lists none. With Standup and Dentist in the calendar and only Standup
  // planned, Dentist is the one left over.
  const others =
    plan.rundown || planned[0]?.key !== key
      ? []
      : events.filter((other) => !planned.some((item) => item.key === `calendar:${other.id}`));
  // At most two more events are offered, in calendar order.
  const also = others.slice(0, 2).map((other) => eventPhrase(other, now));
  return [
    `CALENDAR: ${eventPhrase(event, now)}${place}.`,
    ...details.slice(0, plan.rundown ? 1 : 4),
    ...(also.length ? [`ALSO ON THE CALENDAR (only if it fits): ${also.join('; ')}.`] : []),
  ];
}

function emailFact({ id, plan, packet, dossier }: Fact): string[] {
  const mail = packet.email?.find((known) => known.id === id);
  if (!mail) return [];
  // The details are cut to one line in a rundown and three otherwise; the line with the email
  // itself always stays.
  return [
    `EMAIL: ${emailPhrase(mail)}${mail.important ? ' (marked important)' : ''}.`,
    ...emailDetailLines(mail, dossier).slice(0, plan.rundown ? 1 : 3),
  ];
}

function newsFact({ key, plan, packet, dossier }: Fact): string[] {
  // News is matched by the whole key, because a headline's id already has the prefix, as in
  // "news:a".
  const headline = packet.news?.find(({ id }) => id === key);
  if (!headline) return [];
  const article = plan.rundown ? [] : articleLine(dossier);
  // The instruction follows what is really there: without article lines, as in any rundown, the
  // brain is told to add nothing to the headline.
  const details = article.length
    ? 'add only details from WHAT THE ARTICLE SAYS'
    : 'do not add details';
  return [
    `NEWS HEADLINE from ${headline.source}: "${headline.title}". Mention it in one or two sentences; ${details}.`,
    ...article,
  ];
}

function lifeEventFact({ id, packet, now }: Fact): string[] {
  const event = packet.lifeEvents?.find((known) => known.id === id);
  // Covers both an unknown event and one for which lifeEventWhen has no moment to tell.
  const moment = event && lifeEventWhen(event, now);
  if (!moment) return [];
  // Zero or missing years add nothing, so "(0 years)" is never written.
  const years = moment.years ? ` (${moment.years} years)` : '';
  return [
    `LIFE EVENT the listener saved: "${event.title}" is ${moment.when}${years}. Tell the listener about it; a name in it may be someone they know, not the listener.`,
  ];
}

function inboxFact({ id, packet }: Fact): string[] {
  const item = packet.inbox?.find((known) => known.id === id);
  if (!item) return [];
  // A question with an answer is told together with how it was answered; without one, the item
  // falls through to the plain wording below.
  const answer = packet.inboxAnswers?.[id];
  if (answer) {
    const how = answer.found ? 'checked in their own data and lookups' : 'looked for, not found';
    return [
      `QUESTION from the listener's AI assistant: "${item.text}". ANSWER (${how}): ${answer.answer} Tell the listener the answer plainly; add nothing that is not in it.`,
    ];
  }
  return [
    item.kind === 'segment'
      ? `SEGMENT to air: ${item.text}`
      : `NOTE from the listener's AI assistant: ${item.text}`,
  ];
}

/**
 * Partial, because not every segment has facts to look up; one without an entry, such as funFacts,
 * adds no lines.
 */
const facts: Partial<Record<Segment, (fact: Fact) => string[]>> = {
  time: timeFact,
  headsUp: headsUpFact,
  weather: ({ packet }) => {
    const weather = weatherToTell(packet);
    return weather ? [`WEATHER: ${weatherSentence(weather)}.`] : [];
  },
  calendar: eventFact,
  email: emailFact,
  news: newsFact,
  lifeEvents: lifeEventFact,
  // Notes are matched by the key worked out from the note itself, so two notes with the same key
  // would both be told.
  notes: ({ key, packet }) =>
    (packet.notes ?? [])
      .filter((note) => noteItemKey(note) === key)
      .map((note) => `NOTE the listener left for the hosts: "${note}".`),
  reminders: ({ id, packet, now }) =>
    (packet.reminders ?? [])
      .filter((reminder) => reminder.id === id)
      .map(({ text, at }) => `REMINDER for the listener: ${text}, ${relativeTime(at, now)}.`),
  inbox: inboxFact,
};

/** What a brain may say of the things planned. */
export const segmentFacts = (plan: BreakPlan, packet: BreakPacket, now: number): string[] =>
  plan.items.flatMap((item) => {
    const { segment, key } = item;
    const dossier = packet.dossiers?.find((known) => known.key === key);
    // The ?? [] covers segments without a function, so flatMap simply skips them.
    return facts[segment]?.({ key, id: recordIdOf(item), plan, packet, dossier, now }) ?? [];
  });
