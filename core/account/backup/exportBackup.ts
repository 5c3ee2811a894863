/*
 * Builds the backup out of pieces: records first, then stored files, and the header last, because
 * its counts are known only once everything has been read. `portable` decides what of a record may
 * travel, and the tracks met on the way tell which blobs are songs. The lines gather in a
 * `TextFile` and are joined into one Blob at the end.
 */
import { db, type Track } from '@/core/db';
import { breather } from '@/core/flow';
import { base64Encode } from '@/core/platform';
import {
  type AnyRecord,
  type BackupIncludes,
  backupFormat,
  backupTables,
  backupVersion,
  isOtherDevicesCover,
  portable,
  storedSongId,
  tableOf,
} from './contents';
import { TextFile } from './textFile';

export interface BackupOptions extends BackupIncludes {
  appVersion: string;
}

const batchSize = 500;
/** A multiple of 3, so that the pieces join without fill in between. */
const sliceBytes = 3 * 256 * 1024;

/** Everything this device holds as one JSON document, a record a line. */
export async function exportBackup({ keys, songs, appVersion }: BackupOptions) {
  const now = new Date().toISOString();
  const lines = new TextFile();
  const counts: Record<string, number> = {};
  const songFiles = new Set<string>();
  const breathe = breather();

  for (const table of backupTables) {
    counts[table] = 0;
    for await (const record of recordsOf(table)) {
      await breathe();
      const written = portable(table, record, { keys });
      if (!written) continue;
      // All tables are read before the blobs, so this set is complete when the loop below asks
      // whether a blob is a song.
      const songFile = table === 'tracks' && storedSongId(record as unknown as Track);
      if (songFile) songFiles.add(songFile);
      lines.add(separator(lines), JSON.stringify({ t: table, r: written }));
      counts[table]++;
    }
  }

  counts.blobs = 0;
  for (const id of await db.blobs.toCollection().primaryKeys()) {
    if (isOtherDevicesCover(id) || (!songs && songFiles.has(id))) continue;
    const line = await storedFileLine(id);
    if (!line) continue;
    lines.add(separator(lines), line);
    counts.blobs++;
  }

  const header = {
    format: backupFormat,
    version: backupVersion,
    exportedAt: now,
    app: appVersion,
    includes: { songs, keys },
    counts,
  };
  // Without its closing brace the header stays open for `records`; the `]}` at the end closes
  // both.
  const start = `${JSON.stringify(header).slice(0, -1)},"records":[\n`;
  const file = new Blob([start, ...lines.parts(), '\n]}\n'], { type: 'application/json' });
  return { file, name: `${backupFormat}-${now.slice(0, 10)}.json`, counts };
}

const separator = (lines: TextFile) => (lines.empty ? '' : ',\n');

async function* recordsOf(name: (typeof backupTables)[number]): AsyncGenerator<AnyRecord> {
  const table = tableOf(name);
  let batch = await table.orderBy(':id').limit(batchSize).toArray();
  while (batch.length) {
    yield* batch;
    const last = batch[batch.length - 1]?.id ?? '';
    // `above` leaves out the last id already given, so no record comes twice. Reading in batches
    // holds no transaction open while the caller pauses between records.
    batch = await table.where(':id').above(last).limit(batchSize).toArray();
  }
}

/** One that the browser can't read any more costs the backup itself only. */
async function storedFileLine(id: string): Promise<Blob | undefined> {
  try {
    const record = await db.blobs.get(id);
    if (!record) return undefined;
    const { blob, ...rest } = record;
    const line = new TextFile();
    line.add(`${JSON.stringify({ t: 'blob', r: rest }).slice(0, -1)},"b64":"`);
    // A full slice of 786,432 bytes becomes 1,048,576 characters without padding; only the last
    // one may end in `=`.
    for (let at = 0; at < blob.size; at += sliceBytes) {
      const slice = await blob.slice(at, at + sliceBytes).arrayBuffer();
      line.add(base64Encode(new Uint8Array(slice)));
    }
    line.add('"}');
    // The line is handed over only when whole, so a read that fails midway leaves no half record
    // in the file.
    return new Blob(line.parts());
  } catch (error) {
    console.warn('[tembrel] backup left out a file that cannot be read', id, error);
    return undefined;
  }
}
