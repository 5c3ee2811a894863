import { batches } from '@/core/flow';
import { db } from './database';

export interface Replacement {
  records: readonly { id: string }[];
  /** Which of the present records outlive the exchange; none without it. */
  stays?: (id: string) => boolean;
}

/** As many at a time as the page doesn't feel. */
const batchSize = 500;

/**
 * Exchanges whole tables: all of it happens, or nothing. No watcher is told, since this is not the
 * listener deleting one thing after another; the page has to start anew afterwards.
 */
export async function replaceTables(tables: ReadonlyMap<string, Replacement>): Promise<void> {
  const transaction = db.backendDB().transaction([...tables.keys()], 'readwrite');
  const finished = new Promise<void>((resolve, reject) => {
    transaction.oncomplete = () => resolve();
    transaction.onabort = () => reject(transaction.error ?? new Error('Nothing was replaced'));
  });
  const answer = <T>(request: IDBRequest<T>) =>
    Promise.race([
      new Promise<T>((resolve) => {
        request.onsuccess = () => resolve(request.result);
      }),
      // It fails with the transaction.
      finished.then(() => request.result),
    ]);
  try {
    for (const [name, { records, stays }] of tables) {
      const store = transaction.objectStore(name);
      const left = new Map(records.map((record) => [record.id, record]));
      // Emptying the table first would make every write after it slower.
      for (const id of (await answer(store.getAllKeys())) as string[])
        if (!left.has(id) && !stays?.(id)) store.delete(id);
      // Much of a device's own backup is still there: reading it takes a tenth of writing it.
      for (let after = '', more = left.size > 0; more; ) {
        const range = IDBKeyRange.lowerBound(after, true);
        const present: Replacement['records'] = await answer(store.getAll(range, batchSize));
        for (const record of present)
          if (isSame(record, left.get(record.id))) left.delete(record.id);
        after = present.at(-1)?.id ?? '';
        more = present.length === batchSize;
      }
      for (const some of batches([...left.values()], batchSize)) {
        const puts = some.map((record) => store.put(record));
        await Promise.all(puts.slice(-1).map(answer));
      }
    }
  } catch (error) {
    // Already over when it failed by itself.
    if (!transaction.error) transaction.abort();
    await finished.catch(() => {});
    throw error;
  }
  return finished;
}

const isSame = (a: object, b: object | undefined) => JSON.stringify(a) === JSON.stringify(b);
