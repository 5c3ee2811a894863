import type { Time } from '@/core/db';
import { dayMs } from '@/core/text';
import {
  type Deletions,
  deletionKey,
  type RemoteDoc,
  recordsOf,
  type SyncBase,
  syncedLists,
} from './types';

const rememberedMs = 90 * dayMs;

/** The later time of each deletion, but for those that are long past. */
export function gatherDeletions(
  now: Time,
  ...maps: readonly (Readonly<Deletions> | undefined)[]
): Deletions {
  const gathered: Deletions = {};
  for (const map of maps)
    for (const [key, at] of Object.entries(map ?? {}))
      if (Number.isFinite(at) && now - at <= rememberedMs)
        gathered[key] = Math.max(at, gathered[key] ?? 0);
  return gathered;
}

/**
 * What was deleted here since device and account last agreed, with the time at which it happened
 * where that was `noted`.
 */
export function newDeletions(
  base: Pick<SyncBase, 'stamps'> | undefined,
  local: RemoteDoc,
  now: Time,
  noted: Readonly<Deletions> = {},
): Deletions {
  const deletions: Deletions = {};
  for (const list of syncedLists) {
    const present = new Set(recordsOf(local, list).map(({ id }) => id));
    for (const id of Object.keys(base?.stamps[list] ?? {})) {
      const key = deletionKey(list, id);
      if (!present.has(id)) deletions[key] = noted[key] ?? now;
    }
  }
  return deletions;
}
