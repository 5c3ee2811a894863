import { type AppSettings, db, type Stamped } from '@/core/db';
import type { RunContext } from '../context';
import { sameContent } from './merge';
import {
  docTable,
  docTables,
  isKeyedList,
  type KeyedRecord,
  secretRefOf,
  settingsToDoc,
  toDoc,
} from './snapshot';
import { recordsOf, type SyncDoc, type SyncedList, syncedLists } from './types';

const byId = (records: readonly Stamped[]) => new Map(records.map((record) => [record.id, record]));

/**
 * Writes what the merge changed. Whatever the listener has changed since the snapshot was taken
 * stays as it is; false when there was such a record, which the next run has to look at. The small
 * record goes along: it says what the others build on from now on.
 */
export function applySyncDoc(
  merged: SyncDoc,
  snapshot: SyncDoc,
  { id, value }: { id: string; value: unknown },
  writes: RunContext['writes'],
): Promise<boolean> {
  const tables = [...Object.values(docTables), db.profile, db.settings, db.kv];
  return db.transaction('rw', tables, async () => {
    let isWhole = true;
    for (const list of syncedLists)
      if (!(await applyList(list, recordsOf(merged, list), recordsOf(snapshot, list), writes)))
        isWhole = false;
    if (value) await putSmall(id, value);
    const { profile, settings } = merged;
    if (profile && !sameContent(profile, snapshot.profile)) {
      if (sameContent(await db.profile.get('me'), snapshot.profile)) {
        writes('profile', ['me']);
        await db.profile.put({ ...profile, id: 'me' });
      } else isWhole = false;
    }
    if (settings && !sameContent(settings, snapshot.settings)) {
      const stored = await db.settings.get('app');
      if (!stored) return isWhole;
      if (sameContent(settingsToDoc(stored), snapshot.settings)) {
        writes('settings', ['app']);
        const { serverUrl } = stored;
        const written: AppSettings = { ...stored, ...settings, id: 'app' };
        delete written.serverUrl;
        await db.settings.put({ ...written, ...(serverUrl !== undefined && { serverUrl }) });
      } else isWhole = false;
    }
    return isWhole;
  });
}

/** Within a transaction that holds the small records. */
export async function putSmall(id: string, value: unknown): Promise<void> {
  const now = Date.now();
  await db.kv.put({ id, value, fetchedAt: now, createdAt: now, updatedAt: now });
}

async function applyList(
  list: SyncedList,
  merged: readonly Stamped[],
  snapshot: readonly Stamped[],
  writes: RunContext['writes'],
): Promise<boolean> {
  const before = byId(snapshot);
  const after = byId(merged);
  const changed = merged.filter((record) => {
    const known = before.get(record.id);
    return known !== record && !(known && sameContent(known, record));
  });
  const dropped = snapshot.filter(({ id }) => !after.has(id)).map(({ id }) => id);
  const ids = [...changed.map(({ id }) => id), ...dropped];
  if (!ids.length) return true;
  const table = docTable(list);
  const stored = byId((await table.bulkGet(ids)).filter((record) => record !== undefined));
  const isAsKnown = (id: string) => {
    const now = stored.get(id);
    const known = before.get(id);
    return now && known ? sameContent(toDoc(list, now), known) : !now && !known;
  };
  const gone = dropped.filter(isAsKnown);
  const written = changed.filter(({ id }) => isAsKnown(id));
  writes(list, [...gone, ...written.map(({ id }) => id)]);
  if (gone.length) await table.bulkDelete(gone);
  if (written.length)
    await table.bulkPut(written.map((record) => toStored(list, record, stored.get(record.id))));
  return gone.length + written.length === ids.length;
}

/** The record of the document with what only this device knows of it. */
function toStored(list: SyncedList, record: Stamped, stored: Stamped | undefined): Stamped {
  if (isKeyedList(list)) {
    const before = stored as KeyedRecord | undefined;
    const isSameKey = before && secretRefOf(list, before) === secretRefOf(list, record);
    return isSameKey && before.apiKey
      ? ({ ...record, apiKey: before.apiKey } as KeyedRecord)
      : record;
  }
  if (list === 'playlists') {
    const { trackIds = [] } = (stored ?? {}) as { trackIds?: string[] };
    return { ...record, trackIds } as Stamped;
  }
  const { mentions } = (stored ?? {}) as { mentions?: unknown };
  return mentions === undefined ? record : ({ ...record, mentions } as Stamped);
}
