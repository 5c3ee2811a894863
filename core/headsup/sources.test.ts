/*
 * Checks how calendars, mailboxes, news feeds, the inbox, the weather and feed texts are read,
 * cached and merged. One local account server answers for the whole run, and its routes read
 * `texts` and `inbox`, which the tests fill before they ask. The key-value table is emptied before
 * each test, so no cached value carries over, while `texts` keeps its entries. The weather and
 * encoding tests replace the global fetch, which is put back afterwards. The encoding test also
 * ends the session, so tests that need the account server have to come before it.
 */
import { afterAll, afterEach, beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { type AccountServer, startAccountServer } from '@/bench/account';
import { db, putKv } from '@/core/db';
import { type InboxItem, serverClient } from '@/core/server';
import { cachedFetch, sourceStatus, withinBudget } from './cachedFetch';
import { fetchCalendar } from './calendar';
import { markInboxUsed, pollInbox } from './inbox';
import { fetchEmail } from './mail';
import { fetchNews, newsKey } from './news';
import { fetchFeedText } from './readSource';
import { currentWeather, weatherCacheKey, weatherReport } from './weather';

const minute = 60_000;
const hour = 60 * minute;
/**
 * Months count from zero here, so this is 5 March 2026 at 15:00 local time.
 */
const now = new Date(2026, 2, 5, 15).getTime();

const texts = new Map<string, string>();
let inbox: InboxItem[] = [];
let server: AccountServer;
beforeAll(async () => {
  server = await startAccountServer({
    routes: {
      'GET /api/google/calendar': () => ({
        json: {
          events: [
            { id: 'g1', title: 'Lunch', start: now - 50 * minute, end: now + 10 * minute },
            { id: 'g2', title: 'Over', start: now - 2 * hour, end: now - minute },
            { id: 'g3', title: 'No end', start: now - 59 * minute },
          ],
        },
      }),
      'POST /api/fetch-text': ({ json }) => ({
        json: { text: texts.get((json as { url: string }).url) ?? '' },
      }),
      'GET /api/inbox': () => {
        // Answering empties the list, so an item is handed out once and a second request gets
        // nothing.
        const items = inbox;
        inbox = [];
        return { json: { items } };
      },
      'POST /api/inbox/consume': () => ({ status: 204 }),
    },
  });
  serverClient.configure({ baseUrl: server.url, session: { user: { id: 'u' } } });
  await serverClient.probe();
});
afterAll(() => server.stop());
beforeEach(() => db.kv.clear());
afterEach(() => vi.unstubAllGlobals());

it('merges all calendars into what is still to come', async () => {
  // Writes a time the way iCalendar does in UTC: 2026-03-05T15:00:00 becomes 20260305T150000Z.
  const stamp = (time: number) =>
    `${new Date(time).toISOString().slice(0, 19).replace(/[-:]/g, '')}Z`;
  // LUNCH has the start of the Google event g1 and differs only in letter case, so the merge has
  // to treat both as one.
  texts.set(
    'https://x.example/c.ics',
    `BEGIN:VCALENDAR\nBEGIN:VEVENT\nSUMMARY:LUNCH\nDTSTART:${stamp(now - 50 * minute)}\nEND:VEVENT
BEGIN:VEVENT\nSUMMARY:Gym\nDTSTART:${stamp(now + hour)}\nEND:VEVENT\nEND:VCALENDAR`,
  );
  // The link is given as webcal but stored in `texts` as https, so Gym turns up only if the scheme
  // is swapped before the request. g2 ended a minute ago and drops out; g3 has no end, began 59
  // minutes ago and still counts. The rest is ordered by start: -59, -50 and +60 minutes.
  const events = await fetchCalendar({ google: true, icsUrls: ['webcal://x.example/c.ics'] }, now);
  expect(events.map(({ id, title }) => [id.slice(0, 3), title])).toEqual([
    ['g3', 'No end'],
    ['g1', 'Lunch'],
    ['ics', 'Gym'],
  ]);
  // What changes between now and the break must not count as known.
  await fetchCalendar({ google: true }, Date.now() + hour);
  // The call above passed a time one hour ahead, yet the stored fetch time may not lie after the
  // real clock.
  const { fetchedAt } = await sourceStatus('calendar:google');
  expect(fetchedAt).toBeLessThanOrEqual(Date.now());
});

it('keeps the last good value of a source that fails, and says why', async () => {
  const fail = () => Promise.reject(new Error('x.example answered 500'));
  await cachedFetch('k', minute, async () => 'old', now);
  // One millisecond later the value is still within its minute, so the failing source does not
  // matter and nothing is marked stale.
  expect(await cachedFetch('k', minute, fail, now + 1)).toMatchObject({
    value: 'old',
    stale: false,
  });
  // With a maximum age of 0 the value is too old and the source is asked. Its failure does not
  // reject: the old value comes back marked stale, with the error's message.
  expect(await cachedFetch('k', 0, fail, now + 1)).toEqual({
    value: 'old',
    fetchedAt: now,
    stale: true,
    error: 'x.example answered 500',
  });
  // A failed try moves `triedAt` on but leaves `fetchedAt` at the last success.
  expect(await sourceStatus('k')).toMatchObject({ fetchedAt: now, triedAt: now + 1 });
});

it('asks a slow source once, however many breaks wait for it', async () => {
  let asked = 0;
  let answer = (_: string) => {};
  const slow = () =>
    cachedFetch('slow', minute, () => {
      // Counts real requests. The promise stays open until the test calls `answer`, which is
      // replaced here as soon as the source is asked.
      asked++;
      return new Promise<string>((resolve) => {
        answer = resolve;
      });
    });
  // The budget of 20 ms ends the wait, not the request: the next call joins the one still open,
  // and the third is served from the cache.
  expect(await withinBudget(slow(), 20)).toBeUndefined();
  const next = slow();
  setTimeout(() => answer('here'), 20);
  expect(await next).toMatchObject({ value: 'here' });
  expect(await slow()).toMatchObject({ value: 'here' });
  expect(asked).toBe(1);
});

it('reads all mailboxes, important mail first, and knows who wrote it', async () => {
  const mail = (id: string, from: string, rest = {}) => ({ id, from, subject: id, at: 1, ...rest });
  server.add({
    'GET /api/google/gmail': () => ({
      json: {
        messages: [mail('old', 'Ana <ana@x.example>'), mail('new', 'b@x.example', { at: 2 })],
      },
    }),
    'GET /api/imap/summary': () => ({
      json: { messages: [mail('first', '"a@b.c" <d@x.example>', { important: true, at: 0 })] },
    }),
  });
  const mails = await fetchEmail({ gmail: true, imap: true });
  // Importance beats age: `first` leads with time 0, then 2 comes before 1. Its address is taken
  // from the angle brackets, not from the quoted name that looks like an address.
  expect(mails.map(({ id, address }) => [id, address])).toEqual([
    ['first', 'd@x.example'],
    ['new', 'b@x.example'],
    ['old', 'ana@x.example'],
  ]);
});

it('lets each feed lead with its first story', async () => {
  const feeds = ['a', 'b', 'c'].map((name, feed) => {
    const items = Array.from(
      { length: 7 },
      (_, n) =>
        `<item><title>${name}${n}</title><pubDate>${new Date(now + feed * hour + n * minute).toUTCString()}</pubDate></item>`,
    );
    texts.set(`https://${name}.example`, items.join(''));
    return `https://${name}.example`;
  });
  const headlines = await fetchNews(feeds);
  // The feeds lie an hour apart, so the first stories lead in the order c0, b0, a0. The other
  // seven of the ten places go to the newest stories left. c6 would be the newest of all but is
  // missing, because a feed counts with its first six items.
  expect(headlines.map(({ title }) => title).join(' ')).toBe('c0 b0 a0 c5 c4 c3 c2 c1 b5 b4');
});

it('says that a page is no feed', async () => {
  texts.set('https://page.example', '<html><title>Hello</title></html>');
  // A page without items gives an empty list instead of an error; the reason is kept in the status
  // of its source.
  expect(await fetchNews(['https://page.example'])).toEqual([]);
  expect(await sourceStatus(newsKey('https://page.example'))).toMatchObject({
    error: 'That link does not give a news feed',
  });
});

it('loses nothing the server hands out once, also when two ask at the same time', async () => {
  const item = (id: string, rest: Partial<InboxItem> = {}): InboxItem => ({
    id,
    kind: 'song_request',
    text: id,
    createdAt: now,
    ...rest,
  });
  // Of these only `a` may survive: `past` ran out a millisecond ago and `old` is exactly seven
  // days old.
  inbox = [
    item('a'),
    item('past', { until: now - 1 }),
    item('old', { createdAt: now - 7 * 24 * hour }),
  ];
  // Who only looks takes nothing, and keeps nothing that another device will air.
  const seen = await pollInbox(true, now, { take: false });
  // The route emptied its list when it answered, so the items are put back for the polls that take
  // them.
  inbox = seen;
  expect(await pollInbox(false, now)).toEqual([]);
  // One of the two polls gets the items and the other an empty answer, which must not overwrite
  // what the first has stored.
  await Promise.all([pollInbox(true, now), pollInbox(true, now)]);
  expect((await pollInbox(true, now)).map(({ id }) => id)).toEqual(['a']);
  await markInboxUsed(['a', 'a']);
  expect(await pollInbox(false, now)).toEqual([]);

  const consumed = () => server.callsTo('POST /api/inbox/consume');
  await vi.waitFor(() => expect(consumed()).toHaveLength(1));
  inbox = [item('b')];
  // The write fails once, so the poll rejects. The count of consume calls must stay at one, since
  // the server may not be told to forget `b` before it is stored.
  const full = vi.spyOn(db.kv, 'put').mockRejectedValueOnce(new Error('No room'));
  await expect(pollInbox(true, now)).rejects.toThrow('No room');
  full.mockRestore();
  expect(consumed()).toHaveLength(1);
});

it('says old weather for six hours and no longer', async () => {
  const place = { name: 'Berlin', lat: 52.52, lon: 13.405 };
  const current = { temperature_2m: 3.5, apparent_temperature: -0.6, weather_code: 81 };
  // Temperatures are rounded to whole degrees: 3.5 becomes 4 and -0.6 becomes -1.
  const report = weatherReport('Berlin', 'metric', { current }, now);
  expect(report).toEqual({
    place: 'Berlin',
    temperature: 4,
    feelsLike: -1,
    condition: 'rain showers',
    units: 'metric',
    fetchedAt: now,
  });
  await putKv(weatherCacheKey(place, 'metric'), report, now);
  // With the network gone, the stored report is the only source: it still serves after 5 hours,
  // but not after 6 hours and a minute.
  vi.stubGlobal('fetch', () => Promise.reject(new TypeError('Failed to fetch')));
  expect(await currentWeather(place, 'metric', now + 5 * hour)).toEqual(report);
  expect(await currentWeather(place, 'metric', now + 6 * hour + minute)).toBeUndefined();
});

it.each([
  ['the header', 'text/calendar; charset=ISO-8859-1', 'Caf\u00e9'],
  ['the XML itself', 'text/xml', '<?xml version="1.0" encoding="windows-1252"?>Caf\u00e9'],
  ['nothing but the bytes', 'text/xml', '\u00ef\u00bb\u00bfCaf\u00c3\u00a9'],
])('reads a text in the letters that %s names', async (_, type, bytes) => {
  // Turns each character into one byte, so the rows above spell out raw bytes: é is one byte in
  // the first two and two bytes, after a UTF-8 byte order mark, in the third.
  const body = Uint8Array.from(bytes, (letter) => letter.charCodeAt(0));
  const headers = { 'content-type': type };
  vi.stubGlobal('fetch', async () => new Response(body, { headers }));
  serverClient.configure({ session: undefined });
  // Anchored at the end only, since an XML declaration may stand before the word.
  expect(await fetchFeedText('https://x.example/feed')).toMatch(/Café$/);
});
