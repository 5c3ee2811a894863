import { db, type Track } from '@/core/db';

/** In the order of the file; what is stored beside them, songs and covers, comes last. */
export const backupTables = [
  'hosts',
  'stations',
  'brains',
  'voices',
  'sttProviders',
  'playlists',
  'tracks',
  'breaks',
  'profile',
  'settings',
  'kv',
  'memories',
  'journal',
  'tracker',
] as const;

export type BackupTable = (typeof backupTables)[number];

/** Songs too, when the listener asks for them. */
export interface BackupIncludes {
  songs: boolean;
  keys: boolean;
}

export interface BackupHeader {
  format: string;
  version: number;
  exportedAt?: string;
  app?: string;
  includes?: Partial<BackupIncludes>;
  /** Records by table, "blobs" among them. */
  counts?: Record<string, number | undefined>;
}

export const backupFormat = 'tembrel-backup';
export const backupVersion = 1;

export type AnyRecord = Record<string, unknown> & { id: string };

const startsWith = (prefixes: readonly string[]) => (id: string) =>
  prefixes.some((prefix) => id.startsWith(prefix));

/**
 * What ties a device to its account, to its linked devices and to its folders. It is worth nothing
 * elsewhere, and a stranger's file must not bring any.
 */
const isDeviceState = startsWith([
  'api:session',
  'sync:',
  'auth:',
  'account:',
  'devices:',
  // The handles of folders don't survive as text.
  'devicemusic:webRoots',
]);

/** What of this device outlives an import; the sync begins afresh. */
export const outlivesImport = startsWith([
  'api:session',
  'auth:',
  'devices:identity',
  'devices:key',
  'devicemusic:webRoots',
  // Without its mark an older database would be moved in once more, over what was imported.
  'migration:',
]);

const signInRecords = new Set(['spotify:tokens', 'spotify:pending', 'subsonic:auth']);

export const isOtherDevicesCover = startsWith(['rart-']);

/** The record as it may travel in a file; nothing when it has to stay behind. */
export function portable(
  table: BackupTable,
  record: AnyRecord,
  { keys }: Pick<BackupIncludes, 'keys'>,
): AnyRecord | undefined {
  switch (table) {
    case 'kv':
      return isDeviceState(record.id) || (!keys && signInRecords.has(record.id))
        ? undefined
        : record;
    case 'tracks':
      return record.source === 'remote' ? undefined : record;
    case 'settings':
      // A session must never follow an address out of a file.
      return { ...record, serverUrl: undefined };
    case 'brains':
    case 'voices':
    case 'sttProviders':
      return keys ? record : { ...record, apiKey: undefined };
    default:
      return record;
  }
}

export const tableOf = (name: BackupTable) => db.table<AnyRecord, string>(name);

/** The id under which a song's own bytes are stored. */
export const storedSongId = ({ source, ref }: Pick<Track, 'source' | 'ref'>): string | undefined =>
  source === 'local' ? ref : undefined;
