import { db, type Track } from '@/core/db';
import { batches, nextTask } from '@/core/flow';
import { deleteTracks } from '@/core/music';
import { mergeSyncedMarks, player, type UnplayableMarks, unplayableMarks } from '@/core/player';
import { newId } from '@/core/text';
import type { RunContext } from '../context';
import { songDeletionKey } from '../deletionNotes';
import { isSealed, openValue } from '../musicKey';
import { mergeMembers, sameKeys } from './members';
import {
  addToIndex,
  inSlices,
  memberKey,
  memberTrackId,
  type SongData,
  type SongIndex,
  songData,
  songKey,
  songPrint,
  travels,
} from './songs';
import { type ItemState, itemKey, type MemberList, type SentItem, type SyncItem } from './state';

/** As many songs are written at a time as the page doesn't feel. */
const writtenAtOnce = 100;

interface MarkData {
  reason?: string;
  code?: number | string;
}

export interface Received {
  run: RunContext;
  state: ItemState;
  index: SongIndex;
  /** When songs were deleted here, by `songDeletionKey`. */
  deletedHere: Readonly<Record<string, number>>;
  /** Songs that the run is about to write, and those that it left to the listener's own change. */
  writes(ids: readonly string[]): void;
  left(ids: readonly string[]): void;
}

/** Takes over what other devices changed. */
export async function receiveItems(items: readonly SyncItem[], to: Received): Promise<void> {
  const open = (await openItems(items, to)).filter((item) => !isOurs(item, to.state));
  await receiveSongs(
    open.filter(({ kind }) => kind === 'track'),
    to,
  );
  await receiveMarks(
    open.filter(({ kind }) => kind === 'unplayable'),
    to,
  );
  for (const item of open) if (item.kind === 'members') await receiveMembers(item, to);
}

/** Something that this device sent, and whose answer was lost: the account has got it after all. */
function isOurs(item: SyncItem, state: ItemState): boolean {
  const { sent, tracks, unplayable, members, pending } = state;
  // The playlist has come back without its songs, and needs them also where they were ours.
  if (item.kind === 'members' && pending.has(item.id)) return false;
  const known = sent.get(itemKey(item));
  if (known?.updatedAt !== item.updatedAt || known.deleted !== (item.deleted || undefined))
    return false;
  // Another device may have written something else in that very moment.
  if (!item.deleted && !saysSame(item, known.agreed)) return false;
  const map = { track: tracks, unplayable, members }[item.kind] as {
    set(id: string, value: unknown): void;
    delete(id: string): void;
  };
  if (known.agreed === undefined) map.delete(item.id);
  else map.set(item.id, known.agreed);
  return true;
}

function saysSame(item: SyncItem, agreed: SentItem['agreed']): boolean {
  if (item.kind === 'members')
    return typeof agreed === 'object' && sameKeys(agreed.keys, keysOf(item));
  const song = readSong(item);
  return song !== undefined && songPrint(song) === agreed;
}

/** The songs of a playlist, of which a damaged item has none. */
function keysOf({ data }: SyncItem): string[] {
  const { keys } = (data ?? {}) as { keys?: unknown };
  return Array.isArray(keys) ? keys.filter((key) => typeof key === 'string') : [];
}

async function openItems(items: readonly SyncItem[], to: Received): Promise<SyncItem[]> {
  const { key } = to.run;
  const opened = await Promise.all(
    items.map(async (item) =>
      item.deleted || !isSealed(item.data)
        ? item
        : { ...item, data: key && (await openValue(key, item.kind, item.id, item.data)) },
    ),
  );
  const { locked, reseal } = to.state;
  const readable: SyncItem[] = [];
  for (const item of opened) {
    const name = itemKey(item);
    locked.delete(name);
    reseal.delete(name);
    if (item.deleted || item.data !== undefined) readable.push(item);
    else if (key && (await isHere(item, to))) {
      // Nobody with this account's key can read it, and this device has the same: it replaces it.
      reseal.set(name, item.updatedAt);
      if (item.kind === 'members')
        to.state.members.set(item.id, {
          at: item.updatedAt,
          keys: to.state.members.get(item.id)?.keys ?? [],
        });
    } else locked.set(name, item.updatedAt);
  }
  return readable;
}

async function isHere({ kind, id }: SyncItem, { index, state }: Received): Promise<boolean> {
  if (kind === 'members') return (await db.playlists.where('id').equals(id).count()) > 0;
  return index.byKey.has(id) && (kind === 'track' || state.unplayable.has(id));
}

function readSong({ id, data }: SyncItem): SongData | undefined {
  const song = data as SongData | null;
  if (typeof song !== 'object' || !song || typeof song.ref !== 'string') return undefined;
  return travels(song) && songKey(song) === id ? song : undefined;
}

interface Write {
  key: string;
  song: SongData;
  updatedAt: number;
  before: Track | undefined;
}

async function receiveSongs(items: readonly SyncItem[], to: Received): Promise<void> {
  const { state, index, deletedHere, run } = to;
  const writes: Write[] = [];
  const gone: string[] = [];
  await inSlices(items, (item) => {
    const { id: key, updatedAt } = item;
    const before = index.byKey.get(key);
    const last = state.tracks.get(key);
    const print = before && songPrint(songData(before));
    const changedHere = before !== undefined && print !== last;
    if (item.deleted) {
      if (before && (!changedHere || before.updatedAt <= updatedAt)) gone.push(key);
      else if (before) {
        to.left([before.id]);
        // The others have lost its mark with it, and get it back with the song.
        state.unplayable.delete(key);
      }
      state.tracks.delete(key);
      return;
    }
    const song = readSong(item);
    if (!song) return;
    if (before) {
      if (songPrint(song) === print && before.updatedAt >= updatedAt) state.tracks.set(key, print);
      else if (!changedHere || before.updatedAt <= updatedAt)
        writes.push({ key, song, updatedAt, before });
      else to.left([before.id]);
      return;
    }
    const deletedAt = deletedHere[songDeletionKey(key)] ?? (last === undefined ? 0 : run.now());
    // It stays deleted; what the account holds is remembered, so that it hears of that.
    if (deletedAt >= updatedAt) state.tracks.set(key, songPrint(song));
    else writes.push({ key, song, updatedAt, before });
  });
  for (const some of batches(writes, writtenAtOnce)) {
    await writeSongs(some, to);
    run.signal.throwIfAborted();
    await nextTask();
  }
  if (gone.length) await deleteSongs(gone, to);
}

async function writeSongs(writes: readonly Write[], to: Received): Promise<void> {
  const { state, index } = to;
  const used = new Set<string>();
  const asked = writes.map(({ song, before }) => {
    // Two songs may come with one id, where each is another device's.
    const isFree = song.id && !index.byId.has(song.id) && !used.has(song.id);
    const id = before?.id ?? (isFree ? song.id : newId());
    used.add(id);
    return id;
  });
  const known = asked.filter((_, at) => writes[at]?.before);
  to.writes(asked);
  const left: string[] = [];
  const written: [Track, Write][] = [];
  try {
    await db.transaction('rw', db.tracks, async () => {
      written.length = left.length = 0;
      const stored = new Map(
        (await db.tracks.bulkGet(known)).flatMap((song) => (song ? [[song.id, song]] : [])),
      );
      for (const [at, write] of writes.entries()) {
        const { song, before, updatedAt } = write;
        const id = asked[at] ?? newId();
        const now = stored.get(id);
        // The listener was faster: their change is looked at in its own right.
        if (before && now?.updatedAt !== before.updatedAt) left.push(id);
        else written.push([track(id, song, updatedAt, now), write]);
      }
      const recordsOf = (isNew: boolean) =>
        written.flatMap(([record, { before }]) => (isNew === !before ? record : []));
      // Most are new, and adding them needs no look at what is there.
      await db.tracks.bulkAdd(recordsOf(true));
      await db.tracks.bulkPut(recordsOf(false));
    });
  } catch (error) {
    to.left(asked);
    throw error;
  }
  to.left(left);
  for (const [record, { key }] of written) {
    addToIndex(index, record);
    state.tracks.set(key, songPrint(songData(record)));
  }
  player.updateTracks(written.flatMap(([record, { before }]) => (before ? record : [])));
}

function track(id: string, song: SongData, updatedAt: number, before: Track | undefined): Track {
  const { source, ref, title, artist, album, albumArtist, year, genre, art } = song;
  const { liked: _, ...kept } = before ?? {
    id,
    playCount: 0,
    addedAt: song.addedAt ?? updatedAt,
    createdAt: song.createdAt ?? updatedAt,
  };
  const artworkId = before?.artworkId ?? art;
  const artUrl = art && !art.startsWith('srv-art:') ? art : before?.artUrl;
  return {
    ...kept,
    id,
    source,
    ref,
    title,
    artist,
    album,
    albumArtist,
    year,
    genre,
    durationMs: song.durationMs,
    trackNo: song.trackNo,
    discNo: song.discNo,
    updatedAt,
    ...(song.liked && { liked: true }),
    ...(artworkId && { artworkId }),
    ...(artUrl && { artUrl }),
  };
}

async function deleteSongs(keys: readonly string[], to: Received): Promise<void> {
  const { index, run } = to;
  const known = keys.flatMap((key) => index.byKey.get(key) ?? []);
  const stored = await db.tracks.bulkGet(known.map(({ id }) => id));
  // One that was liked since the fetch began has to be looked at in its own right.
  const gone = known.filter(({ updatedAt }, at) => stored[at]?.updatedAt === updatedAt);
  to.left(known.filter((track) => !gone.includes(track)).map(({ id }) => id));
  for (const track of gone) {
    index.byKey.delete(songKey(track));
    index.byId.delete(track.id);
  }
  await deleteTracks(
    gone.map(({ id }) => id),
    { fromSync: true },
  );
  await run.notes.forget(gone.map((track) => songDeletionKey(songKey(track))));
}

async function receiveMarks(items: readonly SyncItem[], to: Received): Promise<void> {
  if (!items.length) return;
  const { state, index, run } = to;
  const marks: UnplayableMarks = {};
  const cleared: string[] = [];
  const current = await unplayableMarks(run.now());
  for (const { id: key, updatedAt, deleted, data } of items) {
    const trackId = index.byKey.get(key)?.id;
    if (deleted) {
      const mark = trackId && current[trackId];
      if (mark && mark.at <= updatedAt) cleared.push(trackId);
      state.unplayable.delete(key);
    } else if (trackId) {
      const { reason, code } = (data ?? {}) as MarkData;
      marks[trackId] = {
        reason: reason || 'This song cannot play here.',
        ...(code !== undefined && { code }),
        at: updatedAt,
      };
      state.unplayable.set(key, updatedAt);
    }
  }
  await mergeSyncedMarks(marks, cleared, run.now());
}

async function receiveMembers(item: SyncItem, to: Received): Promise<void> {
  const { id, updatedAt, deleted } = item;
  const { members, pending } = to.state;
  const list: MemberList = { at: updatedAt, keys: keysOf(item) };
  if (!deleted) return receiveMemberList(id, list, to);
  pending.delete(id);
  // A playlist that outlives the deletion has to build on it, or the account never takes its songs.
  if (await db.playlists.where('id').equals(id).count())
    members.set(id, { at: updatedAt, keys: [] });
  else members.delete(id);
}

/** Keeps the list for later when its playlist isn't here yet. */
export async function receiveMemberList(
  playlistId: string,
  list: MemberList,
  { state, index, run }: Pick<Received, 'state' | 'index' | 'run'>,
): Promise<void> {
  const deviceId = run.key?.deviceId;
  const last = state.members.get(playlistId);
  const isHere = await db.transaction('rw', db.playlists, async () => {
    const playlist = await db.playlists.get(playlistId);
    if (!playlist) return false;
    const { trackIds } = playlist;
    const local = trackIds.map((id) => memberKey(id, index, deviceId));
    const merged =
      last && sameKeys(local, last.keys) ? list.keys : mergeMembers(last?.keys, local, list.keys);
    const ids = [...new Set(merged.map((key) => memberTrackId(key, index, deviceId)))];
    // The playlist itself did not change: its own time stays.
    if (!sameKeys(ids, trackIds)) {
      run.writes('playlists', [playlistId]);
      await db.playlists.update(playlistId, { trackIds: ids });
    }
    return true;
  });
  if (isHere) {
    state.members.set(playlistId, list);
    state.pending.delete(playlistId);
  } else state.pending.set(playlistId, list);
}
