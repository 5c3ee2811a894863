/*
 * Feeds small calendars to the parser and compares the events that come out, from series with
 * exceptions to time zones, people and links. The calendar helper wraps bare property lines into
 * events with real line ends, and startsIn lists the starts that fall into one year. The process
 * runs in Berlin's zone throughout, because many expected times are local ones. The wording of
 * series and the naming of people are also tested directly.
 */
import { afterAll, beforeAll, describe, expect, it } from 'vitest';
import { clockTime } from '@/core/text';
import { icsPersonName } from './details';
import { listenerBy } from './listener';
import { parseIcs } from './parseIcs';
import { recurrenceWords } from './recurrence';

const home = process.env.TZ;
beforeAll(() => {
  // Times without a zone are read by the device's clock, so the expected texts hold only with this
  // setting: UTC+1 in winter, UTC+2 from March 29, 2026.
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
  // The range is a year in UTC, while the texts show Berlin time; starts around noon stay clear of
  // that difference at the edges.
  const found = await parseIcs(text, Date.UTC(year, 0, 1), Date.UTC(year + 1, 0, 1));
  // Cuts "Thu Jan 01 2026 12:00:00 ..." down to "Jan 01 2026 12:00".
  return found.map(({ start }) => new Date(start).toString().slice(4, 21));
}

describe('a series', () => {
  it('keeps the clock of its own country', async () => {
    // 9 AM in New York is 14:00 UTC on March 6 and 7, which is 3 PM in Berlin. From March 8 it is
    // 13:00 UTC, so 2 PM.
    const series = 'UID:a\nDTSTART;TZID=America/New_York:20260306T090000\nRRULE:FREQ=DAILY;COUNT=4';
    const events = await parseIcs(calendar(series), 0, Date.UTC(2027));
    // New York changed its clocks on March 8, Berlin not yet.
    expect(events.map(({ start }) => clockTime(start))).toEqual(['3 PM', '3 PM', '2 PM', '2 PM']);
  });

  // Each row has a name, the lines of one event and its starts in 2026. A series may begin years
  // earlier; its older occurrences are passed over but not listed. In the first row January 7 is a
  // Wednesday, so the Monday before it neither shows up nor uses up the COUNT: the four are the
  // 7th, 9th, 12th and 14th.
  it.each([
    [
      'starts in the middle of its first week and counts from there',
      'DTSTART:20260107T120000\nRRULE:FREQ=WEEKLY;BYDAY=MO,WE,FR;COUNT=4',
      ['Jan 07 2026 12:00', 'Jan 09 2026 12:00', 'Jan 12 2026 12:00', 'Jan 14 2026 12:00'],
    ],
    [
      'never runs over into another month',
      'DTSTART:20260131T120000\nRRULE:FREQ=MONTHLY;UNTIL=20260401',
      ['Jan 31 2026 12:00', 'Mar 31 2026 12:00'],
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
    [
      'leaves out a day that is named without a time',
      'DTSTART:20260101T120000\nEXDATE;VALUE=DATE:20260102\nRRULE:FREQ=DAILY;COUNT=3',
      ['Jan 01 2026 12:00', 'Jan 03 2026 12:00'],
    ],
    [
      'keeps the last day of its UNTIL',
      'DTSTART:20260101T120000\nRRULE:FREQ=DAILY;UNTIL=20260102',
      ['Jan 01 2026 12:00', 'Jan 02 2026 12:00'],
    ],
    [
      'falls on the second Tuesday',
      'DTSTART:20260113T120000\nRRULE:FREQ=MONTHLY;BYDAY=2TU;COUNT=3',
      ['Jan 13 2026 12:00', 'Feb 10 2026 12:00', 'Mar 10 2026 12:00'],
    ],
    [
      'falls on the last Friday, also years after it began',
      'DTSTART:20180126T120000\nRRULE:FREQ=MONTHLY;BYDAY=-1FR;UNTIL=20260301',
      ['Jan 30 2026 12:00', 'Feb 27 2026 12:00'],
    ],
    [
      'falls on the last working day',
      'DTSTART:20260130T120000\nRRULE:FREQ=MONTHLY;BYDAY=MO,TU,WE,TH,FR;BYSETPOS=-1;COUNT=2',
      ['Jan 30 2026 12:00', 'Feb 27 2026 12:00'],
    ],
    [
      'falls on Thanksgiving',
      'DTSTART:20201126T120000\nRRULE:FREQ=YEARLY;BYMONTH=11;BYDAY=4TH',
      ['Nov 26 2026 12:00'],
    ],
    [
      'skips a month without its day',
      'DTSTART:20260131T120000\nRRULE:FREQ=MONTHLY;BYMONTHDAY=31;COUNT=2',
      ['Jan 31 2026 12:00', 'Mar 31 2026 12:00'],
    ],
    [
      'that is not understood tells nothing false',
      'DTSTART:20260101T120000\nRRULE:FREQ=YEARLY;BYWEEKNO=20',
      [],
    ],
    [
      'has dates of its own beside its rule, and each of them once',
      'DTSTART:20260101T120000\nRRULE:FREQ=WEEKLY;COUNT=2\nRDATE:20260108T120000,20260110T180000\nRDATE;VALUE=DATE:20260112\nRDATE;VALUE=PERIOD:20260113T120000/PT2H\nEXDATE:20260110T180000',
      ['Jan 01 2026 12:00', 'Jan 08 2026 12:00', 'Jan 12 2026 12:00', 'Jan 13 2026 12:00'],
    ],
    [
      'of which the listener has only a part is that part',
      'RECURRENCE-ID;RANGE=THISANDFUTURE:20260105T120000\nDTSTART:20260105T130000',
      ['Jan 05 2026 13:00'],
    ],
    ['that is none stays one event', 'DTSTART:20260101T120000', ['Jan 01 2026 12:00']],
  ])('%s', async (_, event, starts) => {
    // Some rows expect more than they show. An UNTIL without a time includes its whole day, so
    // noon on January 2 still counts. A rule with BYWEEKNO gives no event at all, not even its
    // first date. In the row with RDATE, January 8 comes from both rule and list but is told once,
    // the 10th is deleted again, and the 12th, named without a time, takes noon from the series.
    expect(await startsIn(2026, event)).toEqual(starts);
  });

  it('tells a moved occurrence once and a cancelled one never', async () => {
    // The rule gives noon on January 1, 2 and 3. The second event names its occurrence as 11:00
    // UTC, which is noon in Berlin, so the two must be matched as instants and not as text. It
    // moves to 15:00, and the third is cancelled.
    const starts = await startsIn(
      2026,
      'UID:a\nDTSTART:20260101T120000\nRRULE:FREQ=DAILY;COUNT=3',
      'UID:a\nRECURRENCE-ID:20260102T110000Z\nDTSTART:20260102T150000',
      'UID:a\nRECURRENCE-ID:20260103T120000\nDTSTART:20260103T120000\nSTATUS:CANCELLED',
    );
    expect(starts).toEqual(['Jan 01 2026 12:00', 'Jan 02 2026 15:00']);
  });

  it('goes on as "this and following events" were changed, until they change again', async () => {
    // The rule gives seven Sundays from March 1. From the 15th on they move one day and six hours
    // later, to Monday at 18:00, and that clock time must hold on March 30 too, after the change
    // of clocks. March 22 has a change of its own, which wins over the wider one. 10:00 UTC on
    // April 5 is noon in Berlin by then, and the series ends there.
    const text = calendar(
      'UID:a\nSUMMARY:Yoga\nDTSTART;TZID=Europe/Berlin:20260301T120000\nRRULE:FREQ=WEEKLY;COUNT=7',
      'UID:a\nSUMMARY:Yoga\nRECURRENCE-ID;TZID=Europe/Berlin:20260322T120000\nDTSTART:20260323T080000',
      // Told in another zone, and over the night in which Berlin changes its clocks.
      'UID:a\nSUMMARY:Pilates\nRECURRENCE-ID;RANGE=THISANDFUTURE:20260315T110000Z\nDTSTART;TZID=Europe/Berlin:20260316T180000\nDURATION:PT2H',
      'UID:a\nRECURRENCE-ID;RANGE=THISANDFUTURE:20260405T100000Z\nSTATUS:CANCELLED',
    );
    // The range begins on March 8, so the Yoga of March 1 is missing from the result.
    const events = await parseIcs(text, Date.UTC(2026, 2, 8), Date.UTC(2027));
    // Each event becomes title, start, hours and recurrence. Yoga gives no end and is expected to
    // last an hour; the single changed date has no recurrence, which leaves the last place empty.
    expect(
      events.map(({ title, start, end = 0, recurrence }) =>
        [
          title,
          new Date(start).toString().slice(4, 21),
          (end - start) / 3_600_000,
          recurrence,
        ].join(),
      ),
    ).toEqual([
      'Yoga,Mar 08 2026 12:00,1,weekly',
      'Pilates,Mar 16 2026 18:00,2,weekly',
      'Yoga,Mar 23 2026 08:00,1,',
      'Pilates,Mar 30 2026 18:00,2,weekly',
    ]);
  });
});

/**
 * A zone that the calendar describes itself, with a name that no system knows. Its rules begin in
 * 1601 and must still give the right offset in 2026: five hours behind UTC until the second Sunday
 * of March, the 8th, then four until the first Sunday of November.
 */
const ownZone = [
  'BEGIN:VTIMEZONE',
  'TZID:Head office',
  'BEGIN:STANDARD',
  'DTSTART:16010101T020000',
  'TZOFFSETFROM:-0400',
  'TZOFFSETTO:-0500',
  'RRULE:FREQ=YEARLY;BYDAY=1SU;BYMONTH=11',
  'END:STANDARD',
  'BEGIN:DAYLIGHT',
  'DTSTART:16010101T020000',
  'TZOFFSETFROM:-0500',
  'TZOFFSETTO:-0400',
  'RRULE:FREQ=YEARLY;BYDAY=2SU;BYMONTH=3',
  'END:DAYLIGHT',
  'END:VTIMEZONE',
].join('\n');

// At five hours behind UTC, 9 AM is 14:00 UTC and 3 PM in Berlin; on March 10, at four hours, it
// is 2 PM. The unknown zone falls back to the device's clock, so 9 AM stays 9 AM.
it.each([
  ['Eastern Standard Time', '20260306', '3 PM'],
  ['Eastern Standard Time', '20260310', '2 PM'],
  ['/mozilla.org/2005/America/New_York', '20260310', '2 PM'],
  ['Head office', '20260306', '3 PM'],
  ['Head office', '20260310', '2 PM'],
  ['Nowhere Standard Time', '20260310', '9 AM'],
])('9 AM in the zone "%s" on %s is %s in Berlin', async (zone, day, clock) => {
  // The zone's description stands in front for every row, so the unknown name also shows that it
  // isn't applied to a zone it doesn't name.
  const text = `${ownZone}\n${calendar(`DTSTART;TZID=${zone}:${day}T090000`)}`;
  expect((await parseIcs(text, 0, Date.UTC(2027))).map(({ start }) => clockTime(start))).toEqual([
    clock,
  ]);
});

it('an event lasts as long as it says, and a day is a day when the clocks change', async () => {
  // March 29 has only 23 hours in Berlin. An end found by adding 24 hours would be 1 AM on the
  // 30th instead of midnight.
  const events = await parseIcs(
    calendar(
      'DTSTART:20260105T090000\nDURATION:PT1H30M',
      'DTSTART;VALUE=DATE:20260329\nDTEND;VALUE=DATE:20260330',
    ),
    0,
    Date.UTC(2027),
  );
  expect(events.map(({ end }) => new Date(end ?? 0).toString().slice(4, 21))).toEqual([
    'Jan 05 2026 10:30',
    'Mar 30 2026 00:00',
  ]);
});

it('an alarm names neither the event nor its guests, and the listener is no guest', async () => {
  // The alarm stands before the event's own SUMMARY, so its title would come first if nested
  // blocks weren't skipped.
  const event = [
    'DTSTART:20260305T150000',
    'BEGIN:VALARM',
    'SUMMARY:Alarm notification',
    'ATTENDEE:mailto:robin@home.example',
    'END:VALARM',
    'SUMMARY:Dentist',
    'ORGANIZER;CN="Hale, Robin":mailto:r@work.example',
    'ATTENDEE;CN=Robin Hale:mailto:r@work.example',
    'ATTENDEE;CN=R:mailto:Robin@home.example',
    'ATTENDEE;CN=Ben:mailto:ben@x.example',
  ].join('\n');
  // The empty name must be ignored, or a guest without a name could pass for the listener. "Hale,
  // Robin" matches by name in any order, and "R" only by the address, whatever its capitals.
  const isListener = listenerBy(['Robin Hale', ''], 'robin@home.example');
  const [found] = await parseIcs(calendar(event), 0, Date.UTC(2027), isListener);
  expect(found).toMatchObject({ title: 'Dentist', organizerSelf: true });
  expect(found?.attendees?.map(({ name, self }) => [name, self])).toEqual([
    ['Robin Hale', true],
    ['R', true],
    ['Ben', undefined],
  ]);
});

it('reads everything an event tells', async () => {
  // The description is folded in the middle of a link, so the lines must be joined before the link
  // is read. Start and end name different zones: 15:00 in Paris is 14:00 UTC and 11:00 in New York
  // is 16:00 UTC, which makes two hours.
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
  // The range begins and ends at the event's start, and the event still counts. The meeting link
  // goes to video and the dial-in line disappears. The room isn't among the two guests, and Carla
  // is the organizer because her address matches in spite of its capitals.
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

// The order of the days doesn't matter and the "RRULE:" in front may be missing. With an interval
// of three months the day is left unsaid, and an hourly rule gets no words.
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
  // The common name is itself an address, so the words come from the address property instead,
  // split at the underscore and the hyphen.
  expect(icsPersonName('ana@x.example', 'mailto:ana_maria-lopez@x.example')).toBe(
    'Ana Maria Lopez',
  );
  // Without its digit nothing is left of this address to make a name of.
  expect(icsPersonName('', 'MAILTO:7@x.example')).toBe('someone');
});
