import { changeKv, getKv } from '@/core/db';
import { type InboxItem, serverClient, serverInbox } from '@/core/server';

const keptMs = 7 * 24 * 60 * 60_000;
const usedAtMost = 500;
const usedKey = 'inbox:used';

/** What the listener's AI apps sent and the hosts have not used yet. */
export async function pollInbox(ask = true, now = Date.now()): Promise<InboxItem[]> {
  // The server hands most items out once, so its answer must reach the store whatever else runs.
  const fresh =
    ask && serverClient.ready ? await serverInbox.poll().catch(() => undefined) : undefined;
  const used = new Set((await getKv<string[]>(usedKey))?.value);
  return changeKv<InboxItem[]>('inbox:items', (stored = []) => {
    const known = new Set(stored.map(({ id }) => id));
    const added = fresh?.items.filter(({ id }) => !known.has(id)) ?? [];
    return [...stored, ...added].filter(
      ({ id, until, createdAt }) =>
        !used.has(id) && (until === undefined || until > now) && now - createdAt < keptMs,
    );
  });
}

export async function markInboxUsed(ids: readonly string[]): Promise<void> {
  if (ids.length === 0) return;
  await changeKv<string[]>(usedKey, (used = []) =>
    [...new Set([...used, ...ids])].slice(-usedAtMost),
  );
}
