import {
  type Brain,
  db,
  getBlob,
  getSettings,
  type Host,
  type Replacement,
  replaceTables,
  saveBlob,
  type Track,
  withoutBuiltinBrain,
} from '@/core/db';
import { storageEstimate } from '@/core/platform';
import { isStorageFull } from '@/core/text';
import { inAccountLock } from '../sync/lock';
import {
  type AnyRecord,
  type BackupHeader,
  type BackupTable,
  backupFormat,
  backupTables,
  isOtherDevicesCover,
  outlivesImport,
  portable,
  storedSongId,
} from './contents';
import { type BackupLine, backupTexts, decodeStored, readBackup } from './readBackup';

interface Contents {
  tables: Record<BackupTable, AnyRecord[]>;
  /** The ids of songs and covers whose bytes are in the file. */
  files: Set<string>;
}

/**
 * Exchanges what this device holds for what the file holds, but for what ties the device to its
 * account. Until the last step nothing is gone, so an import that fails leaves all as it was.
 * `rest` is called once the file is known to be whole; afterwards the page has to start anew.
 */
export async function importBackup(
  file: Blob,
  { rest }: { rest?: () => Promise<void> } = {},
): Promise<BackupHeader> {
  const start = await file.slice(0, 4096).text();
  if (!start.includes(`"format":"${backupFormat}"`)) throw new Error(backupTexts.foreign);
  const stored = new NewFiles(await freeBytes());
  try {
    const { header, contents } = await readContents(file, stored);
    await rest?.();
    await inAccountLock(() => exchange(contents));
    return header;
  } catch (error) {
    await stored.remove();
    throw isStorageFull(error) ? new Error(backupTexts.noSpace) : error;
  }
}

async function readContents(file: Blob, stored: NewFiles) {
  const tables = Object.fromEntries(
    backupTables.map((name): [string, AnyRecord[]] => [name, []]),
  ) as Contents['tables'];
  const files = new Set<string>();
  const found: Record<string, number> = {};
  const header = await readBackup(file, async (line) => {
    const name = line.t === 'blob' ? 'blobs' : String(line.t);
    found[name] = (found[name] ?? 0) + 1;
    const record = withId(line.r);
    if (name === 'blobs') {
      if (isOtherDevicesCover(record.id)) return;
      await stored.add(record, line.b64);
      files.add(record.id);
    } else if (isBackupTable(name)) {
      const taken = portable(name, record, { keys: true });
      if (taken) tables[name].push(taken);
    }
  });
  for (const [name, count] of Object.entries(header.counts ?? {}))
    if (count !== (found[name] ?? 0)) throw new Error(backupTexts.damaged);
  return { header, contents: { tables, files } };
}

const isBackupTable = (name: string): name is BackupTable =>
  (backupTables as readonly string[]).includes(name);

function withId(record: BackupLine['r']): AnyRecord {
  if (typeof record?.id !== 'string' || !record.id) throw new Error(backupTexts.damaged);
  return record as AnyRecord;
}

async function freeBytes(): Promise<number> {
  const { quota, usage = 0 } = (await storageEstimate()) ?? {};
  return quota === undefined ? Number.POSITIVE_INFINITY : quota - usage;
}

/** Songs and covers go in one at a time, while the file is read; nothing shows them yet. */
class NewFiles {
  readonly #ids: string[] = [];
  #free: number;

  constructor(free: number) {
    this.#free = free;
  }

  async add({ id, mime }: AnyRecord, b64: Blob | undefined): Promise<void> {
    if (!b64) throw new Error(backupTexts.damaged);
    const present = await getBlob(id);
    const pieces: Blob[] = [];
    await decodeStored(b64, (bytes) => pieces.push(new Blob([bytes])));
    const blob = new Blob(pieces, { type: typeof mime === 'string' ? mime : '' });
    // What is here stays, unless the browser has lost it.
    if (present && (await isReadable(present.blob))) return;
    this.#free -= blob.size;
    if (this.#free < 0) throw new Error(backupTexts.noSpace);
    if (!present) this.#ids.push(id);
    await saveBlob(blob, id);
  }

  remove = () => db.blobs.bulkDelete(this.#ids);
}

const isReadable = (blob: Blob): Promise<boolean> =>
  blob
    .slice(0, 1)
    .arrayBuffer()
    .then(
      () => true,
      () => false,
    );

async function exchange({ tables, files }: Contents): Promise<void> {
  const { serverUrl } = await getSettings();
  const { hosts, brains } = withoutBuiltinBrain({
    hosts: tables.hosts as unknown as Host[],
    brains: tables.brains as unknown as Brain[],
  });
  // A backup without song files still lists the songs; those that are here play on.
  const songs = new Set((tables.tracks as unknown as Track[]).map(storedSongId));
  const settings: Replacement = tables.settings.length
    ? { records: tables.settings.map((record) => ({ ...record, serverUrl })) }
    : { records: [], stays: () => true };
  await replaceTables(
    new Map<string, Replacement>([
      ...backupTables.map((name): [string, Replacement] => [name, { records: tables[name] }]),
      ['hosts', { records: hosts }],
      ['brains', { records: brains }],
      ['settings', settings],
      ['kv', { records: tables.kv, stays: outlivesImport }],
      ['blobs', { records: [], stays: (id) => files.has(id) || songs.has(id) }],
    ]),
  );
}
