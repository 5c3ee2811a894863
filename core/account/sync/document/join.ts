/*
 * Decides what a device's first meeting with an account that has a document needs: a silent merge,
 * or a question to the listener that lists what the device would add. For this it runs
 * mergeSyncDoc twice without a base, once adding the device's records and once keeping to the
 * account's, and compares the results. A separate check takes a finished merge and tallies how
 * many of the account's parts no longer read as before.
 */
import type { Time } from '@/core/db';
import { canonicalJson, canonicalJsonNoStamps } from '@/core/text';
import type { JoinSummary } from '../../types';
import { gatherDeletions } from './deletions';
import { mergeSyncDoc } from './merge';
import { holdsNothing, isEmptyProfile, isUntouchedSeed } from './own';
import { type RemoteDoc, recordsOf, type SyncDoc, type SyncedList } from './types';

export type JoinQuestion = { kind: 'merge' } | { kind: 'ask'; adds: JoinSummary };

/** Whether the listener has to say what becomes of this device's records in the account. */
export function joinQuestion(
  local: SyncDoc,
  remote: RemoteDoc | undefined,
  songs: number,
  now: Time,
): JoinQuestion {
  // Songs don't matter here: an account without anything of the listener's merges without a
  // question even if songs is above zero.
  if (holdsNothing(remote)) return { kind: 'merge' };
  const added = mergeSyncDoc(undefined, local, remote, now, { join: 'add' });
  const kept = mergeSyncDoc(undefined, local, remote, now, { join: 'account' });
  // Compares by object identity, which works because both merges pass on the very records they
  // were given. A first host edited here is news even if the account holds the same id, as the two
  // merges then pick different objects.
  const news = (list: SyncedList) => {
    const theirs = new Set(recordsOf(kept, list));
    return recordsOf(added, list).filter((record) => !theirs.has(record));
  };
  const names = (list: 'hosts' | 'stations') =>
    (news(list) as SyncDoc[typeof list]).map(({ name }) => name || 'Untitled');
  const adds: JoinSummary = {
    hosts: names('hosts'),
    stations: names('stations'),
    brains: news('brains').length,
    voices: news('voices').length,
    stt: news('sttProviders').length,
    playlists: news('playlists').length,
    memories: news('memories').length,
    tracker: news('tracker').length,
    profile:
      !isEmptyProfile(added.profile) &&
      canonicalJson(added.profile) !== canonicalJson(kept.profile),
    songs,
  };
  // An empty array is truthy, so lists count by their length; songs alone are enough to ask.
  const addsSome = Object.values(adds).some((part) => (Array.isArray(part) ? part.length : part));
  return addsSome ? { kind: 'ask', adds } : { kind: 'merge' };
}

const profileFields = [
  'name',
  'callMe',
  'about',
  'location',
  'units',
  'lifeEvents',
  'notes',
  'reminders',
  'interests',
  'avoidTopics',
] as const;

/**
 * A missing field and null count as equal, so a field that one side never wrote is no change.
 */
const differs = (a: unknown, b: unknown) => canonicalJson(a ?? null) !== canonicalJson(b ?? null);

/** How much of the account's own a merge would change. */
function countDocChanges(
  account: RemoteDoc,
  merged: SyncDoc,
  now: Time = Date.now(),
): { changed: number; parts: number } {
  const parts: boolean[] = [];
  for (const list of ['hosts', 'stations'] as const) {
    const after = new Map(recordsOf(merged, list).map((record) => [record.id, record]));
    for (const record of recordsOf(account, list)) {
      // Left out of the total as well, so replacing an untouched first host neither counts as a
      // change nor dilutes the share.
      if (isUntouchedSeed(record)) continue;
      const kept = after.get(record.id);
      parts.push(!kept || canonicalJsonNoStamps(kept) !== canonicalJsonNoStamps(record));
    }
  }
  const { profile, settings } = account;
  if (profile && !isEmptyProfile(profile))
    parts.push(profileFields.some((field) => differs(profile[field], merged.profile?.[field])));
  if (settings) {
    const { theme, activeStationId, connections = {} } = settings;
    const after = merged.settings;
    parts.push(
      (theme !== undefined && theme !== after?.theme) ||
        (activeStationId !== undefined && activeStationId !== after?.activeStationId) ||
        Object.entries(connections).some(([service, connection]) =>
          differs(connection, (after?.connections as Record<string, unknown>)?.[service]),
        ),
    );
  }
  // A deletion mark that the merge dropped means that a record the account had deleted is back.
  for (const key of Object.keys(gatherDeletions(now, account.deleted)))
    parts.push(!(key in merged.deleted));
  return { changed: parts.filter(Boolean).length, parts: parts.length };
}

/** Whether a first meeting would turn most of the account into this device's. */
export function overwritesAccount(account: RemoteDoc, merged: SyncDoc, now: Time): boolean {
  const { changed, parts } = countDocChanges(account, merged, now);
  // Both limits must be passed: 2 changes of 2 parts are too few, and 3 of 6 are not more than
  // half.
  return changed >= 3 && changed > parts / 2;
}
