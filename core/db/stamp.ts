import type { Table } from 'dexie';
import { canonicalJsonNoStamps, newId } from '@/core/text';
import type { Stamped, Time } from './types';

/** A record as callers hand it in: without an id it is a new one. */
export type Draft<T extends Stamped> = Omit<T, keyof Stamped> & Partial<Stamped>;

/**
 * The time of an edit. It moves forward also where this device's clock is behind that of the last
 * one: of two edits of a record, the later has the later stamp.
 */
export const editTime = (former: { updatedAt?: Time } | undefined, now: Time = Date.now()): Time =>
  Math.max(now, (former?.updatedAt ?? 0) + 1);

export function stampRecord<T extends object>(
  record: T & Partial<Stamped>,
  now: Time = Date.now(),
): T & Stamped {
  return {
    ...record,
    id: record.id || newId(),
    createdAt: record.createdAt ?? now,
    updatedAt: editTime(record, now),
  };
}

export function putStamped<T extends Stamped>(
  table: Table<T, string>,
  record: Draft<T>,
): Promise<T> {
  return table.db.transaction('rw', table, async () => {
    const stored = record.id ? await table.get(record.id) : undefined;
    const updatedAt = Math.max(stored?.updatedAt ?? 0, record.updatedAt ?? 0);
    const stamped = stampRecord({ ...record, updatedAt }) as T;
    await table.put(stamped);
    return stamped;
  });
}

/** Whether two records differ in nothing but their time stamps. */
export const sameRecord = (a: object | undefined, b: object | undefined): boolean =>
  !!a && !!b && canonicalJsonNoStamps(a) === canonicalJsonNoStamps(b);
