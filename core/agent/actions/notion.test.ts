/*
 * Runs Notion notes from calls and the evening recap against a local account server that answers
 * their two routes. The server, the station and the signed-in client are shared by the tests;
 * stored values, breaks and the Notion connection are set anew before each one.
 */
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest';
import { type AccountServer, startAccountServer } from '@/bench/account';
import { db, type Station, saveBreak, saveSettings, saveStation, seedStation } from '@/core/db';
import { serverClient } from '@/core/server';
import { notionFromCall } from './notionNotes';
import { sendNotionRecap } from './notionRecap';

let account: AccountServer;
let station: Station;
beforeAll(async () => {
  account = await startAccountServer();
  station = await saveStation(seedStation);
  account.add({
    'POST /api/notion/write': () => ({ json: { ok: true, pageTitle: 'Ideas' } }),
    'POST /api/notion/recap': () => ({ json: { ok: true } }),
  });
  serverClient.configure({ baseUrl: account.url, session: { user: { id: 'me' } } });
  await serverClient.probe();
});
beforeEach(async () => {
  // The recap keeps its last attempt in `kv`; a record left from another test could stop it from
  // sending.
  await Promise.all([db.kv.clear(), db.breaks.clear()]);
  await saveSettings({ connections: { notion: { connected: true } } });
});
afterAll(async () => {
  serverClient.configure({ baseUrl: '', session: undefined });
  await account.stop();
});

test('writes what a caller asks for, and says why it can’t', async () => {
  const ask = (said: string) => notionFromCall(said, station);
  expect(await ask('put oat milk on my shopping list')).toEqual({
    kind: 'todo',
    text: 'oat milk',
    from: 'call',
    ok: true,
    pageTitle: 'Ideas',
  });
  expect(await ask('what a song')).toBeUndefined();
  // Without a connection only words that name Notion get a problem back. "Note that down" could be
  // meant for something else, so it yields nothing.
  await saveSettings({ connections: {} });
  expect((await ask('add milk to my Notion list'))?.problem).toMatch(/isn’t connected yet/);
  expect(await ask('note that down')).toBeUndefined();
});

test('sends the day on air once in the evening, and again after an hour when that failed', async () => {
  // Month 2 is March, and the time is local, like the hour that the recap checks. Minutes past 59
  // roll over: 21 and 61 give 22:01.
  const at = (hour: number, minute = 0) => new Date(2026, 2, 3, hour, minute).getTime();
  const song = {
    id: 's',
    title: 'Tide',
    artist: 'Nia',
    album: '',
    durationMs: 1,
    source: 'local',
  } as const;
  // The same song stands on both sides of the break, yet the text must name it once.
  await saveBreak({
    id: 'b',
    stationId: seedStation.id,
    at: at(20),
    lines: [],
    topics: [],
    songBefore: song,
    songAfter: song,
  });
  const sent = () => account.callsTo('POST /api/notion/recap').map(({ json }) => json);
  account.order('POST /api/notion/recap', { reply: { status: 503 }, times: 1 });
  await sendNotionRecap(station, at(20, 59));
  expect(sent()).toHaveLength(0);
  // 21:00 sends and gets the 503, 21:30 is within the hour and waits, 22:01 sends again and
  // succeeds, 22:30 finds the day done. That makes two calls.
  for (const minute of [0, 30, 61, 90]) await sendNotionRecap(station, at(21, minute));
  expect(sent()).toHaveLength(2);
  expect(sent()[1]).toMatchObject({
    day: '2026-03-03',
    text: `Today on ${seedStation.name}: 1 break. Songs the hosts talked about: Tide by Nia.`,
  });
});
