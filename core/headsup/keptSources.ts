import { db, getKv } from '@/core/db';

/**
 * Changes a source's kept value without making it look fresh: the next break still asks the source
 * when its time has come.
 */
export async function updateCachedKv<Value>(
  key: string,
  change: (value: Value) => Value,
): Promise<void> {
  await db
    .transaction('rw', db.kv, async () => {
      const record = await getKv<Value>(key);
      if (record?.value === undefined) return;
      await db.kv.put({ ...record, value: change(record.value), updatedAt: Date.now() });
    })
    .catch(() => {});
}

/** A source's kept value while it is young enough to tell what changed since. */
export async function recentValue<Value>(
  key: string,
  maxAgeMs: number,
  now: number,
): Promise<{ value: Value; fetchedAt: number } | undefined> {
  const record = await getKv<Value>(key).catch(() => undefined);
  return record?.value !== undefined && now - record.fetchedAt < maxAgeMs ? record : undefined;
}
