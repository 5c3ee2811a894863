import {
  type Brain,
  db,
  getSettings,
  type Host,
  type Replacement,
  replaceTables,
  saveBlob,
  type Track,
  withoutBuiltinBrain,
} from '@/core/db';
import { storageEstimate } from '@/core/platform';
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
  header: BackupHeader;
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
  const present = new Set(await db.blobs.toCollection().primaryKeys());
  const contents = await checkBackup(file, present);
  await rest?.();
  try {
    await storeFiles(file);
    await exchange(contents);
  } catch (error) {
    await db.blobs.bulkDelete([...contents.files].filter((id) => !present.has(id)));
    throw error;
  }
  return contents.header;
}

async function checkBackup(file: Blob, present: ReadonlySet<string>): Promise<Contents> {
  const tables = Object.fromEntries(
    backupTables.map((name): [string, AnyRecord[]] => [name, []]),
  ) as Contents['tables'];
  const files = new Set<string>();
  const found: Record<string, number> = {};
  let newBytes = 0;
  const header = await readBackup(file, async (line) => {
    const name = line.t === 'blob' ? 'blobs' : String(line.t);
    found[name] = (found[name] ?? 0) + 1;
    if (line.t === 'blob') {
      const { id, b64 } = storedFile(line);
      await decodeStored(b64, () => {});
      if (isOtherDevicesCover(id)) return;
      files.add(id);
      if (!present.has(id)) newBytes += b64.size;
    } else if (isBackupTable(name)) {
      const record = portable(name, withId(line.r), { keys: true });
      if (record) tables[name].push(record);
    }
  });
  for (const [name, count] of Object.entries(header.counts ?? {}))
    if (count !== (found[name] ?? 0)) throw new Error(backupTexts.damaged);
  await checkSpace(newBytes);
  return { header, tables, files };
}

const isBackupTable = (name: string): name is BackupTable =>
  (backupTables as readonly string[]).includes(name);

function withId(record: BackupLine['r']): AnyRecord {
  if (typeof record?.id !== 'string' || !record.id) throw new Error(backupTexts.damaged);
  return record as AnyRecord;
}

function storedFile({ r, b64 }: BackupLine) {
  const { id, mime } = withId(r);
  if (!b64) throw new Error(backupTexts.damaged);
  return { id, b64, mime: typeof mime === 'string' ? mime : '' };
}

async function checkSpace(bytes: number): Promise<void> {
  const { quota, usage = 0 } = (await storageEstimate()) ?? {};
  if (quota !== undefined && bytes > quota - usage) throw new Error(backupTexts.noSpace);
}

/** Songs and covers go in first, one at a time; nothing shows them yet. */
async function storeFiles(file: Blob): Promise<void> {
  await readBackup(file, async (line) => {
    if (line.t !== 'blob') return;
    const { id, b64, mime } = storedFile(line);
    if (isOtherDevicesCover(id)) return;
    const pieces: Blob[] = [];
    await decodeStored(b64, (bytes) => pieces.push(new Blob([bytes])));
    await saveBlob(new Blob(pieces, { type: mime }), id);
  });
}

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
