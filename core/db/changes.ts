import type { Table, Transaction } from 'dexie';

type Records = Table<{ id: string }, string>;
type Told = (keys: readonly string[]) => void;

const channelOf = ({ db, name }: Records) => `${db.name}:${name}`;
/** Who watches a table in this tab. */
const watchers = new Map<string, Set<Told>>();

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
  const channel = channelOf(table);
  const tabs = new BroadcastChannel(channel);
  tabs.onmessage = ({ data }) => onKeys(data);
  const here = watchers.get(channel) ?? new Set();
  watchers.set(channel, here.add(onKeys));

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
    tabs.close();
  };
}

/**
 * Writes past the database library, which takes a dozen times as long for thousands of records.
 * Only who watches the table's keys hears of it.
 */
async function writeMany(
  table: Records,
  keys: readonly string[],
  steps: Iterable<(store: IDBObjectStore) => void>,
): Promise<void> {
  await table.db.transaction('rw', table, async (transaction) => {
    for (const step of steps) {
      step(transaction.idbtrans.objectStore(table.name));
      // The transaction lasts until that is done. No record has this id: to find one would take longer.
      await table.get('');
    }
    transaction.on('complete', () => {
      for (const told of watchers.get(channelOf(table)) ?? []) told(keys);
      const tabs = new BroadcastChannel(channelOf(table));
      tabs.postMessage(keys);
      tabs.close();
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
    for (let at = 0; at < records.length; at += putAtOnce)
      yield (store: IDBObjectStore) => {
        for (const record of records.slice(at, at + putAtOnce)) store.put(record);
      };
  };
  await writeMany(table as unknown as Records, keys, steps());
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
  await writeMany(table, keys, [
    (store) => store.delete(IDBKeyRange.bound(prefix, `${prefix}\uffff`)),
  ]);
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
