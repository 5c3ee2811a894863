import { db } from './database';
import type { KvRecord, Time } from './types';

export const kvRecord = <T>(id: string, value: T, now: Time): KvRecord<T> => ({
  id,
  value,
  fetchedAt: now,
  createdAt: now,
  updatedAt: now,
});

export async function getKv<T = unknown>(id: string): Promise<KvRecord<T> | undefined> {
  return (await db.kv.get(id)) as KvRecord<T> | undefined;
}

/** `fetchedAt` is what readers of cached data hold against their own maximum age. */
export function putKv<T>(id: string, value: T, fetchedAt?: Time): Promise<KvRecord<T>> {
  return db.transaction('rw', db.kv, async () => write(id, value, await getKv(id), fetchedAt));
}

export const deleteKv = (id: string): Promise<void> => db.kv.delete(id);

/**
 * Read, change and write as one step, which no other tab can interleave. `change` is quick and
 * does not wait for anything; when it gives nothing, nothing is written.
 */
export function changeKv<T>(id: string, change: (value: T | undefined) => T): Promise<T>;
export function changeKv<T>(
  id: string,
  change: (value: T | undefined) => T | undefined,
): Promise<T | undefined>;
export function changeKv<T>(
  id: string,
  change: (value: T | undefined) => T | undefined,
): Promise<T | undefined> {
  return db.transaction('rw', db.kv, async () => {
    const stored = await getKv<T>(id);
    const value = change(stored?.value);
    if (value === undefined) return stored?.value;
    await write(id, value, stored);
    return value;
  });
}

async function write<T>(
  id: string,
  value: T,
  stored: KvRecord | undefined,
  fetchedAt?: Time,
): Promise<KvRecord<T>> {
  const fresh = kvRecord(id, value, Date.now());
  const record = {
    ...fresh,
    fetchedAt: fetchedAt ?? fresh.fetchedAt,
    createdAt: stored?.createdAt ?? fresh.createdAt,
  };
  await db.kv.put(record);
  return record;
}
