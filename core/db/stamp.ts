import type { Table } from 'dexie';
import { canonicalJsonNoStamps, newId } from '@/core/text';
import type { Stamped, Time } from './types';

/** A record as callers hand it in: without an id it is a new one. */
export type Draft<T extends Stamped> = Omit<T, keyof Stamped> & Partial<Stamped>;

export function stampRecord<T extends object>(
  record: T & Partial<Stamped>,
  now: Time = Date.now(),
): T & Stamped {
  return {
    ...record,
    id: record.id || newId(),
    createdAt: record.createdAt ?? now,
    updatedAt: now,
  };
}

export async function putStamped<T extends Stamped>(
  table: Table<T, string>,
  record: Draft<T>,
): Promise<T> {
  const stamped = stampRecord(record) as T;
  await table.put(stamped);
  return stamped;
}

/** Whether two records differ in nothing but their time stamps. */
export const sameRecord = (a: object | undefined, b: object | undefined): boolean =>
  !!a && !!b && canonicalJsonNoStamps(a) === canonicalJsonNoStamps(b);
