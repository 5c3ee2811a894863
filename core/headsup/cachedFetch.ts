import { getKv, type KvRecord, putKv } from '@/core/db';
import { withFallback } from '@/core/flow';
import { perAccount } from '@/core/server';
import { errorMessage } from '@/core/text';

export interface SourceStatus {
  /** When the last good value was read. */
  fetchedAt?: number;
  triedAt?: number;
  /** Why the last try failed. */
  error?: string;
}

export interface CachedValue<Value> {
  /** Missing when there never was one. */
  value?: Value;
  fetchedAt?: number;
  /** An old value, because the refresh failed. */
  stale: boolean;
  error?: string;
}

/** Most sources are read by the account server, under the same keys for every account. */
const sources = perAccount(() => ({
  statuses: new Map<string, SourceStatus>(),
  running: new Map<string, Promise<CachedValue<unknown>>>(),
}));

const stored = <Value>(key: string): Promise<KvRecord<Value> | undefined> =>
  getKv<Value>(key).catch(() => undefined);

/** How the last try to read a source went. */
export async function sourceStatus(key: string): Promise<SourceStatus> {
  return sources().statuses.get(key) ?? { fetchedAt: (await stored(key))?.fetchedAt };
}

export const forgetStatus = (key: string): void => void sources().statuses.delete(key);

/** The kept value while it is young enough, else a new one; the last good one when that fails. */
export async function cachedFetch<Value>(
  key: string,
  maxAgeMs: number,
  loader: () => Promise<Value>,
  now = Date.now(),
): Promise<CachedValue<Value>> {
  const record = await stored<Value>(key);
  if (record && now - record.fetchedAt < maxAgeMs)
    return { value: record.value, fetchedAt: record.fetchedAt, stale: false };
  const { running } = sources();
  // A source slower than a break's patience is still on its way when the next one asks.
  const sharing = maxAgeMs > 0 ? running.get(key) : undefined;
  if (sharing) return sharing as Promise<CachedValue<Value>>;
  const loading = load(key, loader, record, now).finally(() => {
    if (running.get(key) === loading) running.delete(key);
  });
  running.set(key, loading);
  return loading;
}

async function load<Value>(
  key: string,
  loader: () => Promise<Value>,
  record: KvRecord<Value> | undefined,
  now: number,
): Promise<CachedValue<Value>> {
  const { statuses } = sources();
  try {
    const value = await loader();
    await putKv(key, value, now).catch(() => {});
    statuses.set(key, { fetchedAt: now, triedAt: now });
    return { value, fetchedAt: now, stale: false };
  } catch (reason) {
    const error = errorMessage(reason);
    const fetchedAt = record?.fetchedAt;
    statuses.set(key, { fetchedAt, error, triedAt: now });
    return { value: record?.value, fetchedAt, stale: true, error };
  }
}

/** The result when it comes in time; a late one goes on and fills its cache. */
export const withinBudget = <Value>(
  result: Promise<Value>,
  budgetMs: number,
): Promise<Value | undefined> =>
  withFallback(
    result.catch(() => undefined),
    budgetMs,
    undefined,
  );
