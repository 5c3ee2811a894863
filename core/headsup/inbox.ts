import { changeKv, getKv } from '@/core/db';
import { type InboxItem, serverClient, serverInbox } from '@/core/server';
import { dayMs } from '@/core/text';

const keptMs = 7 * dayMs;
const usedAtMost = 500;
const usedKey = 'inbox:used';
const itemsKey = 'inbox:items';

/** Said or played once; notes stay on the server until the listener removes them. */
const usedOnce: readonly InboxItem['kind'][] = ['segment', 'song_request', 'life_event'];

/**
 * What the listener's AI apps sent and the hosts have not used yet. Without `take` it only looks:
 * the device on which the radio plays finds all of it where it was.
 */
export async function pollInbox(
  ask = true,
  now = Date.now(),
  { take = true } = {},
): Promise<InboxItem[]> {
  const answer =
    ask && serverClient.ready ? await serverInbox.poll().catch(() => undefined) : undefined;
  const fresh = answer?.items ?? [];
  const used = new Set((await getKv<string[]>(usedKey))?.value);
  const current = (stored: InboxItem[] = []) => {
    const known = new Set(stored.map(({ id }) => id));
    return [...stored, ...fresh.filter(({ id }) => !known.has(id))].filter(
      ({ id, until, createdAt }) =>
        !used.has(id) && (until === undefined || until > now) && now - createdAt < keptMs,
    );
  };
  if (!take) return current((await getKv<InboxItem[]>(itemsKey))?.value);
  const kept = await changeKv<InboxItem[]>(itemsKey, current);
  // Only now: what the server gave away and the device could not keep would be lost.
  const taken = fresh.filter(({ kind }) => usedOnce.includes(kind)).map(({ id }) => id);
  if (taken.length > 0) serverInbox.consume(taken).catch(() => {});
  return kept;
}

export async function markInboxUsed(ids: readonly string[]): Promise<void> {
  if (ids.length === 0) return;
  await changeKv<string[]>(usedKey, (used = []) =>
    [...new Set([...used, ...ids])].slice(-usedAtMost),
  );
}
