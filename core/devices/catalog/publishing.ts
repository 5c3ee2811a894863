/*
 * Sends this device's sealed song list to the server and notes in the local key-value store what
 * went out, so that an unchanged list isn't sent twice. Publishing weighs that note against the
 * revision the server lists, picks a higher revision, seals, sends, and only then stores the new
 * note and reports through onShared. Withdrawing deletes the server's copy first and the note
 * after it.
 */
import { deleteKv, getKv, putKv } from '@/core/db';
import { ApiError } from '@/core/server';
import { hash53 } from '@/core/text';
import { sharingDesk } from '../sharingDesk';
import type { CatalogContext, CatalogRun } from './context';
import type { OwnSongs } from './ownSongs';

const publishedId = 'devices:published';
const tries = 3;

/** What this device sent last. */
interface PublishedCatalog {
  userId: string;
  deviceId: string;
  keyId: string;
  rev: number;
  hash: string;
  count: number;
}

async function readPublished({ userId, me }: CatalogContext) {
  const stored = (await getKv<PublishedCatalog>(publishedId))?.value;
  return stored?.userId === userId && stored.deviceId === me.id ? stored : undefined;
}

export const forgetPublished = (): Promise<void> => deleteKv(publishedId);

/** Sends the list of this device's songs, unless the others have it already. */
export async function publishCatalog(run: CatalogRun, list: OwnSongs): Promise<void> {
  const { client, signal, now, onShared } = run;
  const context = run.context();
  if (!context) return;
  const { userId, me, ring } = context;
  const { count } = list;
  // The key id is part of the hash, so the same songs are sent again once the key changes.
  const hash = hash53(`${me.id}:${ring.keyId}:${list.hash}`);
  const before = await readPublished(context);
  let listedRev = me.catalog?.rev ?? 0;
  if (before?.keyId === ring.keyId && before.hash === hash) {
    // Another tab of this device may have sent it since this one looked at the account's devices.
    if (before.rev > listedRev) listedRev = (await listedNow(run, me.id)) ?? listedRev;
    if (before.rev === listedRev) return onShared(count, listedRev);
  }

  // A clock that runs behind can't lower it: with 2000 sent before, 1990 listed and a clock at
  // 1500, the result is 2001.
  let rev = Math.max((before?.rev ?? 0) + 1, listedRev + 1, now());
  for (let left = tries; ; ) {
    // Sealing takes the revision, so a new revision needs a new sealing in each round.
    const sealed = await sharingDesk.ask('sealOwnSongs', {
      ...{ key: ring.catalog, device: me.id, rev, at: now(), songs: list.json },
    });
    if (signal.aborted) return;
    try {
      await client.putCatalog({ rev, count, sealed });
      break;
    } catch (error) {
      // Only a stale revision is tried again; left goes 3, 2, 1, 0, and the third refusal is
      // thrown.
      if (!(error instanceof ApiError && error.code === 'stale_rev') || --left === 0) throw error;
      const current = (await listedNow(run, me.id)) ?? rev;
      rev = Math.max(current + 1, rev + 1, now());
    }
  }
  if (signal.aborted) return;
  const published = { userId, deviceId: me.id, keyId: ring.keyId, rev, hash, count };
  await putKv<PublishedCatalog>(publishedId, published);
  onShared(count, rev);
}

const listedNow = async ({ client }: CatalogRun, deviceId: string): Promise<number | undefined> => {
  const known = await client.list().catch(() => undefined);
  return known?.devices.find(({ id }) => id === deviceId)?.catalog?.rev;
};

export async function unpublishCatalog({ client, context, onShared }: CatalogRun): Promise<void> {
  const now = context();
  if (now && ((await readPublished(now)) || now.me.catalog))
    await client.deleteCatalog().catch((error) => {
      // A list that is already gone counts as deleted; after another failure the note stays, as
      // forgetPublished isn't reached.
      if (!(error instanceof ApiError && error.status === 404)) throw error;
    });
  await forgetPublished();
  onShared(0);
}
