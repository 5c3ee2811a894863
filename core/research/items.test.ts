/*
 * Checks the way from a context packet to what the hosts are told: which items are picked and in
 * what order, when an item counts as changed, which guests and mails belong to an event, and what
 * survives of a brain's answer. The event and mail builders give complete defaults that fit each
 * other, and a test overrides just the fields it is about.
 */
import { expect, test } from 'vitest';
import type { CalendarEvent, EmailMessage } from '@/core/headsup';
import { eventDetailLines, guestList, relatedEmails } from './details';
import { dossiersForPacket } from './dossiers';
import { parseDossier } from './dossierText';
import { researchItems } from './items';

const hour = 60 * 60_000;
/**
 * Months count from 0, so this is March 6, 2026, 10:00 local time, a Friday.
 */
const now = new Date(2026, 2, 6, 10).getTime();

const event = (more: Partial<CalendarEvent> = {}): CalendarEvent => ({
  id: 'ics:abc:1',
  title: 'Budget review',
  start: now + 2 * hour,
  end: now + 3 * hour,
  allDay: false,
  source: 'google',
  ...more,
});
/**
 * The subject contains the default event's title, "budget review", so this mail is related to that
 * event unless a test changes either one.
 */
const mail = (more: Partial<EmailMessage> = {}): EmailMessage => ({
  id: 'm1',
  from: 'Ana Diaz <ana@a.example>',
  subject: 'Numbers for the budget review',
  snippet: 'Please read',
  body: 'Please read the numbers. They are short.',
  at: now,
  important: true,
  ...more,
});

const guest = (name: string, more = {}) => ({ name, status: 'accepted' as const, ...more });
/**
 * The entry marked self is the listener, whom guestList leaves out; three guests remain.
 */
const attendees = [
  guest('Me', { self: true }),
  guest('Ana', { organizer: true }),
  guest('Ben', { status: 'needsAction' }),
  guest('Cleo'),
];

test('what is close, unanswered and unknown comes first', () => {
  const invited = event({ invitation: true, description: 'Agenda' });
  const holiday = event({
    id: 'en.usa#holiday@group.v.calendar.google.com:1',
    title: 'Spring day',
    start: now + 20 * hour,
    allDay: true,
  });
  // It ended two hours before now, so it must not show up among the items.
  const over = event({ id: 'old', start: now - 3 * hour, end: now - 2 * hour });
  const items = researchItems(
    {
      calendar: [holiday, over, invited],
      email: [mail(), mail({ id: 'm2', important: false }), mail({ id: 'm3', invite: {} })],
      news: [
        { id: 'news:1', title: 'Linked', source: 'Daily', url: 'https://d.example/1' },
        { id: 'news:2', title: 'Unlinked', source: 'Daily' },
      ],
    },
    now,
  );
  // The mail m2 is neither important nor an invitation and news:2 has no link, so both are
  // missing. An invite lowers a mail from 50 to 40, even an empty one as in m3.
  expect(items.map(({ key, priority }) => [key, priority])).toEqual([
    ['calendar:ics:abc:1', 115],
    ['email:m1', 50],
    ['email:m3', 40],
    ['news:1', 30],
    [`calendar:${holiday.id}`, 0],
  ]);
  // The mail m2 is no item of its own but still counts as related. All three mails match by title,
  // and the limit of two drops m3.
  expect(JSON.parse(items[0]?.known ?? '')).toMatchObject({
    start: 'Friday, March 6, 12:00 PM',
    relatedEmails: [{ id: 'm1' }, { id: 'm2' }],
  });
});

test('a changed event is another version', () => {
  const version = (more: Partial<CalendarEvent>) =>
    researchItems({ calendar: [event(more)] }, now)[0]?.version;
  // Everything else is equal here, so the time of the update alone must change the version.
  expect(version({ updated: 5 })).not.toBe(version({ updated: 6 }));
  expect(version({ description: 'Room 1' })).not.toBe(version({ description: 'Room 12' }));
  expect(version({ location: 'A' })).toBe(version({ location: 'B' }));
});

// With a limit of two names, the first row counts 6 invited - 1 listener - 2 shown = 3 more. The
// second row has no invited number, so the list itself is counted: 2 guests + 1 - 1 - 2 = 0, and
// nothing is added.
test.each([
  [{ attendees, guests: 6 }, 'Ana (organizer, said yes), Ben (has not answered), and 3 more'],
  [{ attendees: attendees.slice(0, 3) }, 'Ana (organizer, said yes), Ben (has not answered)'],
  [{ organizer: 'Ana' }, 'Ana (organizer)'],
  [{}, undefined],
])('names the guests: %#', (more, words) => {
  expect(guestList(event(more), 2)).toBe(words);
});

// The empty subjects rule out a match by title, so the first two rows rest on the ids alone:
// x1_20260306T100000Z loses its date and equals x1. "Sync" has fewer than the 6 letters a title
// needs, and an empty eventId matches nothing.
test.each<[Partial<CalendarEvent>, Partial<EmailMessage>, boolean]>([
  [{ id: 'cal:x1_20260306T100000Z' }, { subject: '', invite: { eventId: 'x1' } }, true],
  [{ uid: 'u1' }, { subject: '', invite: { uid: 'u1' } }, true],
  [{ title: 'Updated invitation: Budget review' }, {}, true],
  [{ title: 'Sync' }, { subject: 'Sync' }, false],
  [{}, { subject: 'Lunch', invite: { eventId: '' } }, false],
])('finds the mails of an event: %j', (about, sent, isRelated) => {
  expect(relatedEmails(event(about), [mail(sent)])).toHaveLength(isRelated ? 1 : 0);
});

test('tells a break what an event is about, and who answers it', () => {
  // Four invited are the listener and the three guests named, so the WHO line gets no "and more".
  const details = { invitation: true, organizer: 'Ana', attendees, guests: 4 };
  expect(
    eventDetailLines(event({ ...details, description: 'We close the books.' }), [mail()]),
  ).toMatchInlineSnapshot(`
    [
      "WHAT IT IS ABOUT: We close the books.",
      "WHO: Ana (organizer, said yes), Ben (has not answered), Cleo (said yes) (4 invited).",
      "ALSO: Ana invited the listener and they have not answered yet.",
      "RELATED EMAIL from Ana Diaz: Please read the numbers. They are short.",
    ]
  `);
});

test('an event or a mail that says nothing gives the hosts nothing to say', async () => {
  const silent = mail({ body: '', snippet: '' });
  const packet = {
    calendar: [event({ calendar: 'Work' }), event({ id: 'b', description: 'Bring a pen.' })],
    email: [silent],
  };
  // No dossier was saved for these items, so each falls back to its scripted one.
  const known = await dossiersForPacket(packet, now);
  expect(known.map(({ about }) => about).sort()).toEqual(['', '', 'Bring a pen.']);
});

test('believes only what a brain found', () => {
  const [item] = researchItems({ calendar: [event({ link: 'https://cal.example/1' })] }, now);
  if (!item) throw new Error('No item');
  const written = {
    about: ' The  budget. ',
    who: ['The listener', { name: 'Ana', role: 'lead' }, 'Iñaki'],
    prepare: 'Read the agenda',
    links: [{ url: 'https://made.up' }, { url: 'https://a.example/x', label: 'Agenda' }],
  };
  expect(parseDossier(written, item, 'See https://a.example/x.')).toMatchObject({
    about: 'The budget.',
    who: ['Ana, lead', 'Iñaki'],
    prepare: ['Read the agenda'],
    links: [{ url: 'https://a.example/x', label: 'Agenda' }],
    by: 'ai',
  });
  // With an empty source text no link of the brain counts as found, so the scripted links stay.
  expect(parseDossier(written, item, '')?.links).toEqual(item.scripted.links);
  expect(parseDossier({ who: ['Ana'] }, item, '')).toBeUndefined();
});
