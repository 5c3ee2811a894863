/*
 * Tests the storage layer through its index, against the shared `db`, which is emptied before each
 * test. The tests cover the first start, the move of data from the former name, the retired brain,
 * saves that run at the same time, small key-value state and the mending of damaged records. Many
 * write straight to a table first, past the saving functions, to set up a state or a time that
 * those functions would not produce themselves.
 */
import Dexie from 'dexie';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { serial } from '@/core/flow';
import {
  type Brain,
  changeKv,
  db,
  defaultSegments,
  getKv,
  getProfile,
  getSettings,
  type Host,
  listHosts,
  listStations,
  migrateNoBuiltinBrain,
  openDatabase,
  putKv,
  recentBreaks,
  removeHost,
  removeStation,
  saveBreak,
  saveHost,
  saveSettings,
  saveStation,
  seedHosts,
  seedStation,
  watchQuery,
  withoutBuiltinBrain,
} from '.';

// The tables are emptied, not the database deleted, so one connection serves all tests. `kv` is
// emptied too, and with it the marks of work done once, such as that of `migrateNoBuiltinBrain`.
beforeEach(async () => {
  if (!db.isOpen()) await db.open();
  await Promise.all(db.tables.map((table) => table.clear()));
});

describe('the first start', () => {
  it('seeds once, and what the listener deletes stays deleted', async () => {
    await openDatabase();
    expect((await listHosts()).map(({ name }) => name)).toEqual(['Maya', 'Jules', 'Rex']);
    const [station] = await listStations();
    expect(station).toMatchObject({ name: 'Tembrel 88.1', segments: defaultSegments() });
    expect(await getSettings()).toMatchObject({ theme: 'dark', activeStationId: station?.id });

    // Settings, profile and `kv` stay, so the next start is not a first one: empty lists must then
    // count as the listener's wish.
    await Promise.all([db.hosts.clear(), db.stations.clear()]);
    await openDatabase();
    expect([...(await listHosts()), ...(await listStations())]).toEqual([]);
  });

  it('brings the settings back beside a profile that stayed', async () => {
    await openDatabase();
    await db.profile.update('me', { callMe: 'Sam' });
    await db.settings.clear();
    await openDatabase();
    expect((await getProfile()).callMe).toBe('Sam');
    expect(await db.settings.count()).toBe(1);
  });
});

describe('data under the former name', () => {
  const stamps = { createdAt: 1, updatedAt: 1 };

  // Only `id` is declared, as the copy needs no other index; all other fields are stored anyway.
  // It closes at the end, so that no connection of the test stands in the way when the old
  // database is deleted.
  async function writeFormer(tables: Record<string, object[]>, version = 7) {
    const former = new Dexie('quenlo');
    former
      .version(version)
      .stores(Object.fromEntries(Object.keys(tables).map((name) => [name, 'id'])));
    await former.open();
    for (const [name, records] of Object.entries(tables)) await former.table(name).bulkPut(records);
    former.close();
  }

  it('is moved whole and once, and the word becomes the new one', async () => {
    // Each song is filled with its own number, so a blob that was cut short or landed under
    // another id would show.
    const songs = Array.from({ length: 45 }, (_, i) => ({
      id: `song-${i}`,
      mime: 'audio/mpeg',
      size: 300,
      blob: new Blob([new Uint8Array(300).fill(i)], { type: 'audio/mpeg' }),
      ...stamps,
    }));
    // Only the whole word is renamed: host `a` keeps its plural catchphrase but gets a new
    // tagline, `b` the other way round. `c` has nothing to rename and must keep its `updatedAt` of
    // 1. A brain is renamed by its kind: `other` is an `openai` one, so its model keeps the old
    // word.
    await writeFormer({
      blobs: songs,
      hosts: [
        { id: 'a', tagline: 'The voice of Quenlo', catchphrases: ['Quenlos!'], ...stamps },
        { id: 'b', tagline: 'Quenlos unite', catchphrases: ['On Quenlo'], ...stamps },
        { id: 'c', tagline: 'Quenlos unite', catchphrases: [], ...stamps },
      ],
      brains: [
        { id: 'own', kind: 'quenlo', preset: 'quenlo', model: 'quenlo', name: 'Quenlo AI' },
        { id: 'other', kind: 'openai', preset: 'custom', model: 'quenlo', name: 'Mine', ...stamps },
      ],
      kv: [{ id: 'player:prefs', value: { volume: 0.4 }, ...stamps }],
    });
    await openDatabase();

    for (const [i, { id }] of songs.entries()) {
      const moved = await db.blobs.get(id);
      expect(new Uint8Array((await moved?.blob.arrayBuffer()) ?? [])).toEqual(
        new Uint8Array(300).fill(i),
      );
    }
    const [a, b, c] = await db.hosts.bulkGet(['a', 'b', 'c']);
    expect(a?.tagline).toBe('The voice of Tembrel');
    expect(a?.catchphrases).toEqual(['Quenlos!']);
    expect(b?.catchphrases).toEqual(['On Tembrel']);
    expect(c?.updatedAt).toBe(1);
    expect(await db.brains.get('own')).toMatchObject({
      kind: 'tembrel',
      preset: 'tembrel',
      model: 'tembrel',
      name: 'Tembrel AI',
      updatedAt: expect.any(Number),
    });
    expect(await db.brains.get('other')).toMatchObject({ model: 'quenlo', updatedAt: 1 });
    expect((await getKv('player:prefs'))?.value).toEqual({ volume: 0.4 });
    expect(await Dexie.exists('quenlo')).toBe(false);

    // Old data that turns up after the move is deleted without being copied, or it would mix with
    // what the listener has changed since.
    await writeFormer({ hosts: [{ id: 'late', ...stamps }] });
    await openDatabase();
    expect(await db.hosts.get('late')).toBeUndefined();
    expect(await Dexie.exists('quenlo')).toBe(false);
  });

  it('that cannot be copied stays for the next start', async () => {
    await writeFormer({ hosts: [{ id: 'a', ...stamps }] });
    const log = vi.spyOn(console, 'error').mockImplementation(() => {});
    // Fails the first call only; later ones reach the real method. The start itself must still
    // succeed, and the old database must survive it, or the second start would have nothing to
    // copy.
    const copy = vi.spyOn(db, 'table').mockImplementationOnce(() => {
      throw new Error('full');
    });
    await openDatabase();
    expect(log).toHaveBeenCalledWith('[tembrel] could not move the old data', expect.any(Error));
    copy.mockRestore();
    log.mockRestore();
    await openDatabase();
    expect(await db.hosts.get('a')).toBeDefined();
  });
});

it('hosts leave the retired brain, in the database and in documents from elsewhere', async () => {
  // The ids run from 0 to 5, so `toArray`, which sorts by primary key, gives the hosts back in
  // this order.
  const hosts = ['builtin', 'old', '', undefined, null, 'mine'].map(
    (brainId, i) => ({ ...seedHosts[0], id: `${i}`, brainId }) as Host,
  );
  const brains = [
    { id: 'old', kind: 'builtin' },
    { id: 'mine', kind: 'openai' },
  ] as Brain[];
  await db.hosts.bulkPut(hosts);
  await db.brains.bulkPut(brains);
  const brainIds = [null, null, null, null, null, 'mine'];

  // Four move: `builtin` by its id, `old` by the kind of its brain, and the empty and the
  // undefined one because they name no brain. Null is already the goal and isn't counted. One
  // brain goes, since no record with the id `builtin` was stored.
  expect(await migrateNoBuiltinBrain(db)).toBe(4);
  expect((await db.hosts.toArray()).map(({ brainId }) => brainId)).toEqual(brainIds);
  expect((await db.brains.toArray()).map(({ id }) => id)).toEqual(['mine']);
  expect((await getKv('migrate:no-builtin-brain'))?.value).toEqual({ hosts: 4, brains: 1 });

  const document = withoutBuiltinBrain({ brains, hosts });
  expect(document.hosts.map(({ brainId }) => brainId)).toEqual(brainIds);
  // Nothing is left to change, so the very same object comes back, not a copy.
  expect(withoutBuiltinBrain(document)).toBe(document);
});

describe('saving', () => {
  // Two of the patches change `connections`. As functions they get the settings as they are at
  // their turn; built from an earlier reading, the later one would drop the other's key.
  it('keeps every patch of the settings, whoever writes at the same time', async () => {
    await Promise.all([
      saveSettings({ theme: 'light' }),
      saveSettings({ onboarded: true }),
      saveSettings(({ connections }) => ({ connections: { ...connections, lookups: {} } })),
      saveSettings(({ connections }) => ({ connections: { ...connections, memory: {} } })),
    ]);
    expect(await getSettings()).toMatchObject({
      theme: 'light',
      onboarded: true,
      connections: { lookups: {}, memory: {} },
    });
  });

  it('writes nothing where nothing changed', async () => {
    await saveSettings({});
    expect(await db.settings.count()).toBe(0);
    const { createdAt: _, updatedAt: __, ...maya } = await saveHost(seedHosts[0] as Host);
    // A time long past, set behind the back of `saveHost`, so that a real write shows. The 99
    // handed in next is neither stored nor taken for a change; another `energy` is.
    await db.hosts.update(maya.id, { updatedAt: 5 });
    expect((await saveHost({ ...maya, updatedAt: 99 })).updatedAt).toBe(5);
    expect((await saveHost({ ...maya, energy: 1 })).updatedAt).toBeGreaterThan(5);
  });

  it('a station loses a deleted host as a change of its own', async () => {
    const station = await saveStation({ ...seedStation, hostIds: ['a', 'b'] });
    await db.stations.update(station.id, { updatedAt: 5 });
    await removeHost('a');
    const [kept] = await listStations();
    expect(kept?.hostIds).toEqual(['b']);
    expect(kept?.updatedAt).toBeGreaterThan(5);

    // What is kept in `kv` under the station's id has to go with the station.
    await putKv(`show-memory:${station.id}`, []);
    await removeStation(station.id);
    expect(await getKv(`show-memory:${station.id}`)).toBeUndefined();
  });

  it('lists a station’s breaks, newest first', async () => {
    // Saved out of order, and with a break of `b` in between: of 1, 3 and 2 for `a`, the limit of
    // two leaves 3 and 2.
    for (const [stationId, at] of [
      ['a', 1],
      ['b', 2],
      ['a', 3],
      ['a', 2],
    ] as const)
      await saveBreak({ stationId, at, lines: [], topics: [] });
    expect((await recentBreaks('a', 2)).map(({ at }) => at)).toEqual([3, 2]);
    expect(await recentBreaks('c')).toEqual([]);
  });
});

describe('small state', () => {
  it('keeps its first time, and the age of cached data', async () => {
    const first = await putKv('a:b', 1);
    expect(first.createdAt).toBe(first.updatedAt);
    // Sets the first time apart from the present, to show that a second `putKv` keeps it. The
    // third argument is stored as `fetchedAt`.
    await db.kv.update('a:b', { createdAt: 3 });
    expect(await putKv('a:b', 1, 7)).toMatchObject({ createdAt: 3, fetchedAt: 7 });
  });

  it('changes without losing a step', async () => {
    // If two steps read the same number, the count would end below 20. The step after that gives
    // undefined, which leaves the value alone and returns it.
    await Promise.all(
      Array.from({ length: 20 }, () => changeKv<number>('count', (n = 0) => n + 1)),
    );
    expect(await changeKv<number>('count', () => undefined)).toBe(20);
  });

  it('a failed step does not stop those behind it', async () => {
    const run = serial();
    const order: number[] = [];
    const failed = run(async () => {
      // Lets the second step queue up before this one fails. If it didn't wait its turn, the order
      // would be 2, 1.
      await Promise.resolve();
      order.push(1);
      throw new Error('no');
    });
    const next = run(() => order.push(2));
    await expect(failed).rejects.toThrow('no');
    await next;
    expect(order).toEqual([1, 2]);
  });

  it('a live query that failed runs again after the next change', async () => {
    const log = vi.spyOn(console, 'error').mockImplementation(() => {});
    const seen: unknown[] = [];
    const stop = watchQuery(
      async () => {
        const record = await getKv('live');
        if (record?.value === 'bad') throw new Error('bad');
        return record?.value;
      },
      (value) => seen.push(value),
    );
    await putKv('live', 'bad');
    await vi.waitFor(() => expect(log).toHaveBeenCalledOnce());
    await putKv('live', 'good');
    // Only the last value counts, as the query may also have told of the time before there was a
    // record.
    await vi.waitFor(() => expect(seen.at(-1)).toBe('good'));
    stop();
    log.mockRestore();
  });
});

it('lets two editors of one station save their own fields', async () => {
  const before = await saveStation({ ...seedStation, id: 'both' });
  await saveStation({ ...before, name: 'Low Tide' }, before);
  const { description: _, ...rest } = before;
  // The second editor still carries the old name, but it equals the one in `before`, so it is no
  // change and `Low Tide` stays. A station without a description is read with an empty one.
  await saveStation({ ...rest, talkEvery: 7 }, before);
  const [stored] = await listStations();
  expect(stored).toMatchObject({ name: 'Low Tide', talkEvery: 7 });
  expect(stored).toHaveProperty('description', '');
});

it('reads a damaged record without the values that would take its page along', async () => {
  const source = { type: 'email' };
  // `remindAt` should be a number and is dropped; `due` is a string and stays. `source` and
  // `suggestDone` are of the right kind but lack a field, which is filled in.
  const item = { id: 'x', what: 'Odd', due: '2026-03-05', remindAt: 'x', source, suggestDone: {} };
  await db.tracker.put(item as never);
  expect(await db.tracker.get('x')).toMatchObject({
    what: 'Odd',
    due: '2026-03-05',
    remindAt: undefined,
    source: { type: 'email', label: '' },
    suggestDone: { why: '' },
  });
  const good = { id: 'a', title: 'Ada', date: '2020-03-08', yearly: true };
  // Of a list only the bad entry goes. The good one keeps `yearly` too, which the check knows
  // nothing of.
  await db.profile.put({ id: 'me', lifeEvents: [null, good] } as never);
  expect((await getProfile()).lifeEvents).toEqual([good]);
});
