/*
 * Runs `ItemSync` on the local database against account records held in memory, with `run`
 * standing between them as the request function. The tests cover a first fetch that resumes after
 * a failure, a deletion that reaches all copies of a song, and a mark that arrives before its
 * song. A new `ItemSync` on the same database plays the part of a reload, since only stored state
 * carries over.
 */
import { beforeEach, expect, test } from 'vitest';
import { AccountRecords } from '@/bench/accountSync';
import { db, type Track } from '@/core/db';
import { unplayableMarks } from '@/core/player';
import type { RunContext } from '../context';
import { DeletionNotes } from '../deletionNotes';
import { type SyncKey, sealValue } from '../musicKey';
import { ItemSync } from './itemSync';
import { songData, songKey } from './songs';

/**
 * Tracks made with the same number count as one song, even under different ids.
 */
const stream = (n: number, more: Partial<Track> = {}): Track => ({
  id: `song-${n}`,
  source: 'stream',
  ref: `https://radio.example/${n}`,
  title: `Song ${n}`,
  artist: '',
  album: '',
  durationMs: 0,
  playCount: 0,
  addedAt: n,
  createdAt: 1,
  updatedAt: 1,
  ...more,
});

let server: AccountRecords;
/** From where each page was asked. */
let asked: number[];
/** The page whose answer never comes. */
let cutAt: number;

beforeEach(async () => {
  await Promise.all(db.tables.map((table) => table.clear()));
  server = new AccountRecords();
  asked = [];
  cutAt = Number.POSITIVE_INFINITY;
});

const run = (key?: SyncKey): RunContext => ({
  userId: 'ada',
  key,
  now: Date.now,
  notes: new DeletionNotes(Date.now),
  writes: () => {},
  signal: new AbortController().signal,
  async request<Answer>(method: string, path: string, body?: unknown) {
    if (method === 'POST') {
      const { items } = body as { items: Parameters<AccountRecords['take']>[0] };
      // Cloned, so that the device and the server never share an object.
      return structuredClone(server.take(items).json) as Answer;
    }
    const query = new URL(path, 'http://server').searchParams;
    // Noted before the line is cut, so a failed request is in the list too.
    asked.push(Number(query.get('since')));
    if (asked.length === cutAt) throw new Error('The line is dead');
    const answer = server.itemsSince(Number(query.get('since')), Number(query.get('limit')));
    return structuredClone(answer.json) as Answer;
  },
});

test('a first fetch that is broken off goes on from where it was', async () => {
  const aes = { name: 'AES-GCM', length: 256 };
  const key = {
    keyId: 'k',
    key: await crypto.subtle.generateKey(aes, false, ['encrypt', 'decrypt']),
    deviceId: 'dev-a',
  };
  // Makes pages of 1,000, 1,000 and 100.
  for (let n = 0; n < 2100; n++) {
    const song = stream(n);
    const data = await sealValue(key, 'track', songKey(song), songData(song));
    server.take([{ kind: 'track', id: songKey(song), updatedAt: 1, data }]);
  }
  cutAt = 3;
  await expect(new ItemSync().sync(run(key))).rejects.toThrow('The line is dead');
  expect(await db.tracks.count()).toBe(2000);
  // As after a reload.
  expect(await new ItemSync().sync(run(key))).toMatchObject({ pulled: 100, pushed: 0 });
  // The third request failed at 2000, and the new instance asks from there again instead of from
  // 0.
  expect(asked).toEqual([0, 1000, 2000, 2000]);
  expect(await db.tracks.count()).toBe(2100);
});

test('a song that another device deletes goes with its copies', async () => {
  const items = new ItemSync();
  const stop = items.watch(() => {});
  await db.tracks.bulkAdd([stream(1), stream(2), stream(1, { id: 'copy', addedAt: 5 })]);
  // Three tracks but two songs, since the copy shares its key with the first.
  expect(await items.sync(run())).toMatchObject({ pushed: 2 });
  server.take([{ kind: 'track', id: songKey(stream(1)), updatedAt: 9, deleted: true }]);
  await items.sync(run());
  // A copy left behind would be sent as a living song by this second pass, and the count below
  // would be 2.
  await items.sync(run());
  expect(await db.tracks.toCollection().primaryKeys()).toEqual(['song-2']);
  expect([...server.items.values()].filter(({ deleted }) => !deleted)).toHaveLength(1);
  stop();
});

test('a mark counts also where its song was changed after it, and comes pages later', async () => {
  const send = (kind: string, song: Track, data: unknown) =>
    server.take([{ kind, id: songKey(song), updatedAt: Date.now(), data }]);
  const marked = stream(0);
  // Sent first, so the mark opens the first page, while its song comes as the last of 1,002 items,
  // on the second page. The mark has to be kept until then.
  send('unplayable', marked, { reason: 'Gone' });
  for (let n = 1; n <= 1000; n++) send('track', stream(n), songData(stream(n)));
  send('track', marked, songData(marked));
  await new ItemSync().sync(run());
  expect(await unplayableMarks()).toMatchObject({ [marked.id]: { reason: 'Gone' } });
});
