/*
 * Puts one planned item into words. tellItem picks a teller by the item's segment and hands it the
 * key and the record id; the teller finds the record in the packet, then usually fills a template
 * through the shared picker. A record that is gone, or a segment without a teller, gives an empty
 * string, which the script takes as nothing to say.
 */
import { headsUpLine } from '@/core/headsup';
import { lifeEventWhen } from '@/core/memory';
import {
  andList,
  emailPhrase,
  eventPhrase,
  firstWord,
  lowerFirst,
  relativeTime,
  withoutStop,
} from '@/core/text';
import { holdsName } from '../parse/plainWords';
import { planFunFact } from '../plan/funFacts';
import { noteItemKey, recordIdOf } from '../plan/items';
import { joinTexts } from '../plan/sentences';
import { partWithDay, timeMark } from '../plan/timeMark';
import { chatWords } from '../prepare/chatNote';
import type { BreakItem, BreakPacket, BreakPlan, Segment } from '../types';
import { notionPageGist } from './notionPage';
import type { PhrasePicker } from './phrasePicker';
import * as lines from './templates';
import { tellWeather } from './weather';

interface Telling {
  /** The part of the item's key that names the record. */
  id: string;
  /**
   * The whole key, such as “calendar:” and an event's id. News, notes and dossiers are matched on
   * this, not on the id.
   */
  key: string;
  plan: BreakPlan;
  packet: BreakPacket;
  picker: PhrasePicker;
  now: number;
}

/** A reminder that begins so says what to do: "call the plumber", but not "plumber". */
const task =
  /^(?:answer|ask|bake|book|bring|buy|call|cancel|change|charge|check|clean|collect|cook|do|drop|email|empty|feed|fill|finish|fix|get|give|go|hang|leave|lock|look|make|meet|message|move|order|pack|pay|phone|pick|plan|post|practice|prepare|print|put|read|renew|reply|return|ring|run|send|set|sign|start|stop|submit|take|talk|tell|text|turn|update|visit|walk|wash|water|wish|work|write) \S/;

/** Another thing of its kind came before it in the same break. */
const isSecond = ({ key, plan }: Pick<Telling, 'key' | 'plan'>) => {
  // For news A, time, news B, only B is second. An unknown key gives -1, and then no segment
  // matches undefined, so the answer is false.
  const at = plan.items.findIndex((item) => item.key === key);
  return plan.items.slice(0, at).some(({ segment }) => segment === plan.items[at]?.segment);
};

function tellEvent({ id, key, plan, packet, picker, now }: Telling): string {
  const event = packet.calendar?.find((known) => known.id === id);
  if (!event) return '';
  // The listener and those who declined are left out, then names the title already holds. The cut
  // to three comes last, so dropped names don't use up places.
  const guests = (event.attendees ?? [])
    .filter(({ self, status }) => !self && status !== 'declined')
    .map(({ name }) => name)
    // "Lunch with Sam. It's with Sam."
    .filter((name) => !holdsName(event.title, firstWord(name)))
    .slice(0, 3);
  const about = packet.dossiers?.find((dossier) => dossier.key === key)?.about ?? '';
  const company = guests.length ? `, with ${andList(guests)}` : '';
  // Up to three sentences: the event, an invitation still open, and the background. The last is
  // left out in a rundown or from 160 characters on, as it would hold up the break.
  return joinTexts(
    picker.pick(isSecond({ key, plan }) ? lines.nextEventLines : lines.calendarLines, {
      event: eventPhrase(event, now) + company,
    }),
    event.invitation
      ? picker.once(`${event.organizer || 'Someone'} sent the invite and you haven’t answered yet.`)
      : '',
    plan.rundown || about.length >= 160 ? '' : picker.once(about),
  );
}

function tellLifeEvent({ id, packet, picker, now }: Telling): string {
  const saved = packet.lifeEvents?.find((known) => known.id === id);
  const moment = saved && lifeEventWhen(saved, now);
  if (!moment) return '';
  const { daysAway, when, years } = moment;
  // Below zero is past, zero is today, above zero is still to come.
  const templates =
    daysAway < 0
      ? lines.lifeEventPastLines
      : daysAway
        ? lines.lifeEventSoonLines
        : lines.lifeEventTodayLines;
  const told = picker.pick(templates, { event: saved.title, when });
  if (!years) return told;
  // The counting templates say “years”, so a single year needs words of its own.
  if (years === 1) return joinTexts(told, picker.once('One year already.'));
  const counts = /birthday/i.test(saved.title) ? lines.birthdayLines : lines.yearsLines;
  // The count is added only when a counting line is still fresh and, for 12, “12 years” hasn't
  // been heard. Otherwise the event stands alone.
  return picker.fresh(counts, { years }).length && !picker.heard(`${years} years`)
    ? `${told} ${picker.pick(counts, { years })}`
    : told;
}

function tellNote({ key, packet, picker }: Telling): string {
  // Notes are plain texts without an id, so the key is worked out again from each text and
  // compared.
  const note = packet.notes?.find((text) => noteItemKey(text) === key);
  if (!note) return '';
  const written = chatWords(note);
  // Chat messages are tried first, then Notion pages; what is neither is read out as a plain note.
  // Closing stops go because the templates bring their own.
  if (written) return picker.pick(lines.chatLines, { said: withoutStop(written) });
  const gist = notionPageGist(note);
  return gist
    ? picker.pick(lines.notionNoteLines, gist)
    : picker.pick(lines.noteLines, { note: withoutStop(note) });
}

function tellInbox({ id, packet, picker }: Telling): string {
  const item = packet.inbox?.find((known) => known.id === id);
  if (!item) return '';
  const answer = packet.inboxAnswers?.[id];
  // The question is repeated before the answer, so that a listener knows what was asked.
  if (answer) {
    const found = answer.found ? answer.answer : 'I looked, and found nothing on that.';
    return joinTexts(`Your assistant asked: ${item.text}`, found);
  }
  // A segment is already written to be spoken; other kinds need a lead-in.
  return item.kind === 'segment'
    ? item.text
    : picker.pick(lines.noteLines, { note: withoutStop(item.text) });
}

const tellers: Partial<Record<Segment, (telling: Telling) => string>> = {
  // {time} is filled with a mark, not with a clock reading.
  time: ({ packet: { now }, picker }) =>
    picker.pick(lines.timeCheckLines, {
      time: timeMark,
      weekday: now.weekday,
      part: partWithDay(now.partOfDay),
    }),
  headsUp: ({ id, packet, now }) => {
    const headsUp = packet.headsUps?.find((known) => known.id === id);
    // Wording that came with the heads-up wins over the built line.
    return headsUp ? headsUp.say || headsUpLine(headsUp, now) : '';
  },
  weather: ({ packet, picker }) => tellWeather(packet, picker),
  calendar: tellEvent,
  email: ({ id, packet, picker }) => {
    const mail = packet.email?.find((known) => known.id === id);
    return mail ? picker.pick(lines.emailLines, { email: emailPhrase(mail) }) : '';
  },
  news: ({ key, plan, packet, picker }) => {
    const headline = packet.news?.find((known) => known.id === key);
    // Closing full stops and exclamation marks go, since the templates add a stop: “Rates rise!!”
    // becomes “Rates rise”. A question mark stays.
    return headline
      ? picker.pick(isSecond({ key, plan }) ? lines.moreNewsLines : lines.newsLines, {
          source: headline.source,
          headline: headline.title.trim().replace(/[.!]+$/, ''),
        })
      : '';
  },
  lifeEvents: tellLifeEvent,
  notes: tellNote,
  reminders: ({ id, packet, picker, now }) => {
    const reminder = packet.reminders?.find((known) => known.id === id);
    if (!reminder) return '';
    const text = lowerFirst(withoutStop(reminder.text));
    const when = relativeTime(reminder.at, now);
    // A reminder that passed moments ago still reads “right now” and isn't called late.
    const isLate = reminder.at < now && when !== 'right now';
    // “Call the plumber.” has become “call the plumber” and fits behind “You wanted to”; “plumber”
    // would not, and gets the other list.
    const late = task.test(text) ? lines.lateTaskLines : lines.lateReminderLines;
    return picker.pick(isLate ? late : lines.reminderLines, { text, when });
  },
  funFacts: ({ plan, picker }) => {
    const fact = planFunFact(plan);
    return fact ? `${picker.pick(lines.funFactOpeners)} ${fact}` : '';
  },
  inbox: tellInbox,
};

/** One planned thing in words; empty when the packet no longer has it. */
export const tellItem = (item: BreakItem, telling: Omit<Telling, 'id' | 'key'>): string =>
  tellers[item.segment]?.({ ...telling, key: item.key, id: recordIdOf(item) }) ?? '';
