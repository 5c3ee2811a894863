/*
 * Copies the tables of the formerly named database into the present one, replacing the old name
 * inside certain fields, and then has the old database deleted. moveFormerDatabase decides whether
 * to copy, copyTables moves the records in batches, and rewriteFormerRecord applies the rules in
 * `rewrites`. The mark is put only after copyTables has finished, so a copy that fails leaves both
 * the old data and the chance to start over.
 */
import Dexie from 'dexie';
import { batches } from '@/core/flow';
import type { TembrelDatabase } from './database';
import { kvRecord } from './kv';
import type { Stamped, Time } from './types';

const formerName = 'quenlo';
const copiedMark = 'migration:legacy-db';
const movedTables = [
  'tracks',
  'blobs',
  'playlists',
  'hosts',
  'stations',
  'brains',
  'voices',
  'breaks',
  'profile',
  'settings',
  'kv',
];
/** Few at a time, since `blobs` holds whole songs. */
const batchSize = 20;

/**
 * Brings over the data of the product's former name, once. Without the mark the copy starts from
 * the beginning, replacing what an interrupted one left.
 */
export async function moveFormerDatabase(into: TembrelDatabase): Promise<boolean> {
  const now = Date.now();
  if (!(await Dexie.exists(formerName))) return false;
  if (!(await into.kv.get(copiedMark))) {
    await copyTables(into, now);
    await into.kv.put(kvRecord(copiedMark, true, now));
  }
  // Another tab may still hold it, for hours; then the next start deletes it.
  Dexie.delete(formerName).catch((error) => console.warn('[tembrel] former data', error));
  // True also when the mark was there already and only the deletion remained; that deletion is not
  // awaited.
  return true;
}

async function copyTables(into: TembrelDatabase, now: Time): Promise<void> {
  // No schema: the former database may carry any version, and is only read.
  const former = await new Dexie(formerName).open();
  try {
    const present = new Set(former.tables.map((table) => table.name));
    for (const table of movedTables.filter((one) => present.has(one))) {
      // Only keys are read for the whole table; the records themselves are in memory one batch at
      // a time.
      const keys = await former.table(table).toCollection().primaryKeys();
      for (const some of batches(keys, batchSize)) {
        const records: (Stamped | undefined)[] = await former.table(table).bulkGet(some);
        // bulkGet gives undefined for a key whose record has gone since the keys were read.
        const found = records.filter((record) => record !== undefined);
        await into.table(table).bulkPut(found.map((one) => rewriteFormerRecord(table, one, now)));
      }
    }
  } finally {
    former.close();
  }
}

type Rewrite = (value: unknown, record: Record<string, unknown>) => unknown;

const swapId: Rewrite = (value) => (value === formerName ? 'tembrel' : value);
const swapWord: Rewrite = (value) =>
  typeof value === 'string' ? value.replace(/\bQuenlo\b/g, 'Tembrel') : value;
const each =
  (rewrite: Rewrite): Rewrite =>
  (value, record) =>
    Array.isArray(value) ? value.map((one) => rewrite(one, record)) : value;

const rewrites: Record<string, Record<string, Rewrite>> = {
  brains: {
    kind: swapId,
    preset: swapId,
    // `record` is the untouched copy, so `kind` still reads as the former name here although its
    // own rule comes first.
    model: (value, record) => (record.kind === formerName ? swapId(value, record) : value),
    name: swapWord,
  },
  voices: { kind: swapId, preset: swapId, name: swapWord },
  stations: { name: swapWord, description: swapWord },
  hosts: {
    tagline: swapWord,
    personality: swapWord,
    style: swapWord,
    catchphrases: each(swapWord),
  },
  breaks: {
    lines: each((line, record) =>
      line && typeof line === 'object' && 'text' in line
        ? { ...line, text: swapWord(line.text, record) }
        : line,
    ),
  },
};

function rewriteFormerRecord<T extends Partial<Stamped>>(table: string, record: T, now: Time): T {
  const fields: Record<string, unknown> = { ...record };
  // Compared as JSON, since `each` returns a new array even when no element changed. A record
  // without changes keeps its stamp.
  const changed = Object.entries(rewrites[table] ?? {}).flatMap(([field, rewrite]) => {
    if (!(field in record)) return [];
    const value = rewrite(fields[field], fields);
    return JSON.stringify(value) === JSON.stringify(fields[field]) ? [] : [[field, value]];
  });
  if (!changed.length) return record;
  // Never moves the stamp back: with `now` 1000, a stored 1500 stays 1500, and a missing one
  // becomes 1000.
  const updatedAt = Math.max(now, Number(record.updatedAt) || 0);
  return { ...record, ...Object.fromEntries(changed), updatedAt };
}
