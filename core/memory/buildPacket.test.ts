/*
 * Tests buildPacket against the real database tables and a local peer that serves one calendar
 * over HTTP. Before each test the tables are emptied and the settings point to that peer again, so
 * a test stores only what it needs besides. The cases cover a source over its budget, a station
 * with all segments off, and heads-ups and focus.
 */
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest';
import { type Peer, startPeer } from '@/bench/peer';
import {
  db,
  defaultSegments,
  putKv,
  type SegmentSwitches,
  saveProfile,
  saveSettings,
  seedStation,
} from '@/core/db';
import { setFocus } from '@/core/music';
import { buildPacket } from './buildPacket';

const now = Date.now();
/**
 * Turns 2026-03-04T09:00:00.000Z into 20260304T090000Z, the form iCalendar uses for UTC times.
 */
const utc = (time: number) => new Date(time).toISOString().replace(/[-:]|\.\d+/g, '');
/**
 * The event starts an hour after the tests load, so it is still ahead when they run.
 */
const calendar = ['BEGIN:VCALENDAR', 'BEGIN:VEVENT', 'UID:e1', 'SUMMARY:Budget review']
  .concat(`DTSTART:${utc(now + 3_600_000)}`, 'END:VEVENT', 'END:VCALENDAR')
  .join('\r\n');

let peer: Peer;
beforeAll(async () => {
  peer = await startPeer({ 'GET /day.ics': () => ({ body: calendar }) });
});
afterAll(() => peer.stop());
beforeEach(async () => {
  await Promise.all([db.kv, db.settings, db.profile].map((table) => table.clear()));
  await saveSettings({ connections: { calendar: { icsUrls: [`${peer.url}/day.ics`] } } });
});

const station = (segments: Partial<SegmentSwitches> = {}) => ({
  ...seedStation,
  createdAt: 1,
  updatedAt: 1,
  segments: { ...defaultSegments(), ...segments },
});
/**
 * Built from the default keys, so a newly added segment is switched off here too.
 */
const off = Object.fromEntries(
  Object.keys(defaultSegments()).map((segment) => [segment, false]),
) as unknown as SegmentSwitches;

test('a slow calendar drops out once, and is asked once', async () => {
  // Only the first answer is late: 400 ms against a budget of 100.
  peer.order('GET /day.ics', { delayMs: 400, times: 1 });
  const first = await buildPacket(station(), {}, { budgetMs: 100 });
  expect(first.calendar).toBeUndefined();

  const second = await buildPacket(station());
  expect(second.calendar).toMatchObject([{ title: 'Budget review' }]);
  // One call for two packets shows that the late answer was kept and not asked for again.
  expect(peer.callsTo('GET /day.ics')).toHaveLength(1);
});

test('a station that speaks of nothing still knows the listener and their notes', async () => {
  await saveProfile({
    name: 'Ana',
    notes: [{ id: 'n', text: 'Feed the cat' }],
    reminders: [{ id: 'r', text: 'Stretch', at: now }],
  });
  // The text equals the id, so that an item is not dropped for being empty.
  const item = (id: string, kind: string) => ({ id, kind, text: id, createdAt: now });
  await putKv('inbox:items', [item('a', 'song_request'), item('b', 'note')]);
  const packet = await buildPacket(station(off));
  expect(packet.listener).toMatchObject({ name: 'Ana', callMe: 'Ana' });
  // The packet names its fields even when they hold undefined, so those are filtered out before
  // the keys are compared.
  const told = Object.entries(packet).filter(([, value]) => value !== undefined);
  expect(told.map(([field]) => field).sort()).toEqual([
    'inbox',
    'listener',
    'now',
    'recentBreaks',
    'upcomingSongs',
  ]);
  // The song request "a" is left out; only the note "b" reaches the hosts.
  expect(packet.inbox?.map(({ id }) => id)).toEqual(['b']);
  // The same stored data with the default segments: notes and reminders now appear, so it was the
  // switches that held them back.
  expect(await buildPacket(station())).toMatchObject({
    notes: ['Feed the cat'],
    reminders: [{ text: 'Stretch' }],
  });
});

test('heads-ups follow the segment they belong to; the focus is named', async () => {
  // The two entries differ only in mailId and eventId, which is what ties them to the email or the
  // calendar segment.
  const headsUp = { state: 'pending', kind: 'changed', title: '', fact: '', why: '', at: now };
  await putKv('headsups', [
    { ...headsUp, id: 'mail', mailId: 'm1' },
    { ...headsUp, id: 'event', eventId: 'e1' },
  ]);
  await setFocus(seedStation.id, { picks: [{ kind: 'artist', name: 'Ana' }], scope: 'library' });
  const packet = await buildPacket(station({ email: false }));
  expect(packet.headsUps?.map(({ id }) => id)).toEqual(['event']);
  expect(packet.focus).toMatchObject({ words: 'Ana', names: ['Ana'], scope: 'library' });
  expect(packet.focus?.at).toBeGreaterThanOrEqual(now);
});
