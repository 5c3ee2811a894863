import { db, type PlaylistRecord } from '@/core/db';
import { openValue, type SyncKey, sealValue } from '../musicKey';
import type { RemoteDoc, SyncDoc, SyncedPlaylist } from './types';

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

/** Names that were closed to this device until it got the key. Their playlists count as unchanged. */
export async function openLocalNames(key: SyncKey): Promise<void> {
  for (const playlist of await db.playlists.filter(hasSealedName).toArray()) {
    const opened = await open(playlist, key);
    if (!opened) continue;
    await db.transaction('rw', db.playlists, async () => {
      const stored = await db.playlists.get(playlist.id);
      if (!stored || stored.nameSealed !== playlist.nameSealed) return;
      await db.playlists.put({ ...opened, trackIds: stored.trackIds });
    });
  }
}

export interface OpenedNames {
  doc: RemoteDoc;
  /** The sealed texts of those that stay closed, by playlist. */
  locked: Map<string, string>;
  /** Some are readable on the server, or for nobody any more, and have to be sealed. */
  isDue: boolean;
}

export async function openDocPlaylists(
  remote: RemoteDoc,
  local: SyncDoc,
  key: SyncKey | undefined,
): Promise<OpenedNames> {
  const here = new Map(local.playlists.map((playlist) => [playlist.id, playlist]));
  const locked = new Map<string, string>();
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
      locked.set(playlist.id, nameSealed);
      const names = known ? namesOf(known) : { name: '' };
      return { ...without(playlist), ...names, name: names.name || 'Locked playlist', nameSealed };
    }),
  );
  return { doc: { ...remote, ...(remote.playlists && { playlists }) }, locked, isDue };
}

/** What this device can't open goes on as it came. */
export const keepSealed = (doc: SyncDoc, locked: ReadonlyMap<string, string>): SyncDoc =>
  locked.size
    ? {
        ...doc,
        playlists: doc.playlists.map((playlist) => {
          const nameSealed = locked.get(playlist.id);
          return nameSealed ? { ...playlist, nameSealed } : playlist;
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
      return { ...without(playlist), name: '', nameSealed } as SyncedPlaylist;
    }),
  );
  return { ...doc, playlists };
}
