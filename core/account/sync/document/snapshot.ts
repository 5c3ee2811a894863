import {
  type AppSettings,
  type Brain,
  db,
  type ListItem,
  type PlaylistRecord,
  type Stamped,
} from '@/core/db';
import type { SyncDoc, SyncedList, SyncedRecords, SyncedSettings } from './types';

/** The kinds of records that hold a key, as references to it begin. */
const keyedLists = { brains: 'brain', voices: 'voice', sttProviders: 'stt' } as const;
export type KeyedList = keyof typeof keyedLists;

export const isKeyedList = (list: SyncedList): list is KeyedList => list in keyedLists;

export interface KeyedRecord extends Stamped {
  apiKey?: string;
  secretRef?: string;
  transport?: string;
}

/** Under which the server keeps the key of a record. */
export const secretRefOf = (list: KeyedList, { id, secretRef }: KeyedRecord): string =>
  secretRef || `${keyedLists[list]}:${id}`;

/** A key that the document only refers to. */
export interface FoundKey {
  list: KeyedList;
  id: string;
  ref: string;
  value: string;
}

export interface Snapshot {
  doc: SyncDoc;
  keys: FoundKey[];
}

const settingsKeys = [
  'theme',
  'activeStationId',
  'connections',
  'onboarded',
  'deviceChoices',
  'createdAt',
  'updatedAt',
] as const;

/** A stored record as it stands in the document; nothing for one that never travels. */
export function toDoc(list: SyncedList, record: Stamped): Stamped | undefined {
  if (isKeyedList(list)) {
    if (list === 'brains' && (record as Brain).kind === 'builtin') return undefined;
    const { apiKey, ...rest } = record as KeyedRecord;
    return apiKey ? ({ ...rest, secretRef: secretRefOf(list, rest) } as KeyedRecord) : rest;
  }
  if (list === 'playlists') {
    const { trackIds: _, ...rest } = record as PlaylistRecord;
    return rest;
  }
  if (list === 'tracker') {
    // Counted on each device, for its own hosts.
    const { mentions: _, ...rest } = record as ListItem;
    return rest;
  }
  return record;
}

export function settingsToDoc(settings: AppSettings): SyncedSettings {
  const present = settingsKeys.filter((key) => settings[key] !== undefined);
  return Object.fromEntries(present.map((key) => [key, settings[key]]));
}

export const docTables = {
  hosts: db.hosts,
  stations: db.stations,
  brains: db.brains,
  voices: db.voices,
  sttProviders: db.sttProviders,
  playlists: db.playlists,
  memories: db.memories,
  tracker: db.tracker,
} as const;

export const docTable = (list: SyncedList) => db.table<Stamped, string>(list);

/** This device's records as a document, all as of one moment. */
export function docSnapshot(): Promise<Snapshot> {
  const tables = [...Object.values(docTables), db.profile, db.settings];
  return db.transaction('r', tables, async () => {
    const keys: FoundKey[] = [];
    const lists: Record<string, Stamped[]> = {};
    for (const list of Object.keys(docTables) as SyncedList[]) {
      const records = await docTable(list).toArray();
      lists[list] = records.flatMap((record) => toDoc(list, record) ?? []);
      if (!isKeyedList(list)) continue;
      for (const record of records as KeyedRecord[])
        if (record.apiKey)
          keys.push({
            list,
            id: record.id,
            ref: secretRefOf(list, record),
            value: record.apiKey,
          });
    }
    const profile = await db.profile.get('me');
    const settings = await db.settings.get('app');
    const doc: SyncDoc = {
      ...(lists as unknown as SyncedRecords),
      ...(profile && { profile }),
      ...(settings && { settings: settingsToDoc(settings) }),
      deleted: {},
    };
    return { doc, keys };
  });
}
