import {
  db,
  getPlaylist,
  type PlaylistRecord,
  savePlaylist,
  stampRecord,
  type Track,
} from '@/core/db';
import { serverLibrary } from '@/core/server';
import { serverStreamUrl } from '../addresses';
import { writeM3u } from './files';

export function createPlaylist(
  name: string,
  trackIds: readonly string[] = [],
  description?: string,
): Promise<PlaylistRecord> {
  const about = description?.trim();
  return savePlaylist({
    name: name.trim() || 'New playlist',
    ...(about && { description: about }),
    trackIds: [...trackIds],
    source: 'local',
  });
}

export async function updatePlaylist(
  id: string,
  patch: Partial<Pick<PlaylistRecord, 'name' | 'description' | 'coverId'>>,
): Promise<PlaylistRecord> {
  const changed = await change(id, ({ name }) => ({ ...patch, name: patch.name?.trim() || name }));
  return changed ?? notFound();
}

/** Its songs stay in the library. */
export const deletePlaylist = (id: string): Promise<void> => db.playlists.delete(id);

/** With the song that the entry showed: a sync may have moved the entries meanwhile. */
export async function removePlaylistEntry(
  id: string,
  index: number,
  trackId?: string,
): Promise<void> {
  await change(id, ({ trackIds }) => {
    const same = trackId === undefined || trackIds[index] === trackId;
    const at = same ? index : trackIds.indexOf(trackId);
    return at in trackIds ? { trackIds: trackIds.toSpliced(at, 1) } : undefined;
  });
}

export async function movePlaylistEntry(id: string, from: number, to: number): Promise<void> {
  await change(id, ({ trackIds }) => {
    const moved = trackIds[from];
    if (moved === undefined || from === to) return undefined;
    return { trackIds: trackIds.toSpliced(from, 1).toSpliced(to, 0, moved) };
  });
}

/** How much of some songs a playlist holds. */
export type PlaylistMembership = 'in' | 'some' | 'out';

export function playlistMembership(
  playlistTrackIds: readonly string[],
  trackIds: readonly string[],
): PlaylistMembership {
  const held = new Set(playlistTrackIds);
  const wanted = [...new Set(trackIds)];
  const found = wanted.filter((id) => held.has(id)).length;
  if (!found) return 'out';
  return found === wanted.length ? 'in' : 'some';
}

/** What a tap on the playlist's row does. */
export const membershipAction = (membership: PlaylistMembership): 'add' | 'remove' =>
  membership === 'in' ? 'remove' : 'add';

const lockReasons: Partial<Record<PlaylistRecord['source'], string>> = {
  spotify: 'Follows Spotify, change it there',
  youtube: 'Follows YouTube, change it there',
  subsonic: 'Follows your music server',
};

/** Why no songs can be added to a playlist or taken out of it here. */
export const playlistLockReason = ({
  nameSealed,
  source,
}: Pick<PlaylistRecord, 'nameSealed' | 'source'>): string | undefined =>
  nameSealed ? 'Locked on this device' : lockReasons[source];

export function addToPlaylist(id: string, tracks: readonly Track[]): Promise<{ added: number }> {
  return db.transaction('rw', db.playlists, db.tracks, async () => {
    let added = 0;
    await changeSongs(id, (trackIds) => {
      const fresh = idsOf(tracks).filter((one) => !trackIds.includes(one));
      added = fresh.length;
      return [...trackIds, ...fresh];
    });
    await storeMissingTracks(tracks);
    return { added };
  });
}

/** What left a playlist, with the positions it had. */
export interface PlaylistRemoval {
  playlistId: string;
  entries: [index: number, trackId: string][];
}

export async function removeFromPlaylist(
  id: string,
  trackIds: readonly string[],
): Promise<PlaylistRemoval> {
  const gone = new Set(trackIds);
  let entries: PlaylistRemoval['entries'] = [];
  await changeSongs(id, (held) => {
    entries = [...held.entries()].filter(([, trackId]) => gone.has(trackId));
    return held.filter((trackId) => !gone.has(trackId));
  });
  return { playlistId: id, entries };
}

/** Undoes a removal, but for songs that came back meanwhile. */
export async function restorePlaylistEntries({
  playlistId,
  entries,
}: PlaylistRemoval): Promise<void> {
  await change(playlistId, ({ trackIds }) => {
    const missing = entries.filter(([, trackId]) => !trackIds.includes(trackId));
    const restored = [...trackIds];
    for (const [index, trackId] of missing) restored.splice(index, 0, trackId);
    return missing.length ? { trackIds: restored } : undefined;
  });
}

export async function playlistFromTracks(
  name: string,
  tracks: readonly Track[],
): Promise<PlaylistRecord> {
  await storeMissingTracks(tracks);
  return createPlaylist(name, idsOf(tracks));
}

/** As an M3U file. */
export async function playlistFileText(
  playlist: Pick<PlaylistRecord, 'name'>,
  tracks: readonly Track[],
): Promise<string> {
  // The first address fetches the key without which none of them plays.
  const onServer = tracks.find(({ source }) => source === 'server');
  if (onServer) await serverStreamUrl(onServer.ref);
  return writeM3u(
    playlist.name,
    tracks,
    (ref) => new URL(serverLibrary.streamUrl(ref), globalThis.location?.href).href,
  );
}

const idsOf = (tracks: readonly Track[]) => [...new Set(tracks.map(({ id }) => id))];

function notFound(): never {
  throw new Error('Playlist not found');
}

/** Songs found elsewhere come into the library with the playlist that takes them. */
function storeMissingTracks(tracks: readonly Track[]): Promise<void> {
  return db.transaction('rw', db.tracks, async () => {
    const byId = new Map(tracks.map((track) => [track.id, track]));
    const known = await db.tracks.where('id').anyOf(idsOf(tracks)).primaryKeys();
    for (const id of known) byId.delete(id);
    await db.tracks.bulkPut([...byId.values()].map((track) => stampRecord(track)));
  });
}

/**
 * Reads and writes in one step, so that two quick changes of a playlist don't lose songs; without
 * a patch nothing is written.
 */
function change(
  id: string,
  step: (playlist: PlaylistRecord) => Partial<PlaylistRecord> | undefined,
): Promise<PlaylistRecord | undefined> {
  return db.transaction('rw', db.playlists, async () => {
    const playlist = await getPlaylist(id);
    const patch = playlist && step(playlist);
    return patch ? savePlaylist({ ...playlist, ...patch }) : playlist;
  });
}

async function changeSongs(
  id: string,
  step: (trackIds: readonly string[]) => string[],
): Promise<void> {
  const playlist = await change(id, (found) => {
    const reason = playlistLockReason(found);
    if (reason) throw new Error(`${found.name}: ${reason}`);
    const trackIds = step(found.trackIds);
    return trackIds.length === found.trackIds.length ? undefined : { trackIds };
  });
  if (!playlist) notFound();
}
