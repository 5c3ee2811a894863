import 'fake-indexeddb/auto';
import type { Page } from 'playwright-core';
import { seedIfMissing, TembrelDatabase } from '../core/db';

/** Records by the name of their table. Those that exist keep the fields that aren't given. */
export type Records = Record<string, object[]>;

interface StoredTable {
  name: string;
  key: string;
  indexes: { name: string; path: string | string[] }[];
  records: object[];
}

let firstStart: Promise<{ version: number; tables: StoredTable[] }> | undefined;

/** What the app's first start leaves behind, made without a page. */
async function afterFirstStart(): Promise<{ version: number; tables: StoredTable[] }> {
  const db = new TembrelDatabase('bench');
  await seedIfMissing(db);
  // As in the browsers of the bench, wherever this runs.
  await db.profile.update('me', { units: 'imperial' });
  const tables = db.tables.map(async (table) => ({
    name: table.name,
    key: table.schema.primKey.keyPath as string,
    indexes: table.schema.indexes.map(({ name, keyPath }) => ({
      name,
      path: keyPath as string | string[],
    })),
    records: await table.toArray(),
  }));
  return { version: db.backendDB().version, tables: await Promise.all(tables) };
}

/** Makes the app's database from a page of its origin that isn't the app: a start costs seconds. */
export async function makeDatabase(page: Page): Promise<void> {
  firstStart ??= afterFirstStart();
  await page.evaluate(
    async ({ version, tables }) => {
      const open = indexedDB.open('tembrel', version);
      open.onupgradeneeded = () => {
        for (const { name, key, indexes, records } of tables) {
          const store = open.result.createObjectStore(name, { keyPath: key });
          for (const { name, path } of indexes) store.createIndex(name, path);
          for (const record of records) store.put(record);
        }
      };
      await new Promise((resolve, reject) => {
        open.onsuccess = resolve;
        open.onerror = () => reject(open.error);
      });
      open.result.close();
    },
    await firstStart,
  );
}

/** Writes records into the app's database from its page, once the app has made and filled it. */
export async function writeRecords(page: Page, records: Records): Promise<void> {
  await page.evaluate(async (tables) => {
    const answer = <T>(request: IDBRequest<T>) =>
      new Promise<T>((resolve, reject) => {
        request.onsuccess = () => resolve(request.result);
        request.onerror = () => reject(request.error);
      });
    const deadline = Date.now() + 8000;
    let db: IDBDatabase | undefined;
    while (!db) {
      if (Date.now() > deadline) throw new Error('The app did not make its database');
      const there = await indexedDB.databases();
      if (there.some(({ name }) => name === 'tembrel')) {
        const opened = await answer(indexedDB.open('tembrel'));
        const ready =
          opened.objectStoreNames.contains('settings') &&
          (await answer(opened.transaction('settings').objectStore('settings').count())) > 0;
        if (ready) db = opened;
        else opened.close();
      }
      if (!db) await new Promise((resolve) => setTimeout(resolve, 20));
    }
    const write = db.transaction(Object.keys(tables), 'readwrite');
    const done = new Promise((resolve, reject) => {
      write.oncomplete = resolve;
      write.onabort = () => reject(write.error);
    });
    for (const [table, list] of Object.entries(tables)) {
      const store = write.objectStore(table);
      for (const record of list) {
        const { id } = record as { id: string };
        const get = store.get(id);
        get.onsuccess = () => {
          const now = Date.now();
          store.put({ createdAt: now, updatedAt: now, ...get.result, ...record });
        };
      }
    }
    await done;
    db.close();
  }, records);
}

/** All records of one table, as they are stored. */
export function readRecords(page: Page, table: string): Promise<Record<string, unknown>[]> {
  return page.evaluate(
    (table) =>
      new Promise((resolve, reject) => {
        const open = indexedDB.open('tembrel');
        open.onerror = () => reject(open.error);
        open.onsuccess = () => {
          const all = open.result.transaction(table).objectStore(table).getAll();
          all.onerror = () => reject(all.error);
          all.onsuccess = () => resolve(all.result);
          open.result.close();
        };
      }),
    table,
  );
}

/** A library of any size: 40 albums of 12 songs for every 10 artists, all of them different. */
export function songRecords(count: number): object[] {
  const addedAt = Date.UTC(2024, 0, 1);
  return Array.from({ length: count }, (_, i) => {
    const album = Math.floor(i / 12);
    const artist = `Artist ${Math.floor(album / 4)}`;
    return {
      id: `song-${i}`,
      source: 'local',
      ref: `blob-${i}`,
      title: `Song ${i}`,
      artist,
      album: `Album ${album}`,
      albumArtist: artist,
      genre: ['Rock', 'Jazz', 'Folk', 'Soul', 'Techno'][album % 5],
      year: 1960 + (album % 60),
      durationMs: 150_000 + (i % 120) * 1000,
      trackNo: (i % 12) + 1,
      liked: i % 10 === 0,
      playCount: i % 7,
      addedAt: addedAt + i * 60_000,
      createdAt: addedAt,
      updatedAt: addedAt,
    };
  });
}
