/*
 * Declares the tables of the app's IndexedDB database, with their keys and indexes, and makes the
 * one instance, `db`, that the page works with. The constructor lists the schema version by
 * version, and from this Dexie sets up the table properties. Before anything can read through
 * `db`, `completeWhenRead` hooks into its tables, so a damaged record is completed on its way out
 * and stays as it is on disk.
 */
import Dexie, { type Table } from 'dexie';
import { completeWhenRead } from './complete';
import type {
  AppSettings,
  BlobRecord,
  Brain,
  BreakRecord,
  Host,
  JournalEntry,
  KvRecord,
  ListenerProfile,
  ListItem,
  MemoryCard,
  PlaylistRecord,
  Station,
  SttProvider,
  Track,
  VoiceProvider,
} from './types';

const dbName = 'tembrel';

export class TembrelDatabase extends Dexie {
  declare readonly tracks: Table<Track, string>;
  declare readonly blobs: Table<BlobRecord, string>;
  declare readonly playlists: Table<PlaylistRecord, string>;
  declare readonly hosts: Table<Host, string>;
  declare readonly stations: Table<Station, string>;
  declare readonly brains: Table<Brain, string>;
  declare readonly voices: Table<VoiceProvider, string>;
  declare readonly sttProviders: Table<SttProvider, string>;
  declare readonly breaks: Table<BreakRecord, string>;
  declare readonly profile: Table<ListenerProfile, string>;
  declare readonly settings: Table<AppSettings, string>;
  declare readonly kv: Table<KvRecord, string>;
  declare readonly memories: Table<MemoryCard, string>;
  declare readonly journal: Table<JournalEntry, string>;
  declare readonly tracker: Table<ListItem, string>;

  constructor(name = dbName) {
    // The cache would copy the whole result of every live query.
    super(name, { cache: 'disabled' });
    // Each version names only the tables it adds; those of earlier versions stay. The first entry
    // is the primary key, the others are indexes: fields not listed are stored all the same, but
    // `where` can't find by them.
    this.version(1).stores({
      tracks: 'id, title, artist, album, source, addedAt, lastPlayedAt, [source+ref]',
      blobs: 'id',
      playlists: 'id, name, source, updatedAt',
      hosts: 'id, name, createdAt',
      stations: 'id, name, createdAt',
      brains: 'id, kind',
      voices: 'id, kind',
      breaks: 'id, stationId, at, [stationId+at]',
      profile: 'id',
      settings: 'id',
      kv: 'id, fetchedAt',
    });
    this.version(2).stores({
      memories: 'id, kind, updatedAt',
      journal: 'id, day, at, kind',
    });
    this.version(3).stores({ tracker: 'id, status, kind, key, updatedAt' });
    this.version(4).stores({ sttProviders: 'id, kind' });
  }
}

export const db = new TembrelDatabase();
// The hooks belong to this instance: another `TembrelDatabase` would read its records as stored.
completeWhenRead(db);
