/*
 * Writes a merged document into the local tables, in one transaction with the small record that
 * says what was agreed. A record is written or deleted only if the merge changed it and the table
 * still holds what the snapshot showed; otherwise its key goes back to the caller as left. Fields
 * that stay on the device, such as API keys, track ids and the server address, are taken from the
 * stored record. Playlists that are new to the device are noted for the sync of their songs.
 */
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
import { deletionKey, recordsOf, type SyncDoc, type SyncedList, syncedLists } from './types';

const byId = (records: readonly Stamped[]) => new Map(records.map((record) => [record.id, record]));

/**
 * Writes what the merge changed. Whatever the listener has changed since the snapshot was taken
 * stays as it is, for the next run to look at: gives the keys of such records. The small record goes
 * along: it says what the others build on from now on.
 */
export function applySyncDoc(
  merged: SyncDoc,
  snapshot: SyncDoc,
  { id, value }: { id: string; value: (left: readonly string[]) => unknown },
  writes: RunContext['writes'],
): Promise<string[]> {
  // Everything touched below has to be named here, db.kv too, as the small records are written in
  // the same transaction.
  const tables = [...Object.values(docTables), db.profile, db.settings, db.kv];
  return db.transaction('rw', tables, async () => {
    const left: string[] = [];
    for (const list of syncedLists)
      left.push(
        ...(await applyList(list, recordsOf(merged, list), recordsOf(snapshot, list), writes)),
      );
    const { profile, settings } = merged;
    if (profile && !sameContent(profile, snapshot.profile)) {
      // The table is read again inside the transaction, so an edit made since the snapshot is
      // noticed and kept.
      if (sameContent(await db.profile.get('me'), snapshot.profile)) {
        writes('profile', ['me']);
        await db.profile.put({ ...profile, id: 'me' });
      } else left.push('profile');
    }
    const stored = await db.settings.get('app');
    if (stored && settings && !sameContent(settings, snapshot.settings)) {
      if (sameContent(settingsToDoc(stored), snapshot.settings)) {
        writes('settings', ['app']);
        const { serverUrl } = stored;
        const written: AppSettings = { ...stored, ...settings, id: 'app' };
        // The server address is this device's own: whatever the merge brought is dropped, and the
        // stored one, if there is one, is put back.
        delete written.serverUrl;
        await db.settings.put({ ...written, ...(serverUrl !== undefined && { serverUrl }) });
      } else left.push('settings');
    }
    // It is built last because it depends on what was left, and commits together with the records:
    // a failure undoes both.
    const small = value(left);
    if (small) await putSmall(id, small);
    return left;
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
): Promise<string[]> {
  const before = byId(snapshot);
  const after = byId(merged);
  const changed = merged.filter((record) => {
    const known = before.get(record.id);
    // Being the same object settles it cheaply; contents are compared just for the rest.
    return known !== record && !(known && sameContent(known, record));
  });
  const dropped = snapshot.filter(({ id }) => !after.has(id)).map(({ id }) => id);
  const ids = [...changed.map(({ id }) => id), ...dropped];
  if (!ids.length) return [];
  const table = docTable(list);
  const stored = byId((await table.bulkGet(ids)).filter((record) => record !== undefined));
  // True while the table agrees with the snapshot. A record absent from both is new and may be
  // written; one in the snapshot that is missing from the table was deleted here meanwhile, and is
  // left.
  const isAsKnown = (id: string) => {
    const now = stored.get(id);
    const known = before.get(id);
    return now && known ? sameContent(toDoc(list, now), known) : !now && !known;
  };
  const gone = dropped.filter(isAsKnown);
  const written = changed.filter(({ id }) => isAsKnown(id));
  // Announced before the tables change, so that the sync does not take its own writes for the
  // listener's.
  writes(list, [...gone, ...written.map(({ id }) => id)]);
  if (list === 'playlists') await noteReturned(written.filter(({ id }) => !stored.has(id)));
  if (gone.length) await table.bulkDelete(gone);
  if (written.length)
    await table.bulkPut(written.map((record) => toStored(list, record, stored.get(record.id))));
  // The stored map was read before the writes, so this still judges the state the decisions were
  // based on.
  return ids.filter((id) => !isAsKnown(id)).map((id) => deletionKey(list, id));
}

const returnedId = 'sync:items:returned';

/** Their songs are not part of the document: they follow with the items. */
async function noteReturned(playlists: readonly Stamped[]): Promise<void> {
  if (!playlists.length) return;
  const known = await returnedPlaylists();
  // Added to the earlier ones without duplicates, as those may not have been fetched yet.
  await putSmall(returnedId, [...new Set([...known, ...playlists.map(({ id }) => id)])]);
}

/** Playlists that the document brought to this device since this was last asked. */
export async function returnedPlaylists(): Promise<string[]> {
  return ((await db.kv.get(returnedId))?.value ?? []) as string[];
}

export const forgetReturned = (): Promise<void> => db.kv.delete(returnedId);

/** The record of the document with what only this device knows of it. */
function toStored(list: SyncedList, record: Stamped, stored: Stamped | undefined): Stamped {
  if (isKeyedList(list)) {
    const before = stored as KeyedRecord | undefined;
    // An API key stays only while the record still refers to the same secret; after a change the
    // old key would belong to something else.
    const isSameKey = before && secretRefOf(list, before) === secretRefOf(list, record);
    return isSameKey && before.apiKey
      ? ({ ...record, apiKey: before.apiKey } as KeyedRecord)
      : record;
  }
  if (list === 'playlists') {
    // The document carries no track ids, so a known playlist keeps its own and a new one starts
    // empty.
    const { trackIds = [] } = (stored ?? {}) as { trackIds?: string[] };
    return { ...record, trackIds } as Stamped;
  }
  const { mentions } = (stored ?? {}) as { mentions?: unknown };
  return mentions === undefined ? record : ({ ...record, mentions } as Stamped);
}
