import type { Table, Transaction } from 'dexie';
import { batches } from '@/core/flow';

type Records = Table<{ id: string }, string>;
/** Where the records come along, they are as written here; those that are missing were deleted. */
type Told = (keys: readonly string[], written?: readonly { id: string }[]) => void;

/** Who watches a table in this tab, and its line to the other tabs. */
interface Watched {
  here: Set<Told>;
  tabs: BroadcastChannel;
}
const watched = new WeakMap<object, Map<string, Watched>>();

const watchedOf = ({ db, name }: Records): Watched | undefined => watched.get(db)?.get(name);

/** One line for all who watch the table: those of one tab would hear each other on lines of their own. */
function watchedFrom(table: Records): Watched {
  const { db, name } = table;
  const known = watchedOf(table);
  if (known) return known;
  const here = new Set<Told>();
  const tabs = new BroadcastChannel(`${db.name}:${name}`);
  tabs.onmessage = ({ data }) => {
    for (const told of [...here]) told(data);
  };
  const tables = watched.get(db) ?? new Map<string, Watched>();
  watched.set(db, tables.set(name, { here, tabs }));
  return { here, tabs };
}

/**
 * Tells which records of a table were written or deleted, in whichever tab. A record may still be
 * as before: a transaction that is part of a larger one can be undone after this was told. Where this
 * tab changes nothing but the `ignored` fields, it is not told of.
 */
export function watchKeys(
  table: Records,
  onKeys: Told,
  ignored: readonly string[] = [],
): () => void {
  const { here, tabs } = watchedFrom(table);
  here.add(onKeys);

  const touched = new WeakMap<Transaction, Set<string>>();
  const note = (key: string, transaction: Transaction) => {
    const known = touched.get(transaction);
    if (known) return void known.add(key);
    const keys = new Set([key]);
    touched.set(transaction, keys);
    transaction.on('complete', () => {
      onKeys([...keys]);
      tabs.postMessage([...keys]);
    });
  };
  const written = (key: string, _record: unknown, transaction: Transaction) =>
    note(key, transaction);
  const changed = (change: object, key: string, _record: unknown, transaction: Transaction) => {
    const fields = Object.keys(change);
    if (!fields.length || fields.some((field) => !ignored.includes(field))) note(key, transaction);
  };

  table.hook('creating', written);
  table.hook('updating', changed);
  table.hook('deleting', written);
  return () => {
    table.hook('creating').unsubscribe(written);
    table.hook('updating').unsubscribe(changed);
    table.hook('deleting').unsubscribe(written);
    here.delete(onKeys);
    if (here.size) return;
    tabs.close();
    watched.get(table.db)?.delete(table.name);
  };
}

/** Also where nobody watches here. */
function tellTabs(table: Records, keys: readonly string[]): void {
  const known = watchedOf(table)?.tabs;
  const tabs = known ?? new BroadcastChannel(`${table.db.name}:${table.name}`);
  tabs.postMessage(keys);
  if (!known) tabs.close();
}

/**
 * Writes past the database library, which takes a dozen times as long for thousands of records.
 * Only who watches the table's keys hears of it.
 */
async function writeMany(
  table: Records,
  keys: readonly string[],
  steps: Iterable<(store: IDBObjectStore) => void>,
  written: readonly { id: string }[],
): Promise<void> {
  await table.db.transaction('rw', table, async (transaction) => {
    for (const step of steps) {
      step(transaction.idbtrans.objectStore(table.name));
      // The transaction lasts until that is done. No record has this id: to find one would take longer.
      await table.get('');
    }
    let whole = transaction;
    while (whole.parent) whole = whole.parent;
    whole.on('complete', () => {
      for (const told of [...(watchedOf(table)?.here ?? [])]) told(keys, written);
      tellTabs(table, keys);
    });
  });
}

/** Few enough that the page answers in between. */
const putAtOnce = 200;

/** Writes many whole records, within the running transaction if there is one. */
export async function putMany<Stored extends { id: string }>(
  table: Table<Stored, string>,
  records: readonly Stored[],
): Promise<void> {
  if (!records.length) return;
  const keys = records.map(({ id }) => id);
  const steps = function* () {
    for (const some of batches(records, putAtOnce))
      yield (store: IDBObjectStore) => {
        for (const record of some) store.put(record);
      };
  };
  await writeMany(table as unknown as Records, keys, steps(), records);
}

/**
 * Deletes all records whose ids begin so, within the running transaction if there is one. Who has
 * heard of all of them gives their ids, which take as long to read as the records to delete.
 */
export async function deleteByPrefix(
  table: Records,
  prefix: string,
  known?: readonly string[],
): Promise<void> {
  const keys = known ?? (await table.where(':id').startsWith(prefix).primaryKeys());
  const remove = (store: IDBObjectStore) =>
    void store.delete(IDBKeyRange.bound(prefix, `${prefix}\uffff`));
  await writeMany(table, keys, [remove], []);
}

/** Hands over the records that this tab deleted, as they were. */
export function watchDeleted<T extends { id: string }>(
  table: Table<T, string>,
  onDeleted: (records: readonly T[]) => void,
): () => void {
  const deleted = new WeakMap<Transaction, T[]>();
  const note = (_key: string, record: T, transaction: Transaction) => {
    const known = deleted.get(transaction);
    if (known) return void known.push(record);
    const records = [record];
    deleted.set(transaction, records);
    transaction.on('complete', () => onDeleted(records));
  };
  table.hook('deleting', note);
  return () => table.hook('deleting').unsubscribe(note);
}
