/*
 * Turns a context packet and researched items into the block of text that a host knows about the
 * listener's day. Each section is capped in number and length, and an empty one leaves out its
 * heading too. Titles, senders and other words from outside go through `outsideText` before they
 * enter the prompt.
 */
import type { EmailMessage } from '@/core/headsup';
import type { ContextPacket } from '@/core/memory';
import { type AskableItem, guestList } from '@/core/research';
import {
  carefulCheck,
  dayMs,
  eventPhrase,
  formatTime,
  hourMs,
  outsideText,
  senderName,
  weatherSentence,
} from '@/core/text';

const eventsShown = 10;
/** A packet holds no more events than this, so there may be others. */
const eventsInPacket = 8;

const block = (heading: string, lines: readonly string[]) =>
  lines.length > 0 ? [heading, ...lines].join('\n') : '';

function calendarBlock({ calendar = [] }: Pick<ContextPacket, 'calendar'>, now: number): string {
  const midnight = new Date(now).setHours(0, 0, 0, 0);
  // Two and a half days on is about noon of the day after tomorrow, so an hour gained or lost to a
  // clock change still lands on the right date before going back to midnight.
  const dayAfterNext = new Date(midnight + 2.5 * dayMs).setHours(0, 0, 0, 0);
  // On Monday at 9:00 the span ends on Tuesday at 21:00; at 15:00, 36 hours would reach into
  // Wednesday, so it ends at midnight.
  const until = Math.min(dayAfterNext, now + 36 * hourMs);
  // An event under way still counts. One without an end drops out once it starts.
  const events = calendar.filter(({ start, end = start }) => end > now && start < until);
  const shown = events.slice(0, eventsShown);
  const span =
    until === dayAfterNext
      ? 'TODAY AND TOMORROW'
      : `UNTIL ${formatTime(until, { weekday: 'long', hour: 'numeric' }).toUpperCase()}`;
  // A full packet may have been cut, so even 3 matches out of 8 events are called "the first 3",
  // and the brain is pointed to `calendar_day`.
  const isAll = events.length === shown.length && calendar.length < eventsInPacket;
  const note = isAll ? 'complete' : `the first ${shown.length}; calendar_day has the rest`;
  return block(
    `CALENDAR, ${span} (${note}):`,
    shown.map((event) => {
      const title = outsideText(event.title, 80) || 'An event';
      const place = outsideText(event.location, 60);
      const people = outsideText(guestList(event), 160);
      return `- ${title}: ${eventPhrase({ ...event, title }, now)}${place && `, at ${place}`}${people && `; people: ${people}`}`;
    }),
  );
}

const isHarmless = ({ subject, snippet = '' }: EmailMessage) =>
  !carefulCheck(`${subject} ${snippet}`).careful;

/** What the hosts know of the listener's day, for a call. Strangers wrote much of it. */
export function callFacts(
  packet: ContextPacket,
  items: readonly AskableItem[],
  now = Date.now(),
  { lastOnAir = true } = {},
): string {
  const { email = [], weather, news = [], recentBreaks } = packet;
  // Filters before it cuts, so skipped mails don't use up the five places.
  const mails = email.filter((mail) => mail.important && isHarmless(mail)).slice(0, 5);
  const headlines = news.slice(0, 3).map(({ title }) => outsideText(title, 100));
  const found = items.filter(({ dossier }) => dossier).slice(0, 4);
  const aired = recentBreaks
    .slice(0, 2)
    .flatMap(({ lines }) => lines.map(({ text }) => text))
    .join(' ');
  return [
    calendarBlock(packet, now),
    block(
      'IMPORTANT MAIL:',
      mails.map(({ from, subject }) => {
        return `- from ${outsideText(senderName(from), 60)}: ${outsideText(subject, 90)}`;
      }),
    ),
    weather ? `WEATHER: ${weatherSentence(weather)}` : '',
    headlines.length > 0 ? `HEADLINES: ${headlines.join(' / ')}` : '',
    block(
      'WHAT YOU FOUND OUT EARLIER:',
      found.map(({ title, dossier }) => {
        return `- ${outsideText(title, 70)}: ${outsideText(dossier?.about, 260)}`;
      }),
    ),
    lastOnAir && aired ? `LAST ON AIR: ${aired.slice(0, 400)}` : '',
  ]
    .filter(Boolean)
    .join('\n\n');
}
