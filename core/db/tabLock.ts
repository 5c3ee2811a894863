import { sleep } from '@/core/flow';
import { randomId } from '@/core/text';
import { db } from './database';
import { changeKv } from './kv';

/** A tab that was closed in the middle holds nobody up for longer. */
const leaseMs = 20_000;
const askAgainMs = 250;

interface Lease {
  holder: string;
  until: number;
}

/** Runs the work when no other tab runs work of that name. The signal ends the waiting only. */
export type TabLock = <Result>(
  work: () => Promise<Result>,
  signal?: AbortSignal,
) => Promise<Result>;

export const tabLock =
  (name: string, leaseId = `${name}:lease`): TabLock =>
  async (work, signal) => {
    const locks = globalThis.navigator?.locks as LockManager | undefined;
    // Only pages with https have them.
    return locks
      ? await locks.request(`tembrel:${name}`, { ...(signal && { signal }) }, work)
      : await withLease(leaseId, work, signal);
  };

async function withLease<Result>(
  leaseId: string,
  work: () => Promise<Result>,
  signal?: AbortSignal,
): Promise<Result> {
  const holder = randomId(12);
  const hold = async () => {
    const now = Date.now();
    const lease = await changeKv<Lease>(leaseId, (held) =>
      held && held.holder !== holder && held.until > now && held.until <= now + leaseMs
        ? undefined
        : { holder, until: now + leaseMs },
    );
    return lease?.holder === holder;
  };
  while (!(await hold())) {
    await sleep(askAgainMs, signal);
    signal?.throwIfAborted();
  }
  const renewal = setInterval(() => void hold().catch(() => {}), leaseMs / 4);
  try {
    return await work();
  } finally {
    clearInterval(renewal);
    await db.kv
      .where('id')
      .equals(leaseId)
      .filter(({ value }) => (value as Lease).holder === holder)
      .delete()
      .catch(() => {});
  }
}
