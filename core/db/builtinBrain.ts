import type { TembrelDatabase } from './database';
import { kvRecord } from './kv';
import type { Brain, Host, Time } from './types';

/** The scripted fallback, a brain that is never stored; "builtin" is its former id. */
export const scriptedBrainId = 'fallback';

const formerId = 'builtin';
const retiredMark = 'migrate:no-builtin-brain';

type BrainFacts = Pick<Brain, 'id' | 'kind'>;

const builtinIds = (brains: readonly BrainFacts[]) =>
  new Set(
    brains.filter(({ id, kind }) => kind === 'builtin' || id === formerId).map(({ id }) => id),
  ).add(formerId);

const isOn = (host: Pick<Host, 'brainId'>, ids: Set<string>) =>
  host.brainId !== null && (!host.brainId || ids.has(host.brainId));

/** Moves hosts off the retired brain, once (or again with `force`); resolves to their number. */
export async function migrateNoBuiltinBrain(
  database: TembrelDatabase,
  now: Time = Date.now(),
  { force = false } = {},
): Promise<number> {
  const { hosts, brains, kv } = database;
  if (!force && (await kv.get(retiredMark))) return 0;
  return database.transaction('rw', hosts, brains, kv, async () => {
    const stored = await brains.toArray();
    const ids = builtinIds(stored);
    const moved = await hosts
      .filter((host) => isOn(host, ids))
      .modify((host) => {
        host.brainId = null;
      });
    const retired = stored.filter(({ id }) => ids.has(id)).map(({ id }) => id);
    await brains.bulkDelete(retired);
    await kv.put(kvRecord(retiredMark, { hosts: moved, brains: retired.length }, now));
    return moved;
  });
}

/** The same rule for a document that comes from elsewhere; the document itself when it holds none. */
export function withoutBuiltinBrain<T extends { brains?: Brain[]; hosts?: Host[] }>(
  document: T,
): T {
  const { brains = [], hosts = [] } = document;
  const ids = builtinIds(brains);
  if (!brains.some(({ id }) => ids.has(id)) && !hosts.some((host) => isOn(host, ids)))
    return document;
  return {
    ...document,
    brains: brains.filter(({ id }) => !ids.has(id)),
    hosts: hosts.map((host) => (isOn(host, ids) ? { ...host, brainId: null } : host)),
  };
}
