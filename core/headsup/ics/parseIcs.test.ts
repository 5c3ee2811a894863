import { afterAll, beforeAll, describe, expect, it } from 'vitest';
import { clockTime } from '@/core/text';
import { icsPersonName } from './details';
import { parseIcs } from './parseIcs';
import { recurrenceWords } from './recurrence';

const home = process.env.TZ;
beforeAll(() => {
  process.env.TZ = 'Europe/Berlin';
});
afterAll(() => {
  process.env.TZ = home;
});

/** With the line ends of real calendars. */
const calendar = (...events: string[]) =>
  events
    .map((event) => `BEGIN:VEVENT\n${event}\nEND:VEVENT`)
    .join('\n')
    .replace(/\r?\n/g, '\r\n');

/** The starts of the year's events, as the clocks in Berlin show them. */
async function startsIn(year: number, ...events: string[]) {
  const text = calendar(...events);
  const found = await parseIcs(text, Date.UTC(year, 0, 1), Date.UTC(year + 1, 0, 1));
  return found.map(({ start }) => new Date(start).toString().slice(4, 21));
}

describe('a series', () => {
  it('keeps the clock of its own country', async () => {
    const series = 'UID:a\nDTSTART;TZID=America/New_York:20260306T090000\nRRULE:FREQ=DAILY;COUNT=4';
    const events = await parseIcs(calendar(series), 0, Date.UTC(2027));
    // New York changed its clocks on March 8, Berlin not yet.
    expect(events.map(({ start }) => clockTime(start))).toEqual(['3 PM', '3 PM', '2 PM', '2 PM']);
  });

  it.each([
    [
      'starts in the middle of its first week and counts from there',
      'DTSTART:20260107T120000\nRRULE:FREQ=WEEKLY;BYDAY=MO,WE,FR;COUNT=4',
      ['Jan 07 2026 12:00', 'Jan 09 2026 12:00', 'Jan 12 2026 12:00', 'Jan 14 2026 12:00'],
    ],
    [
      'runs over a short month',
      'DTSTART:20260131T120000\nRRULE:FREQ=MONTHLY;UNTIL=20260401',
      ['Jan 31 2026 12:00', 'Mar 03 2026 12:00', 'Mar 31 2026 12:00'],
    ],
    [
      'still goes on after thousands of steps',
      'DTSTART:19900101T120000\nRRULE:FREQ=DAILY;UNTIL=20260102T235959',
      ['Jan 01 2026 12:00', 'Jan 02 2026 12:00'],
    ],
    [
      'leaves out what was deleted',
      'DTSTART:20260101T120000\nEXDATE:20260102T120000,20260103T120000\nRRULE:FREQ=DAILY;COUNT=4',
      ['Jan 01 2026 12:00', 'Jan 04 2026 12:00'],
    ],
    ['that is none stays one event', 'DTSTART:20260101T120000', ['Jan 01 2026 12:00']],
  ])('%s', async (_, event, starts) => {
    expect(await startsIn(2026, event)).toEqual(starts);
  });

  it('tells a moved occurrence once and a cancelled one never', async () => {
    const starts = await startsIn(
      2026,
      'UID:a\nDTSTART:20260101T120000\nRRULE:FREQ=DAILY;COUNT=3',
      'UID:a\nRECURRENCE-ID:20260102T110000Z\nDTSTART:20260102T150000',
      'UID:a\nRECURRENCE-ID:20260103T120000\nDTSTART:20260103T120000\nSTATUS:CANCELLED',
    );
    expect(starts).toEqual(['Jan 01 2026 12:00', 'Jan 02 2026 15:00']);
  });
});

it('reads everything an event tells', async () => {
  const event = [
    'UID:a',
    'SUMMARY:Budget\\, review',
    'DTSTART;TZID="Europe/Paris":20260305T150000',
    'DTEND;TZID=America/New_York:20260305T110000',
    'DESCRIPTION:Bring <b>numbers</b> and a pen.\\nDial-in: +1 555 010 9999\\n<a href="https://docs.e',
    ' xample/1?a&amp;b">The plan</a>\\nhttps://meet.google.com/abc-defg-hij.',
    'ORGANIZER;CN="Carla, PM":mailto:carla@x.example',
    'ATTENDEE;CN=Carla;PARTSTAT=ACCEPTED:MAILTO:Carla@x.example',
    'ATTENDEE;PARTSTAT=DECLINED;ROLE=OPT-PARTICIPANT:mailto:ana.b.lopez2@x.example',
    'ATTENDEE;CUTYPE=ROOM;CN=Blue:mailto:blue@x.example',
    'ATTACH;FILENAME=plan.pdf:https://x.example/plan',
    'BEGIN:VALARM',
    'DESCRIPTION:Reminder',
    'END:VALARM',
  ].join('\r\n');
  const start = Date.UTC(2026, 2, 5, 14);
  expect(await parseIcs(calendar(event), start, start)).toEqual([
    {
      id: `ics:a:${start}`,
      title: 'Budget, review',
      start,
      end: start + 2 * 3_600_000,
      allDay: false,
      source: 'ics',
      description: 'Bring numbers and a pen.\nThe plan',
      video: { provider: 'Google Meet', url: 'https://meet.google.com/abc-defg-hij' },
      links: [{ url: 'https://docs.example/1?a&b', label: 'The plan' }],
      organizer: 'Carla, PM',
      guests: 2,
      attendees: [
        { name: 'Carla', status: 'accepted', organizer: true },
        { name: 'Ana Lopez', status: 'declined', optional: true },
      ],
      rooms: ['Blue'],
      attachments: ['plan.pdf'],
      uid: 'a',
    },
  ]);
});

it.each([
  ['FREQ=WEEKLY;BYDAY=FR,MO,TU,WE,TH', 'every weekday'],
  ['RRULE:FREQ=WEEKLY;BYDAY=MO,TH', 'weekly on Monday and Thursday'],
  ['FREQ=MONTHLY;INTERVAL=3;BYDAY=1MO', 'every 3 months'],
  ['FREQ=DAILY', 'daily'],
  ['FREQ=HOURLY', undefined],
])('%s is said as %s', (rule, words) => {
  expect(recurrenceWords(rule)).toBe(words);
});

it('never names a person by an address', () => {
  expect(icsPersonName('ana@x.example', 'mailto:ana_maria-lopez@x.example')).toBe(
    'Ana Maria Lopez',
  );
  expect(icsPersonName('', 'MAILTO:7@x.example')).toBe('someone');
});
