/*
 * Runs the lookups and their log against an account server started anew for each test, with the
 * device's store emptied first. Until a test calls signIn the client has no server, so lookups and
 * log work from the device alone; after it, the same calls go through the account. The tests cover
 * sending, listing, clearing and limiting the log, then forecasts, calendar search, hidden login
 * codes and the errors a brain gets to read.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { type AccountServer, startAccountServer } from '@/bench/account';
import type { LookupContext } from '@/core/brains';
import { db, getKv, putKv } from '@/core/db';
import { serverClient } from '@/core/server';
import { clearLookups, type LookupLogEntry, listLookups, logLookup } from './lookupLog';
import { runLookup } from './runLookup';
import { dayOffset } from './weatherLookup';

let account: AccountServer;
beforeEach(async () => {
  account = await startAccountServer();
  await db.kv.clear();
});
// The client, the clock and the globals are shared by all tests here, so each test has to leave
// them signed out and real for the next.
afterEach(async () => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
  serverClient.configure({ baseUrl: '', session: undefined });
  await account.stop();
});

async function signIn(): Promise<void> {
  serverClient.configure({ baseUrl: account.url, session: { user: { id: 'me' } } });
  await serverClient.probe();
}

const link = 'https://cal.example/secret.ics';
const ctx: LookupContext = {
  connections: { calendar: { icsUrls: [link] } },
  place: { name: 'Oslo', lat: 59.91, lon: 10.75 },
  units: 'metric',
  headlines: [{ id: 'news:1', title: 'Bridge' }],
  host: 'Maya',
  purpose: 'test',
};
const look = async (name: string, args = {}) => {
  const { content, ...result } = await runLookup(name, args, ctx);
  return { ...result, found: JSON.parse(content) };
};

/**
 * It has no time of its own, so logLookup stamps the moment of the call, and the entry counts
 * toward the last 24 hours.
 */
const entry = (i: number): Omit<LookupLogEntry, 'at'> => ({
  tool: 'weather',
  what: `Weather ${i}`,
  ok: true,
  ms: 1,
});

// The first test, since lookups of the others wait to be sent too.
test('sends what ran on the device to the account, 50 at a time', async () => {
  await signIn();
  account.add({ 'POST /api/agent/lookups': () => ({ json: {} }) });
  // The timers must be faked before the first reported lookup, since that one starts the
  // three-second wait.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  logLookup({ ...entry(0), what: 'By the server' }, { report: false });
  for (let i = 1; i <= 70; i++) logLookup(entry(i));
  vi.advanceTimersByTime(3_000);
  // The first send took 50 of the 70 and set no new timer. This lookup starts the next one, and
  // the 20 left over go along with it, which makes 21.
  logLookup(entry(71));
  vi.advanceTimersByTime(3_000);
  vi.useRealTimers();
  const sent = () =>
    account
      .callsTo('POST /api/agent/lookups')
      .map(({ json }) => (json as { items: LookupLogEntry[] }).items);
  await vi.waitFor(() => expect(sent()).toHaveLength(2), 10_000);
  // A send does not wait for the one before it, so the two requests may arrive in either order;
  // hence the sort.
  expect(
    sent()
      .map((items) => items.length)
      .sort(),
  ).toEqual([21, 50]);
  expect(sent().flat()).not.toContainEqual(expect.objectContaining({ what: 'By the server' }));
});

test('a look that is not in the account yet is listed, and clearing takes it along', async () => {
  await signIn();
  const user = account.users.add({});
  const { token } = account.users.signIn(user, true).json as { token: string };
  serverClient.configure({ session: { user: { id: 'me' }, token } });
  const listed = async () => (await listLookups()).lookups.map(({ what }) => what);
  logLookup(entry(1));
  // The three seconds are not over, so the entry comes from the outbox, which listLookups puts
  // ahead of the account's list.
  expect(await listed()).toEqual(['Weather 1']);

  const back = account.order('DELETE /api/agent/lookups', { reply: { status: 500 } });
  // When the account refuses, clearLookups puts the waiting entries back before it throws, so the
  // list below is unchanged.
  await expect(clearLookups()).rejects.toThrow();
  expect(await listed()).toEqual(['Weather 1']);
  back();
  // Now the deletion goes through, and the entry taken from the outbox stays gone instead of being
  // sent later.
  await clearLookups();
  expect(await listed()).toEqual([]);
});

/**
 * March 6, 2026, 20:00 local time.
 */
const friday = new Date(2026, 2, 6, 20).getTime();

// The offsets run from 0 to 6. No day or today's own weekday means today, and "thursday" is the
// one six days on. March 13 would be 7 and March 5 has passed, so both give undefined, as does a
// word that names no day.
test.each([
  ['', 0],
  ['Friday', 0],
  ['thursday', 6],
  ['tomorrow', 1],
  ['2026-03-12', 6],
  ['2026-03-13', undefined],
  ['2026-03-05', undefined],
  ['someday', undefined],
])('finds the day of a forecast: %s', (day, offset) => {
  expect(dayOffset(day, friday)).toBe(offset);
});

test('reads the forecast of the day asked for', async () => {
  // Just the date is faked, so that "saturday" means tomorrow while real timers keep running.
  vi.useFakeTimers({ now: friday, toFake: ['Date'] });
  const fetched = vi.fn(async (_address: string) =>
    Response.json({
      daily: {
        time: ['2026-03-06', '2026-03-07'],
        weather_code: [0, 61],
        temperature_2m_max: [4, 6.5],
        temperature_2m_min: [-2, 1],
        precipitation_probability_max: [0, 80],
        wind_speed_10m_max: [10, 20],
      },
    }),
  );
  vi.stubGlobal('fetch', fetched);
  // Tomorrow is the second entry of each daily list: code 61, a high of 6.5 and 80 percent.
  expect(await look('weather', { day: 'saturday' })).toMatchObject({
    ok: true,
    what: 'Weather: Oslo, tomorrow',
    found: { condition: 'light rain', high: 6.5, rainChancePercent: 80, units: 'C, km/h' },
  });
  expect(fetched.mock.calls[0]?.[0]).toContain('latitude=59.91');
});

test('searches calendar links, and adds them to what the server found', async () => {
  // The same time tomorrow in UTC, cut to the compact form of a calendar file, such as 20260307,
  // so the event lies ahead whenever the test runs.
  const day = new Date(Date.now() + 86_400_000).toISOString().slice(0, 10).replaceAll('-', '');
  const event = `BEGIN:VEVENT\nUID:a\nDTSTART:${day}T100000Z\nSUMMARY:Dentist\nEND:VEVENT`;
  // The calendar's text is put into the store under its link, so nothing has to answer at that
  // address.
  await putKv(`calendar:ics:${link}`, `BEGIN:VCALENDAR\n${event}\nEND:VCALENDAR`);
  const { found, what } = await look('calendar_search', { query: 'dentist' });
  expect(what).toBe('Calendar search: "dentist" (1 found)');
  // The id found by the search is passed on with "calendar:" in front, the form that item keys
  // have, and must still find the event.
  expect(await look('calendar_event', { id: `calendar:${found.events[0].id}` })).toMatchObject({
    what: 'Calendar event: Dentist',
    found: { events: [{ title: 'Dentist' }] },
  });

  // From here the server answers too: its events come first, and those of the device's links
  // follow.
  await signIn();
  account.add({
    'GET /api/agent/status': () => ({ json: { tools: { calendar: true } } }),
    'POST /api/agent/tool': () => ({
      json: { result: { events: [{ title: 'Teeth' }] }, what: 'Calendar search' },
    }),
  });
  expect(await look('calendar_search', { query: 'dentist' })).toMatchObject({
    found: { events: [{ title: 'Teeth' }, { title: 'Dentist' }] },
  });
});

test('keeps a login code from the brain, and the ids it needs', async () => {
  await signIn();
  const mail = { id: '48291', body: 'Your security code is 482913.\nKind regards' };
  account.add({ 'POST /api/agent/tool': () => ({ json: { result: { mail }, what: '' } }) });
  // The code is cut out of the body, but the id must survive although it is all digits, because
  // the brain hands it back to read the mail.
  expect((await look('email_read', { id: '48291' })).found.mail).toEqual({
    id: '48291',
    body: 'Your security code is .\nKind regards',
  });
});

test('tells the brain what went wrong', async () => {
  expect(await look('teleport')).toMatchObject({
    ok: false,
    found: { error: 'There is no lookup called teleport.' },
  });
  // The headline in ctx has no url, so there is nothing to read.
  expect(await look('news_article', { id: 'news:1' })).toMatchObject({
    ok: false,
    found: { error: 'That headline has no article link.' },
  });
  // This test sets up no answer for the tool route, so the lookup fails and is logged under the
  // tool's name in words.
  await signIn();
  expect(await look('email_read', { id: '1' })).toMatchObject({
    ok: false,
    what: 'email read (did not work)',
  });
});

test('keeps the newest 300 lookups, and a limit a day that clearing does not lift', async () => {
  // 400 is the daily limit, so the next lookup without an account is one too many.
  for (let i = 1; i <= 400; i++) logLookup(entry(i));
  // logLookup returns before its writes are done, so the test has to wait until the last time is
  // stored.
  await vi.waitFor(
    async () => {
      expect((await getKv<number[]>('agent:lookup-times'))?.value).toHaveLength(400);
    },
    { timeout: 10_000 },
  );
  const { lookups, from } = await listLookups(1_000);
  expect([lookups.length, lookups[0]?.what, from]).toEqual([300, 'Weather 400', 'device']);
  // Clearing empties the log but leaves the separate list of times, which is why the lookup below
  // still meets the limit.
  await clearLookups();
  expect((await listLookups()).lookups).toEqual([]);
  expect(await look('my_list')).toMatchObject({
    ok: false,
    what: 'my list (daily limit)',
    found: { error: 'No more lookups today: answer with what you have.' },
  });
  // The limit holds for listeners without an account; signed in, the same lookup works although
  // the 400 times are still stored.
  await signIn();
  expect(await look('my_list')).toMatchObject({ ok: true });
});
