import { db, type PlaylistRecord } from '@/core/db';
import { openValue, type SyncKey, sealValue } from '../musicKey';
import { playlistPrint } from './merge';
import type { RemoteDoc, SyncBase, SyncDoc, SyncedPlaylist, WaitingEdit } from './types';

/** What the server must not read of a playlist. */
type Names = Pick<PlaylistRecord, 'name' | 'description' | 'remoteKey'>;

const namesOf = ({ name, description, remoteKey }: Names): Names => ({
  name,
  ...(description && { description }),
  ...(remoteKey && { remoteKey }),
});

const without = ({ name: _, description, remoteKey, ...rest }: SyncedPlaylist) => rest;

export const hasSealedName = ({ nameSealed }: Pick<PlaylistRecord, 'nameSealed'>): boolean =>
  nameSealed !== undefined;

async function open<Playlist extends SyncedPlaylist>(
  playlist: Playlist,
  key: SyncKey | undefined,
): Promise<Playlist | undefined> {
  const { nameSealed: sealed, ...rest } = playlist;
  const names = key && sealed && (await openValue<Names>(key, 'playlist', rest.id, { sealed }));
  return names ? ({ ...rest, ...namesOf(names) } as Playlist) : undefined;
}

/**
 * Names that were closed to this device until it got the key. Their playlists count as unchanged, but
 * for those with an edit that waited for this.
 */
export async function openLocalNames(
  key: SyncKey,
  waiting: SyncBase['waiting'] = {},
): Promise<void> {
  for (const playlist of await db.playlists.filter(hasSealedName).toArray()) {
    const opened = await open(playlist, key);
    if (!opened) continue;
    await db.transaction('rw', db.playlists, async () => {
      const stored = await db.playlists.get(playlist.id);
      if (!stored || stored.nameSealed !== playlist.nameSealed) return;
      const edit = waiting[playlist.id];
      const names = edit ? { ...without(opened), ...namesOf(stored), updatedAt: edit.at } : opened;
      await db.playlists.put({ ...names, trackIds: stored.trackIds });
    });
  }
}

/** Playlists as the account has them, by their id. */
type Locked = ReadonlyMap<string, SyncedPlaylist>;

/**
 * The names that were edited here before this device saw them sealed. Sent in the clear they would
 * give away what the others have sealed, and the sealed text knows nothing of them.
 */
export function waitingEdits(
  base: SyncBase | undefined,
  local: SyncDoc,
  locked: Locked | undefined,
): SyncBase['waiting'] {
  if (!base) return undefined;
  const waiting = local.playlists.flatMap((playlist): [string, WaitingEdit][] => {
    const { id, updatedAt: at } = playlist;
    if (!(locked ? locked.has(id) : hasSealedName(playlist))) return [];
    const known = base.waiting?.[id];
    if (hasSealedName(playlist)) return known ? [[id, known]] : [];
    const agreedAt = base.stamps.playlists?.[id];
    const print = base.playlists?.[id];
    if (at === agreedAt || playlistPrint(playlist) === print) return [];
    return [[id, { at, ...(agreedAt !== undefined && { agreedAt }), ...(print && { print }) }]];
  });
  return waiting.length ? Object.fromEntries(waiting) : undefined;
}

/** Once its playlist is open, an edit that waited meets the account's as if no time had passed. */
export function withWaiting(base: SyncBase | undefined, local: SyncDoc): SyncBase | undefined {
  if (!base?.waiting) return base;
  const stamps = { ...base.stamps.playlists };
  const playlists = { ...base.playlists };
  for (const playlist of local.playlists) {
    const { id } = playlist;
    const edit = base.waiting[id];
    if (!edit || hasSealedName(playlist)) continue;
    delete stamps[id];
    delete playlists[id];
    if (edit.agreedAt !== undefined) stamps[id] = edit.agreedAt;
    if (edit.print) playlists[id] = edit.print;
  }
  return { ...base, stamps: { ...base.stamps, playlists: stamps }, playlists };
}

export interface OpenedNames {
  doc: RemoteDoc;
  /** Those that stay closed. */
  locked: Locked;
  /** Some are readable on the server, or for nobody any more, and have to be sealed. */
  isDue: boolean;
}

export async function openDocPlaylists(
  remote: RemoteDoc,
  local: SyncDoc,
  key: SyncKey | undefined,
): Promise<OpenedNames> {
  const here = new Map(local.playlists.map((playlist) => [playlist.id, playlist]));
  const locked = new Map<string, SyncedPlaylist>();
  let isDue = false;
  const playlists = await Promise.all(
    (remote.playlists ?? []).map(async (playlist): Promise<SyncedPlaylist> => {
      const { nameSealed } = playlist;
      if (!nameSealed) {
        if (key) isDue = true;
        return playlist;
      }
      const opened = await open(playlist, key);
      if (opened) return opened;
      const known = here.get(playlist.id);
      if (key && known && !hasSealedName(known)) {
        isDue = true;
        const { nameSealed: _, ...rest } = without(playlist);
        return { ...rest, ...namesOf(known) };
      }
      locked.set(playlist.id, playlist);
      const names = known ? namesOf(known) : { name: '' };
      return { ...without(playlist), ...names, name: names.name || 'Locked playlist', nameSealed };
    }),
  );
  return { doc: { ...remote, ...(remote.playlists && { playlists }) }, locked, isDue };
}

/** What this device can't open goes on as it came, with its own time where an edit waits here. */
export const keepSealed = (
  doc: SyncDoc,
  locked: Locked,
  waiting: SyncBase['waiting'] = {},
): SyncDoc =>
  locked.size
    ? {
        ...doc,
        playlists: doc.playlists.map((playlist) => {
          const theirs = locked.get(playlist.id);
          if (!theirs?.nameSealed) return playlist;
          const { nameSealed, updatedAt } = theirs;
          return { ...playlist, nameSealed, ...(playlist.id in waiting && { updatedAt }) };
        }),
      }
    : doc;

/** The document as the server gets it. */
export async function sealNames(doc: SyncDoc, key: SyncKey | undefined): Promise<SyncDoc> {
  const playlists = await Promise.all(
    doc.playlists.map(async (playlist) => {
      if (!hasSealedName(playlist) && !key) return playlist;
      const nameSealed =
        playlist.nameSealed ??
        (key && (await sealValue(key, 'playlist', playlist.id, namesOf(playlist))).sealed);
      return { ...without(playlist), name: '', nameSealed };
    }),
  );
  return { ...doc, playlists };
}
