import type { Table, Transaction } from 'dexie';

/**
 * Tells which records of a table were written or deleted, in whichever tab. A record may still be
 * as before: a transaction that is part of a larger one can be undone after this was told.
 */
export function watchKeys(
  table: Table<{ id: string }, string>,
  onKeys: (keys: readonly string[]) => void,
): () => void {
  const tabs = new BroadcastChannel(`${table.db.name}:${table.name}`);
  tabs.onmessage = ({ data }) => onKeys(data);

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
  const changed = (_change: object, key: string, _record: unknown, transaction: Transaction) =>
    note(key, transaction);

  table.hook('creating', written);
  table.hook('updating', changed);
  table.hook('deleting', written);
  return () => {
    table.hook('creating').unsubscribe(written);
    table.hook('updating').unsubscribe(changed);
    table.hook('deleting').unsubscribe(written);
    tabs.close();
  };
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
