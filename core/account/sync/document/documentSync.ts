/*
 * Brings this device's document and the account's into agreement and remembers what they agreed
 * on, the base. A run takes a snapshot, asks the server if need be, merges, writes the result
 * locally and sends it if the account lacks something. What was sent is stored until the answer
 * comes, so that a lost answer can be made up for in the next run. A conflict starts the round
 * again, up to four times. A device that meets an account for the first time may have to stop and
 * ask the listener.
 */
import { db, deleteKv, getKv, putKv, withoutBuiltinBrain } from '@/core/db';
import { libraryTracks } from '@/core/music';
import { ApiError } from '@/core/server';
import type { JoinSummary, SyncNotice } from '../../types';
import type { RunContext } from '../context';
import { travels } from '../items/songs';
import { uploadSecrets } from '../secretKeys';
import { applySyncDoc, putSmall } from './apply';
import { gatherDeletions, newDeletions } from './deletions';
import { docHash } from './hash';
import { joinQuestion, overwritesAccount } from './join';
import { mergeSyncDoc, playlistPrint, sameContent } from './merge';
import {
  keepSealed,
  openDocPlaylists,
  openLocalNames,
  sealNames,
  waitingEdits,
  withWaiting,
} from './playlistNames';
import { docSnapshot } from './snapshot';
import {
  deletionKey,
  type JoinMode,
  type RemoteDoc,
  recordsOf,
  type SyncBase,
  type SyncDoc,
  type SyncedList,
  syncedLists,
} from './types';

const baseId = 'sync:base';
const ownerId = 'account:owner';
const joinId = 'sync:join';
const sentId = 'sync:sending';
const maxAttempts = 4;

/** The listener's word on what becomes of a device's records in an account that has others. */
export type JoinChoice = 'account' | 'add';

/** A document that was sent, until its answer has come. */
type SentDoc = Pick<SyncBase, 'userId' | 'stamps' | 'playlists' | 'profileAt' | 'settingsAt'>;

export interface DocumentOptions {
  /** Asks the server also where nothing has changed here. */
  forced: boolean;
  notify(notice: SyncNotice): void;
  /** Removes the account's records from this device, and what the sync knows of them. */
  erase(): Promise<void>;
}

export interface DocumentResult {
  /**
   * Missing when the run stopped to ask.
   */
  rev?: number;
  /** The listener has to answer first. */
  asks?: JoinSummary;
  /** Something was changed here meanwhile. */
  again: boolean;
}

const ofUser = async <Value extends { userId: string }>(
  id: string,
  userId: string,
): Promise<Value | undefined> => {
  const value = (await getKv<Value>(id))?.value;
  // A record left by another user counts as none, so one account never builds on another's base.
  return value?.userId === userId ? value : undefined;
};

export const accountOwner = async (): Promise<string | undefined> =>
  (await getKv<{ userId: string }>(ownerId))?.value?.userId;

export const readBase = (userId: string): Promise<SyncBase | undefined> => ofUser(baseId, userId);

export const storeJoinChoice = (userId: string, choice: JoinChoice): Promise<unknown> =>
  putKv(joinId, { userId, choice });

/** The next sign-in begins as on a new device. */
export const forgetDocument = (): Promise<void> =>
  db.kv.bulkDelete([baseId, joinId, sentId, ownerId]);

const stampsOf = (doc: RemoteDoc): SentDoc['stamps'] =>
  Object.fromEntries(
    syncedLists.map((list) => [
      list,
      Object.fromEntries(recordsOf(doc, list).map(({ id, updatedAt }) => [id, updatedAt])),
    ]),
  );

/** What a base says of a document. */
const agreedOn = (doc: RemoteDoc) => ({
  stamps: stampsOf(doc),
  playlists: Object.fromEntries(
    (doc.playlists ?? []).map((playlist) => [playlist.id, playlistPrint(playlist)]),
  ),
  ...timesOf(doc),
});

type Agreed = ReturnType<typeof agreedOn>;

/**
 * A record that was edited here while the account's version was on its way still builds on the former
 * one. Otherwise the account's edit would count as seen, and be lost to this one.
 */
function withoutLeft(agreed: Agreed, base: SyncBase | undefined, left: readonly string[]): Agreed {
  if (!left.length) return agreed;
  const { profileAt, settingsAt, ...rest } = agreed;
  const stamps = { ...agreed.stamps };
  let { playlists } = agreed;
  for (const list of syncedLists) {
    // The keys in left carry their list as a prefix; cutting it off gives the bare ids of this
    // list.
    const prefix = deletionKey(list, '');
    const ids = left.flatMap((key) => (key.startsWith(prefix) ? key.slice(prefix.length) : []));
    stamps[list] = withFormer(stamps[list], base?.stamps[list], ids);
    if (list === 'playlists') playlists = withFormer(playlists, base?.playlists, ids);
  }
  const profile = left.includes('profile') ? base?.profileAt : profileAt;
  const settings = left.includes('settings') ? base?.settingsAt : settingsAt;
  return {
    ...rest,
    stamps,
    playlists,
    ...(profile !== undefined && { profileAt: profile }),
    ...(settings !== undefined && { settingsAt: settings }),
  };
}

function withFormer<Value>(
  values: Readonly<Record<string, Value>> = {},
  former: Readonly<Record<string, Value>> = {},
  ids: readonly string[],
): Record<string, Value> {
  const restored = { ...values };
  for (const id of ids) {
    const value = former[id];
    // No former value means the two never agreed on this record, so its entry goes. With values {
    // a: 5, b: 7 }, former { a: 3 } and ids a and b, the result is { a: 3 }.
    if (value === undefined) delete restored[id];
    else restored[id] = value;
  }
  return restored;
}

const timesOf = ({ profile, settings }: RemoteDoc) => ({
  ...(profile && { profileAt: profile.updatedAt }),
  ...(settings?.updatedAt !== undefined && { settingsAt: settings.updatedAt }),
});

/** Brings this device's document and the account's together. */
export async function syncDocument(
  run: RunContext,
  { forced, notify, erase }: DocumentOptions,
): Promise<DocumentResult> {
  const { userId, key, now } = run;
  // Done before the first snapshot below, so that the snapshot is taken after the names were
  // opened.
  if (key) await openLocalNames(key, (await readBase(userId))?.waiting);
  let join: JoinMode | undefined;
  let again = false;
  // Turns true after a conflict, so that the next attempt asks the server even if nothing else
  // calls for it.
  let asked = forced;

  for (let attempt = 0; attempt < maxAttempts; attempt++) {
    run.signal.throwIfAborted();
    const owner = await accountOwner();
    // The records here belong to someone else's account and must not flow into this one. As owner
    // keeps the former id for this attempt, the join question below is not put.
    if (owner !== undefined && owner !== userId) {
      await erase();
      notify('other-account');
    }
    let base = await readBase(userId);
    const sent = await ofUser<SentDoc>(sentId, userId);
    let { doc: local, keys } = await docSnapshot();
    // Unsettled means the base cannot be relied on alone: it was sealed with another key, a
    // document was sent without an answer, or some local edits were left out. Without base and key
    // this is true, which is why the base is tested separately below.
    const isSettled = base?.sealedWith === key?.keyId && !sent && !base?.isPartial;
    const answer =
      asked || !base || !isSettled
        ? await run.request<{ rev: number; doc?: unknown }>('GET', '/api/sync')
        : undefined;
    // An answer without a revision did not come from the sync as expected, and is treated like an
    // unreachable server.
    if (answer && typeof answer.rev !== 'number')
      throw new ApiError(0, 'offline', 'Could not reach the Tembrel server');
    // The same revision on a settled base means the account has nothing new, and the merge can be
    // skipped.
    const isNews = answer && !(base && isSettled && answer.rev === base.rev);
    const fetched = isNews ? readDoc(answer.doc) : undefined;
    // An earlier run may have ended before its answer came. If the account shows that document,
    // the base is moved up to it, so that our own records do not come back as someone else's
    // edits.
    if (sent && fetched)
      base = agreedWith(base, sent, (await openDocPlaylists(fetched, local, key)).doc);
    base = withWaiting(base, local);

    // No base, but the account has a document: a first meeting. An empty account is no join and is
    // simply filled.
    const isJoining = !base && fetched !== undefined;
    if (isJoining && owner === undefined && !join) {
      const choice = (await ofUser<{ userId: string; choice: JoinChoice }>(joinId, userId))?.choice;
      if (choice === 'account') {
        await erase();
        // The snapshot taken above still holds the erased records and would bring them back.
        ({ doc: local, keys } = await docSnapshot());
      } else if (!choice) {
        const songs = (await libraryTracks()).filter(travels).length;
        const question = joinQuestion(local, fetched, songs, now());
        // Any other kind of answer goes on to the merge without asking.
        if (question.kind === 'ask') return { asks: question.adds, again };
      }
    }

    const noted = await run.notes.read();
    const remote = fetched && (await openDocPlaylists(fetched, local, key));
    const waiting = waitingEdits(base, local, remote?.locked);
    // A function, because the merge is done a second time if the join mode changes below.
    const merge = () =>
      keepSealed(
        mergeSyncDoc(base, local, remote?.doc, now(), { noted, ...(join && { join }) }),
        remote?.locked ?? new Map(),
        waiting,
      );
    let merged: SyncDoc;
    let left: readonly string[] = [];
    if (isNews) {
      merged = merge();
      if (isJoining && remote && join !== 'add-new')
        if (overwritesAccount(remote.doc, merged, now())) {
          join = 'add-new';
          merged = merge();
          notify('kept-account');
        }
      // From here on this device builds on what the account holds now. A first meeting counts only
      // once the account has agreed, but what is edited after it must not lose to the account.
      const built = (left: readonly string[]) =>
        isJoining
          ? { userId, ...withoutLeft(agreedOn(merged), base, left) }
          : remote && {
              userId,
              rev: answer.rev,
              ...withoutLeft(agreedOn(remote.doc), base, left),
              ...(waiting && { waiting }),
              deleted: merged.deleted,
              hash: '',
              ...(left.length > 0 && { isPartial: true }),
              ...(base?.sealedWith && { sealedWith: base.sealedWith }),
            };
      // A first meeting is stored as sent and not as base, so a run that breaks off after this
      // point still has to see the account's agreement.
      const small = { id: isJoining ? sentId : baseId, value: built };
      left = await applySyncDoc(merged, local, small, run.writes);
      // What was left needs another run, even if this one ends well.
      if (left.length) again = true;
    } else {
      const deletions = newDeletions(base, local, now(), noted);
      // With no news there is nothing to merge: the local document goes as it is, with the
      // deletions found by comparing it to the base.
      merged = { ...local, deleted: gatherDeletions(now(), base?.deleted, deletions) };
    }
    // Awaited before the document is sent, so a failure here keeps the document back too.
    await uploadSecrets(keys, merged, run);

    const hash = docHash(merged);
    // With news the account's document is at hand to compare with; without, the hash in the base
    // stands for it.
    const isKnown = isNews ? sameDoc(merged, remote?.doc) : hash === base?.hash;
    // The revision this document builds on goes along with the PUT; 0 stands for an account never
    // met.
    const rev = answer?.rev ?? base?.rev ?? 0;
    const agreed = withoutLeft(agreedOn(merged), base, left);
    // Takes the revision as an argument, since a successful PUT brings a new one.
    const next = (rev: number): SyncBase => ({
      userId,
      rev,
      ...agreed,
      ...(waiting && { waiting }),
      ...(left.length > 0 && { isPartial: true }),
      deleted: merged.deleted,
      hash,
      ...(key && { sealedWith: key.keyId }),
    });
    if (isKnown && !remote?.isDue) {
      // Without news the stored base already says all this, so nothing is written.
      if (isNews) await saveBase(next(rev));
      return { rev, again };
    }

    // Stored before the request: if the connection breaks after the server took the document, the
    // next run finds this and can tell.
    await putKv(sentId, { userId, ...agreed });
    try {
      const body = { rev, doc: await sealNames(merged, key), ...(isJoining && { join: true }) };
      const taken = await run.request<{ rev: number }>('PUT', '/api/sync', body);
      await saveBase(next(taken.rev));
      return { rev: taken.rev, again };
    } catch (error) {
      // Other errors leave the sent record in place, as nobody knows whether the document arrived.
      // A 409 says that it did not, so the record goes and the next attempt fetches anew.
      if (!(error instanceof ApiError && error.status === 409)) throw error;
      await deleteKv(sentId);
      asked = true;
      // The server too can refuse a join that overwrites; the next attempt then merges in the mode
      // add-new. If that mode was already set, it counts as an ordinary conflict.
      if (error.code === 'join_overwrites' && join !== 'add-new') {
        join = 'add-new';
        notify('kept-account');
      }
    }
  }
  throw new ApiError(409, 'conflict', 'Kept conflicting with another device. Try again.');
}

/** Most records are the very ones that were fetched. */
function sameDoc(merged: SyncDoc, remote: RemoteDoc | undefined): boolean {
  if (!remote) return false;
  const { profile, settings, deleted } = remote;
  return (
    sameContent([merged.profile, merged.settings], [profile, settings]) &&
    sameContent(merged.deleted, deleted ?? {}) &&
    syncedLists.every((list) => {
      const theirs = new Map(recordsOf(remote, list).map((record) => [record.id, record]));
      const ours = recordsOf(merged, list);
      // Equal counts, and a counterpart for each of ours, leave no room for a record that only the
      // account has.
      return (
        ours.length === theirs.size &&
        ours.every((record) => {
          const other = theirs.get(record.id);
          return other === record || sameContent(other, record);
        })
      );
    })
  );
}

/** A damaged record costs only itself, and a list that isn't one counts as unknown. */
function readDoc(doc: unknown): RemoteDoc | undefined {
  if (typeof doc !== 'object' || !doc) return undefined;
  const given = doc as Record<string, unknown>;
  const lists = syncedLists.flatMap((list): [SyncedList, unknown][] => {
    const records = given[list];
    if (!Array.isArray(records)) return [];
    // Records without a text id are dropped one by one, and the rest of the list stays.
    return [[list, records.filter((record) => record?.id && typeof record.id === 'string')]];
  });
  const isRecord = (value: unknown) => typeof value === 'object' && value !== null;
  return withoutBuiltinBrain({
    ...Object.fromEntries(lists),
    ...(isRecord(given.profile) && { profile: given.profile }),
    ...(isRecord(given.settings) && { settings: given.settings }),
    ...(isRecord(given.deleted) && { deleted: given.deleted }),
  } as RemoteDoc);
}

/**
 * What was sent without an answer, and stands in the account with just that time, was taken: from
 * then on it is what the two agree on.
 */
function agreedWith(
  base: SyncBase | undefined,
  sent: SentDoc,
  fetched: RemoteDoc,
): SyncBase | undefined {
  let taken = false;
  const stamps = { ...base?.stamps };
  for (const list of syncedLists) {
    const sentStamps = sent.stamps[list] ?? {};
    // If { a: 10 } was sent and the account has a at 10, it was taken; at 12 another device has
    // edited it since, and the old stamp stays.
    const found = recordsOf(fetched, list).filter(
      ({ id, updatedAt }) => sentStamps[id] === updatedAt,
    );
    if (!found.length) continue;
    taken = true;
    stamps[list] = {
      ...stamps[list],
      ...Object.fromEntries(found.map(({ id, updatedAt }) => [id, updatedAt])),
    };
  }
  // Without a single matching record there is no proof of arrival, and the base stays as it was.
  if (!taken) return base;
  const { profileAt, settingsAt } = timesOf(fetched);
  // Another device may have gone on from what was sent; then that is where this one stood.
  const playlists = { ...base?.playlists };
  for (const playlist of fetched.playlists ?? []) {
    const ours = sent.playlists?.[playlist.id];
    // A print that still equals the base's shows that the account's playlist has not moved, so the
    // former print is kept.
    if (ours && playlistPrint(playlist) !== base?.playlists?.[playlist.id])
      playlists[playlist.id] = ours;
  }
  // Where there was no base, this makes one, and the device no longer counts as joining.
  return {
    ...(base ?? { userId: sent.userId, rev: 0, deleted: {}, hash: '' }),
    stamps,
    playlists,
    ...(profileAt !== undefined && profileAt === sent.profileAt && { profileAt }),
    ...(settingsAt !== undefined && settingsAt === sent.settingsAt && { settingsAt }),
  };
}

async function saveBase(base: SyncBase): Promise<void> {
  const { userId } = base;
  // Base, owner and the removal of the spent records go together, so a sent document never
  // outlives the base that confirms it.
  await db.transaction('rw', db.kv, async () => {
    await putSmall(baseId, base);
    if ((await accountOwner()) !== userId) await putSmall(ownerId, { userId });
    await db.kv.bulkDelete([joinId, sentId]);
  });
}

/** Whether the account has all of this device's document. */
export async function isDocumentSettled(
  run: Pick<RunContext, 'userId' | 'now' | 'notes'>,
): Promise<boolean> {
  const base = await readBase(run.userId);
  // Waiting edits or a document without an answer mean that the account may lack something.
  if (!base || base.waiting || (await getKv(sentId))) return false;
  const { doc } = await docSnapshot();
  const deletions = newDeletions(base, doc, run.now(), await run.notes.read());
  const deleted = gatherDeletions(run.now(), base.deleted, deletions);
  // The deletions are gathered just as in a run without news, so an equal hash means that such a
  // run would have nothing to send.
  return docHash({ ...doc, deleted }) === base.hash;
}
