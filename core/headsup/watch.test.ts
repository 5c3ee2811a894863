/*
 * Runs the watch against a local account server and notes what it delivers to a radio that is
 * always playing. The routes answer from `events`, `news`, `link` and `mailbox`, so a test changes
 * one of these and calls `checkNow` to play out a change. The first check through `listen` sets
 * what counts as known; later ones are compared with it. Database and clock are reset before each
 * test, and the watch is stopped after it.
 */
import { afterAll, afterEach, beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { type AccountServer, refusal, startAccountServer } from '@/bench/account';
import {
  type ConnectionSettings,
  db,
  defaultSegments,
  getKv,
  putKv,
  type Station,
  saveSettings,
} from '@/core/db';
import {
  type CalendarEvent,
  type EmailMessage,
  type GoogleWatch,
  serverClient,
} from '@/core/server';
import { calendarLinkKey } from './calendar';
import { type HeadsUp, listHeadsUps, markHeadsUpsAired } from './store';
import { HeadsUpWatch } from './watch';

const minute = 60_000;
/**
 * 13:30 local time on 5 March 2026, so the review 90 minutes later starts at 3 PM, as the expected
 * sentences say.
 */
const now = new Date(2026, 2, 5, 13, 30).getTime();

const review: CalendarEvent = {
  id: 'e',
  title: 'Budget review',
  start: now + 90 * minute,
  source: 'google',
  organizer: 'Carla',
  attendees: [
    { name: 'Ana', status: 'accepted' },
    { name: 'Ben', status: 'accepted' },
  ],
};

const station: Station = {
  id: 's',
  name: 'S',
  frequency: '88.1',
  color: '#fff',
  sources: [],
  hostIds: [],
  talkEvery: 2,
  talkLength: 'normal',
  segments: defaultSegments(),
  talkOverIntro: true,
  duckLevel: 0.18,
  newsFeeds: [],
  shuffle: true,
  createdAt: 0,
  updatedAt: 0,
};

let server: AccountServer;
let events: CalendarEvent[];
let news: GoogleWatch;
let link: string;
let mailbox: EmailMessage[];
beforeAll(async () => {
  server = await startAccountServer({
    routes: {
      'GET /api/google/calendar': () => ({ json: { events } }),
      'GET /api/google/watch': () => ({ json: news }),
      'POST /api/fetch-text': () => ({ json: { text: link } }),
      'GET /api/imap/summary': () => ({ json: { messages: mailbox } }),
    },
  });
  serverClient.configure({ baseUrl: server.url, session: { user: { id: 'u' } } });
  await serverClient.probe();
});
afterAll(() => server.stop());

let watch: HeadsUpWatch;
let heard: string[];
beforeEach(async () => {
  // Only Date stands still. The real setTimeout is needed by the tests that wait for a reminder.
  vi.useFakeTimers({ now, toFake: ['Date'] });
  await db.kv.clear();
  events = [review];
  news = {};
  heard = [];
});
afterEach(() => {
  watch.stop();
  vi.useRealTimers();
});

/** A fresh page whose radio says each heads-up as soon as it comes. */
async function listen(connections: ConnectionSettings): Promise<void> {
  // The connections are saved before the watch starts, so that its first check already finds them.
  await saveSettings({ connections });
  watch = new HeadsUpWatch();
  const deliver = ({ id, fact }: HeadsUp) => {
    heard.push(fact);
    // Marks the heads-up as aired, as a real break-in would, without making the watch wait for the
    // write.
    void markHeadsUpsAired([id], 'breakin');
  };
  watch.start(station, { playing: () => true, deliver });
  await watch.checkNow();
}

const google = { calendar: { google: true, icsUrls: [] }, email: { gmail: true } };
const gone = { id: 'e', cancelled: true, title: review.title, start: review.start } as const;

it('tells once that a meeting was cancelled, also after a reload', async () => {
  await listen(google);
  expect(heard).toEqual([]);
  news = { calendar: { changed: [gone], checkedAt: now } };
  await watch.checkNow();
  const fact =
    '"Budget review" at 3 PM was cancelled. It was with Ana and Ben. Carla organized it.';
  expect(heard).toEqual([fact]);
  await watch.checkNow();
  // The new watch has no memory of its own and gets the same cancellation again, so the stored
  // list must keep it from being told twice.
  watch.stop();
  await listen(google);
  expect(heard).toEqual([fact]);
  // The calendar route still lists the review, so the empty value shows that the cancellation was
  // worked into the stored calendar.
  expect((await getKv('calendar:google'))?.value).toEqual([]);
});

it('knows the meetings of later days, also when the calendar was connected on the way', async () => {
  events = [];
  await listen({ email: { gmail: true } });
  await saveSettings({ connections: google });
  events = [review];
  // The review shows up as changed just after the calendar was connected. It was there before the
  // watch could know it, so it must not be told as news.
  news = { calendar: { changed: [review], checkedAt: now } };
  await watch.checkNow();
  expect(heard).toEqual([]);

  const later = now + 48 * 60 * minute;
  vi.setSystemTime(later);
  const next = { ...review, id: 'f', start: later + 90 * minute };
  // Two days on, a meeting nobody has seen yet enters the calendar. The check has to learn it
  // silently, or the move that follows could not be told with its old time.
  events = [next];
  news = { calendar: { changed: [], checkedAt: later } };
  await watch.checkNow();
  const moved = { ...next, start: next.start + 60 * minute };
  news = { calendar: { changed: [moved], checkedAt: later } };
  await watch.checkNow();
  expect(heard).toEqual(['"Budget review" moved from 3 PM to 4 PM.']);
});

it('does not remind of a calendar that was disconnected', async () => {
  events = [{ ...review, start: now + 20 * minute }];
  await listen(google);
  await saveSettings({ connections: { calendar: { google: false } } });
  // Ten minutes before the start a reminder would be due, as the reminder test further down shows.
  vi.setSystemTime(now + 10 * minute);
  await watch.checkNow();
  // A reminder may come after `checkNow` has resolved, so some real time passes before the silence
  // counts.
  await new Promise((resolve) => setTimeout(resolve, 20));
  expect(heard).toEqual([]);
});

it('drops what a calendar link gave once the link is gone', async () => {
  const [kept, removed] = ['https://x.example/kept', 'https://x.example/removed'].map(
    calendarLinkKey,
  ) as [string, string];
  for (const key of [kept, removed]) await putKv(key, 'A secret');
  // The first check does the tidying: the link still in the settings keeps its stored text, the
  // other loses it.
  await listen({ calendar: { icsUrls: ['https://x.example/kept'] } });
  expect(await getKv(kept)).toBeDefined();
  expect(await getKv(removed)).toBeUndefined();
});

it('judges mail only from the second look on', async () => {
  const mail = (id: string) => ({
    id,
    from: 'Ana <ana@x.example>',
    subject: 'Urgent: call me',
    at: now,
  });
  // Mail found at the first look was there before the radio and only sets the starting point.
  news = { gmail: { messages: [mail('1')], historyId: 'h1' } };
  await listen(google);
  news = { gmail: { messages: [mail('2')], historyId: 'h2' } };
  await watch.checkNow();
  expect((await listHeadsUps()).map(({ id }) => id)).toEqual(['urgent:2']);
  const asked = server.callsTo('GET /api/google/watch').slice(-2);
  // The first request carries no history id and the second the one from the first answer. The
  // server notes calls across all tests, hence the last two.
  expect(asked.map(({ query }) => query.get('historyId'))).toEqual([null, 'h1']);
});

it('takes no old mail for new when newer mail was deleted', async () => {
  const mail = (id: string, at: number): EmailMessage => {
    return { id, from: 'Ana <ana@x.example>', subject: 'Urgent: call me today', at };
  };
  const [old, kept, deleted] = [mail('1', 1), mail('2', 2), mail('3', 3)];
  mailbox = [deleted, kept];
  await listen({ email: { imap: true } });
  // With mail 3 deleted, the older mail 1 moves into the list for the first time. It is unknown
  // but older than what was seen, so only mail 4 counts as new.
  mailbox = [mail('4', 4), kept, old];
  // Mailboxes are read at every second check.
  for (let check = 0; check < 2; check++) await watch.checkNow();
  expect((await listHeadsUps()).map(({ id }) => id)).toEqual(['urgent:4']);
});

it('still reads calendar links while the account server refuses Google', async () => {
  // The UID stays the same whatever the time, so a later start reads as a move, not as another
  // meeting. "1500" gives 20260305T150000, in local time.
  const meeting = (time: string) =>
    `BEGIN:VCALENDAR\nBEGIN:VEVENT\nUID:a\nSUMMARY:Call\nDTSTART:20260305T${time}00\nEND:VEVENT\nEND:VCALENDAR`;
  const lift = server.order('GET /api/google/watch', {
    reply: refusal(403, 'scope_missing', 'No right to read'),
  });
  const connections = { calendar: { google: true, icsUrls: ['https://x.example/c.ics'] } };
  link = meeting('1500');
  // The refusal still reaches the caller, but the link must have been read by then, or the 3 PM
  // start would be unknown later.
  await expect(listen(connections)).rejects.toThrow('No right to read');
  // The first 15 characters are just "BEGIN:VCALENDAR", a calendar cut off on its way. It must not
  // be taken for an empty one, which would make the call look cancelled.
  link = meeting('1600').slice(0, 15);
  for (let check = 0; check < 2; check++) await watch.checkNow().catch(() => {});
  link = meeting('1600');
  // Links are read at every second check.
  for (let check = 0; check < 2; check++) await watch.checkNow().catch(() => {});
  lift();
  expect(heard).toEqual(['"Call" moved from 3 PM to 4 PM.']);
});

it('reminds of a meeting with people, once', async () => {
  events = [{ ...review, start: now + 10 * minute }];
  await listen(google);
  // The reminder need not be there when `checkNow` resolves, so the test waits for it. Ten minutes
  // after 13:30 is the 1:40 PM of the sentence.
  await vi.waitFor(() =>
    expect(heard).toEqual(['"Budget review" with Ana and Ben starts at 1:40 PM.']),
  );
  await watch.checkNow();
  expect(heard).toHaveLength(1);
});

it('says nothing once it is stopped, whatever comes back later', async () => {
  await listen(google);
  news = { calendar: { changed: [gone], checkedAt: now } };
  // Not awaited, so that `stop` comes while the check is still under way. What the server then
  // answers may be neither said nor stored.
  const check = watch.checkNow();
  watch.stop();
  await check;
  expect(heard).toEqual([]);
  expect(await listHeadsUps()).toEqual([]);
});
