/*
 * Compares songs, marks and playlist members on this device with what was last agreed with the
 * account, and turns the differences into items to send. The three collectors add to one shared
 * result, and each leaves alone what is locked. Every change carries the value to be recorded as
 * agreed once the account takes it, so the collectors don't record it themselves. They do tidy the
 * state, though: outdated marks and reseal requests that have nothing left to send are dropped on
 * the way.
 */
import { db, type Time } from '@/core/db';
import { unplayableMarks } from '@/core/player';
import { dayMs, encodeUtf8 } from '@/core/text';
import type { RunContext } from '../context';
import { songDeletionKey } from '../deletionNotes';
import { type SyncKey, sealedLength } from '../musicKey';
import { sameKeys } from './members';
import {
  inSlices,
  memberKey,
  type SongIndex,
  songData,
  songKey,
  songPrint,
  travels,
} from './songs';
import { type ItemState, itemKey, type SentItem, type SyncItem } from './state';

const markAgeMs = 14 * dayMs;

/**
 * `json` counts characters of the text, `sealed` the length after sealing, which matters only with
 * a key.
 */
const limits = {
  track: { json: 15_000, sealed: 16_384 - 64 },
  members: { json: 1_000_000, sealed: 1_048_576 - 64 },
} as const;

export interface Change {
  item: SyncItem;
  /**
   * Undefined for a deletion, which removes the entry from the agreed state.
   */
  agreed: SentItem['agreed'];
  /** The song that is to be looked at again when the account doesn't take the change. */
  trackId?: string;
}

export interface Changes {
  list: Change[];
  /** Changed songs and playlists that have to stay here: too large, or closed to this device. */
  held: number;
}

export interface ChangeOptions {
  run: Pick<RunContext, 'key' | 'now'>;
  state: ItemState;
  index: SongIndex;
  /** Ids of the songs that may have changed; all of them without it. */
  changed?: ReadonlySet<string>;
  /** When songs were deleted here, by `songDeletionKey`. */
  deletedHere: Readonly<Record<string, Time>>;
}

/** What the account has not got yet. */
export async function collectChanges(options: ChangeOptions): Promise<Changes> {
  const changes: Changes = { list: [], held: 0 };
  await collectSongs(options, changes);
  await collectMarks(options, changes);
  await collectMembers(options, changes);
  return changes;
}

async function collectSongs(
  { run, state, index, changed, deletedHere }: ChangeOptions,
  changes: Changes,
): Promise<void> {
  const now = run.now();
  const { byId, byKey } = index;
  const { tracks, locked, reseal } = state;
  // Undefined means a full pass over the library; otherwise only these keys are compared.
  const keys = changed && new Set<string>();
  if (keys) {
    await inSlices(changed, (id) => {
      const track = byId.get(id);
      if (track && travels(track)) keys.add(songKey(track));
    });
    // Where one of several copies was deleted, another one stands for the song.
    for (const note of Object.keys(deletedHere)) keys.add(note.slice(songDeletionKey('').length));
    // Names are a kind and an id joined by a null character, so the id of a song begins at
    // position 6.
    for (const name of reseal.keys()) if (name.startsWith('track\0')) keys.add(name.slice(6));
  }
  await inSlices(keys ?? byKey.keys(), (key) => {
    const track = byKey.get(key);
    const name = itemKey({ kind: 'track', id: key });
    if (!track) return;
    const data = songData(track);
    const print = songPrint(data);
    const resealAt = reseal.get(name);
    // An unchanged song is still sent when its version on the account has to be sealed anew.
    if (print === tracks.get(key) && resealAt === undefined) return;
    if (locked.has(name) || !fits('track', data, run.key)) {
      changes.held++;
      return;
    }
    // Never below 1: a song stamped 0 goes out as 1, and one stamped 40 with a reseal time of 50
    // goes out as 50.
    const updatedAt = Math.max(1, track.updatedAt, resealAt ?? 0);
    changes.list.push({
      item: { kind: 'track', id: key, updatedAt, data },
      agreed: print,
      trackId: track.id,
    });
  });
  // Goes through all agreed songs even when only some have changed: one that is no longer in the
  // library is told as deleted, at the noted time or else now.
  await inSlices(tracks.keys(), (key) => {
    if (byKey.has(key) || locked.has(itemKey({ kind: 'track', id: key }))) return;
    const updatedAt = deletedHere[songDeletionKey(key)] ?? now;
    changes.list.push({
      item: { kind: 'track', id: key, updatedAt, deleted: true },
      agreed: undefined,
    });
  });
}

async function collectMarks({ run, state, index }: ChangeOptions, changes: Changes): Promise<void> {
  const now = run.now();
  const { unplayable, locked, reseal } = state;
  const current = new Set<string>();
  for (const [trackId, mark] of Object.entries(await unplayableMarks(now))) {
    const track = index.byId.get(trackId);
    if (!track || !travels(track)) continue;
    const key = songKey(track);
    // Copies of a song share a key, and the first mark found speaks for them all.
    if (current.has(key)) continue;
    // Noted before the checks below, so that a locked or unchanged mark isn't taken for a removed
    // one later.
    current.add(key);
    const name = itemKey({ kind: 'unplayable', id: key });
    const syncedAt = unplayable.get(key);
    const isDue = reseal.has(name);
    if (locked.has(name) || (syncedAt === mark.at && !isDue)) continue;
    const { at, reason, code } = mark;
    changes.list.push({
      item: {
        kind: 'unplayable',
        id: key,
        updatedAt: isDue ? Math.max(at, reseal.get(name) ?? 0) : at,
        data: { reason, ...(code !== undefined && { code }) },
      },
      agreed: at,
    });
  }
  // A copy, since entries are deleted on the way.
  for (const [key, at] of [...unplayable.entries()]) {
    if (current.has(key)) continue;
    // Marks of 14 days or more, and those whose song is gone, are forgotten without telling the
    // account. Others were lifted here and go out as deletions, stamped later than the mark even
    // if the clock is behind: a mark at 500 with the clock at 400 gives 501.
    if (now - at >= markAgeMs || !index.byKey.has(key)) unplayable.delete(key);
    else if (!locked.has(itemKey({ kind: 'unplayable', id: key })))
      changes.list.push({
        item: { kind: 'unplayable', id: key, updatedAt: Math.max(now, at + 1), deleted: true },
        agreed: undefined,
      });
  }
}

async function collectMembers(
  { run, state, index }: ChangeOptions,
  changes: Changes,
): Promise<void> {
  const now = run.now();
  const { members, locked, reseal } = state;
  const present = new Set<string>();
  for (const { id, trackIds } of await db.playlists.toArray()) {
    present.add(id);
    const name = itemKey({ kind: 'members', id });
    const keys = trackIds.map((trackId) => memberKey(trackId, index, run.key?.deviceId));
    const last = members.get(id);
    // An empty playlist that was never agreed on has nothing to send.
    const isSame = last ? sameKeys(keys, last.keys) : !keys.length;
    if (isSame && !reseal.has(name)) continue;
    if (locked.has(name) || !fits('members', { keys }, run.key)) {
      changes.held++;
      continue;
    }
    // Always later than the agreed version: with that at 900 and the clock at 850 it becomes 901.
    // `base` names the version this one builds on, 0 for none.
    const at = Math.max(now, (last?.at ?? 0) + 1);
    changes.list.push({
      item: { kind: 'members', id, updatedAt: at, base: last?.at ?? 0, data: { keys } },
      agreed: { at, keys },
    });
  }
  for (const [id, { at }] of members.entries()) {
    if (present.has(id) || locked.has(itemKey({ kind: 'members', id }))) continue;
    const updatedAt = Math.max(now, at + 1);
    changes.list.push({
      item: { kind: 'members', id, updatedAt, base: at, deleted: true },
      agreed: undefined,
    });
  }
  // Nothing is left to replace the unreadable version with.
  for (const name of [...reseal.keys()]) {
    const [kind, id = ''] = name.split('\0');
    // A members entry stays while its playlist exists or its list is still pending, any other
    // while its song is in the library.
    if (!(kind === 'members' ? present.has(id) || state.pending.has(id) : index.byKey.has(id)))
      reseal.delete(name);
  }
}

function fits(kind: keyof typeof limits, data: object, key: SyncKey | undefined): boolean {
  const text = JSON.stringify(data);
  const { json, sealed } = limits[kind];
  // The cheap checks come first. A text of 6,000 characters could take 18,000 bytes, over the
  // limit for a song, so only then is it encoded and its real length measured.
  if (text.length > json) return false;
  // No letter takes more than three bytes.
  if (!key || sealedLength(text.length * 3) <= sealed) return true;
  return sealedLength(encodeUtf8(text).length) <= sealed;
}
