/*
 * Reads and saves the listener's profile and the app settings, each kept as one record under a
 * fixed id. Both pairs of functions come from `single`, whose save reads, merges and writes in one
 * transaction.
 */
import type { Table } from 'dexie';
import { db } from './database';
import { defaultProfile, defaultSettings } from './seeds';
import { editTime, sameRecord } from './stamp';
import type { AppSettings, ListenerProfile, Stamped } from './types';

type Patch<T> = Partial<T> | ((stored: T) => Partial<T>);

/** A table of one record, which reads as a default until something is saved. */
function single<T extends Stamped>(table: Table<T, string>, id: string, initial: () => T) {
  const get = async (): Promise<T> => (await table.get(id)) ?? initial();
  const save = (patch: Patch<T>): Promise<T> =>
    db.transaction('rw', table, async () => {
      const stored = await get();
      // A function gets the record as stored at this moment, so it can build on what another tab
      // has just saved.
      const change = typeof patch === 'function' ? patch(stored) : patch;
      // The merge is shallow: a nested object in the patch replaces the stored one whole.
      const merged = { ...stored, ...change, id };
      if (sameRecord(merged, stored)) return stored;
      const saved = { ...merged, createdAt: stored.createdAt, updatedAt: editTime(stored) };
      await table.put(saved);
      return saved;
    });
  return { get, save };
}

export const { get: getProfile, save: saveProfile } = single<ListenerProfile>(
  db.profile,
  'me',
  defaultProfile,
);

export const { get: getSettings, save: saveSettings } = single<AppSettings>(
  db.settings,
  'app',
  defaultSettings,
);
