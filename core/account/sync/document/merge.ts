import {
  type ConnectionSettings,
  type ListenerProfile,
  mergeDeviceChoices,
  type Stamped,
  type Time,
} from '@/core/db';
import { canonicalJson, canonicalJsonNoStamps, hash53 } from '@/core/text';
import { gatherDeletions, newDeletions } from './deletions';
import { isEmptyProfile, isPristineSeed, isUntouchedSeed } from './own';
import {
  type Deletions,
  deletionKey,
  type JoinMode,
  type RemoteDoc,
  recordsOf,
  type Stamps,
  type SyncBase,
  type SyncDoc,
  type SyncedList,
  type SyncedRecords,
  type SyncedSettings,
  syncedLists,
} from './types';

export interface MergeOptions {
  /** Counts on a first meeting only: without a base, and with a document of the account's. */
  join?: JoinMode;
  /** When records were deleted on this device. */
  noted?: Readonly<Deletions>;
}

/** This device's records and the account's as one, by what the two last agreed on. */
export function mergeSyncDoc(
  base: SyncBase | undefined,
  local: SyncDoc,
  remote: RemoteDoc | undefined,
  now: Time,
  { join: asked = 'add', noted }: MergeOptions = {},
): SyncDoc {
  const join = base || !remote ? undefined : asked;
  const remoteDeletions = gatherDeletions(now, remote?.deleted);
  const deletions = gatherDeletions(
    now,
    remoteDeletions,
    base?.deleted,
    newDeletions(base, local, now, noted),
  );
  const deleted = { ...deletions };
  const merged: Record<string, readonly Stamped[]> = {};
  for (const list of syncedLists) {
    const records = mergeSyncTable(
      list,
      // Nothing was deleted by a server that has lost its document.
      remote && base?.stamps[list],
      local[list],
      // An older app's document lacks the lists that it doesn't know.
      remote && !remote[list] ? local[list] : recordsOf(remote, list),
      deletions,
      join,
      remoteDeletions,
    );
    if (list === 'playlists' && base?.playlists) keepNames(records, local, remote, base.playlists);
    for (const { id } of records) delete deleted[deletionKey(list, id)];
    merged[list] = records;
  }
  const profile = mergeProfile(local.profile, remote?.profile, join);
  const settings = mergeSettings(local.settings, remote?.settings, join, base?.settingsAt);
  return {
    ...(merged as unknown as SyncedRecords),
    ...(profile && { profile }),
    ...(settings && { settings }),
    deleted,
  };
}

/** The surviving records of one list. */
function mergeSyncTable(
  list: SyncedList,
  agreed: Readonly<Stamps> | undefined,
  local: readonly Stamped[],
  remote: readonly Stamped[],
  deletions: Readonly<Deletions>,
  join: JoinMode | undefined,
  remoteDeletions: Readonly<Deletions>,
): Stamped[] {
  const theirs = new Map(remote.map((record) => [record.id, record]));
  const merged: Stamped[] = [];
  for (const record of local) {
    const { id } = record;
    const other = theirs.get(id);
    theirs.delete(id);
    const key = deletionKey(list, id);
    if (other) {
      merged.push(join ? joined(record, other, join) : newer(record, other, agreed?.[id]));
    } else if (join) {
      if (join !== 'account' && !isPristineSeed(record) && !(key in remoteDeletions))
        merged.push(record);
    } else {
      const goneAt = deletions[key] ?? agreed?.[id];
      if (goneAt === undefined || (!isPristineSeed(record) && record.updatedAt > goneAt))
        merged.push(record);
    }
  }
  for (const record of theirs.values()) {
    const marks = [agreed?.[record.id], deletions[deletionKey(list, record.id)]];
    const goneAt = Math.max(...marks.map((at) => at ?? Number.NEGATIVE_INFINITY));
    if ((record.updatedAt ?? 0) > goneAt) merged.push(record);
  }
  return merged;
}

export const playlistPrint = (playlist: object): string => hash53(canonicalJsonNoStamps(playlist));

/** Where one side only added songs to a playlist, what the other side calls it holds. */
function keepNames(
  merged: Stamped[],
  local: SyncDoc,
  remote: RemoteDoc | undefined,
  agreed: Readonly<Record<string, string>>,
): void {
  const sides = [local, remote].map(
    (doc) => new Map(recordsOf(doc, 'playlists').map((record) => [record.id, record])),
  );
  for (const [at, record] of merged.entries()) {
    const other = sides.map((side) => side.get(record.id)).find((one) => one && one !== record);
    const known = agreed[record.id];
    if (!other || playlistPrint(record) !== known || playlistPrint(other) === known) continue;
    merged[at] = { ...other, updatedAt: Math.max(record.updatedAt, other.updatedAt) };
  }
}

const joined = (local: Stamped, remote: Stamped, join: JoinMode): Stamped =>
  join === 'add' && isPristineSeed(remote) && !isPristineSeed(local) ? local : remote;

function newer(local: Stamped, remote: Stamped, agreedAt: Time | undefined): Stamped {
  const fresh = onlyOne(local, remote, isUntouchedSeed);
  if (fresh) return fresh;
  if (agreedAt !== undefined) {
    const changed = onlyOne(local, remote, ({ updatedAt }) => updatedAt === agreedAt);
    if (changed) return changed;
  }
  // Without knowing who changed it, an edit that was undone can't be told from one never made.
  const edited = onlyOne(local, remote, isPristineSeed);
  return edited ?? (local.updatedAt > remote.updatedAt ? local : remote);
}

/** The other one, where just one of the two is so. */
function onlyOne<T>(a: T, b: T, is: (record: T) => boolean): T | undefined {
  const [isA, isB] = [is(a), is(b)];
  return isA === isB ? undefined : isA ? b : a;
}

function mergeProfile(
  local: ListenerProfile | undefined,
  remote: ListenerProfile | undefined,
  join: JoinMode | undefined,
): ListenerProfile | undefined {
  if (!local || !remote) return remote ?? local;
  if (join) return join !== 'account' && isEmptyProfile(remote) ? local : remote;
  return local.updatedAt > remote.updatedAt ? local : remote;
}

function mergeSettings(
  local: SyncedSettings | undefined,
  remote: SyncedSettings | undefined,
  join: JoinMode | undefined,
  agreedAt: Time | undefined,
): SyncedSettings | undefined {
  if (!local || !remote) return remote ?? local;
  if (agreedAt !== undefined) {
    // What one side took away stays away: only edits on both sides are added up.
    const changed = onlyOne(local, remote, ({ updatedAt }) => updatedAt === agreedAt);
    if (changed) return changed;
  }
  const isLocalNewer = !join && (local.updatedAt ?? 0) > (remote.updatedAt ?? 0);
  const [older, newer] = isLocalNewer ? [remote, local] : [local, remote];
  const ofAccount = join === 'account';
  const connections: ConnectionSettings = ofAccount
    ? { ...remote.connections }
    : { ...older.connections, ...newer.connections };
  const deviceChoices = ofAccount
    ? remote.deviceChoices
    : mergeDeviceChoices(older.deviceChoices, newer.deviceChoices);
  const { deviceChoices: _, ...rest } = { ...older, ...newer };
  const merged = {
    ...rest,
    connections,
    onboarded: Boolean(local.onboarded || remote.onboarded),
    ...(deviceChoices && { deviceChoices }),
  };
  // What neither side had is an edit of its own, or the next one would pass over it.
  return sameContent(merged, newer)
    ? newer
    : { ...merged, updatedAt: Math.max(older.updatedAt ?? 0, newer.updatedAt ?? 0) + 1 };
}

/** Whether two documents, or parts of them, say the same. */
export const sameContent = (a: unknown, b: unknown): boolean =>
  canonicalJson(a) === canonicalJson(b);
