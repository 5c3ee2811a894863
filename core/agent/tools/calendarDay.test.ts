/*
 * Runs the day lookup against a local account server and a stored calendar text, with the date
 * held at March 3, 2026. Every test starts from an emptied key-value store, so a calendar counts
 * as read only if the test itself supplied it.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { type AccountServer, startAccountServer } from '@/bench/account';
import { type ConnectionSettings, db, putKv, saveSettings } from '@/core/db';
import { serverClient } from '@/core/server';
import type { ToolCallContext } from '../types';
import { calendarDay } from './calendarDay';

let account: AccountServer;
// Only Date is faked, so the timers that the server and the requests use keep running.
beforeEach(async () => {
  // The clocks go forward on Sunday, March 8.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 2, 3, 10) });
  account = await startAccountServer();
  await db.kv.clear();
  serverClient.configure({ baseUrl: account.url, session: { user: { id: 'me' } } });
  await serverClient.probe();
});
afterEach(async () => {
  vi.useRealTimers();
  serverClient.configure({ baseUrl: '', session: undefined });
  await account.stop();
});

const feed = 'https://cal.example/a.ics';

async function look(day: string, calendar: NonNullable<ConnectionSettings['calendar']>) {
  const connections = { calendar };
  await saveSettings({ connections });
  // Holds just the part of the context that the tool reads.
  const ctx = { env: { connections } } as ToolCallContext;
  const { ok, content } = await calendarDay.run({ day }, ctx);
  return { ok, ...(content as { day?: string; events?: { title: string }[]; error?: string }) };
}

const event = (uid: string, start: string) =>
  `BEGIN:VEVENT\nUID:${uid}\nDTSTART:${start}\nSUMMARY:${uid}\nEND:VEVENT`;

test('lists a day beyond the next ones, from a calendar link and from Google', async () => {
  // Where the clocks change that night, March 8 has 23 hours. Midnight plus 24 hours would reach
  // 1:00 on March 9 and wrongly take in the event at 0:30.
  const events = [event('Late', '20260308T233000'), event('Next day', '20260309T003000')];
  await putKv(`calendar:ics:${feed}`, `BEGIN:VCALENDAR\n${events.join('\n')}\nEND:VCALENDAR`);
  const lunch = { id: 'g', title: 'Lunch', start: new Date(2026, 2, 8, 12).getTime() };
  account.add({ 'GET /api/google/calendar': () => ({ json: { events: [lunch] } }) });
  const sunday = await look('Sunday', { google: true, icsUrls: [feed] });
  expect(sunday.day).toBe('Sunday, March 8');
  // The feed's event starts at 23:30 and Google's at noon, so this also proves the sorting across
  // calendars.
  expect(sunday.events?.map(({ title }) => title)).toEqual(['Lunch', 'Late']);
  expect(await look('2026-03-12', { google: true })).toMatchObject({ ok: true, events: [] });
  // Fourteen days after March 3, one more than the tool accepts.
  expect(await look('2026-03-17', { google: true })).toMatchObject({ ok: false });
});

test('does not call a day free when no calendar could be read', async () => {
  // Neither a Google answer nor a stored feed text was set up here, so both calendars are missing.
  expect(await look('Friday', { google: true, icsUrls: [feed] })).toMatchObject({
    ok: false,
    error: expect.stringContaining('could not be read'),
  });
});
