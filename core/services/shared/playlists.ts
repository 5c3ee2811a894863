import { db, editTime, type PlaylistRecord, type PlaylistSource, putKv } from '@/core/db';
import { newId } from '@/core/text';
import { downloadCover } from './covers';

export interface ImportedPlaylistFields {
  name: string;
  description?: string;
  trackIds: string[];
  source: PlaylistSource;
  coverId?: string;
}

/**
 * Keeps a service's playlist under its name there, so that importing it again refreshes the same
 * one, also after the listener renamed it. Found and written in one step, for two imports at once.
 */
export async function saveImportedPlaylist(
  remoteKey: string,
  fields: ImportedPlaylistFields,
): Promise<PlaylistRecord> {
  const noteId = `import:playlist:${remoteKey}`;
  return db.transaction('rw', db.playlists, db.kv, async () => {
    const noted = (await db.kv.get(noteId))?.value;
    const playlists = await db.playlists.toArray();
    const former =
      playlists.find(({ id }) => id === noted) ??
      playlists.find((playlist) => playlist.remoteKey === remoteKey) ??
      playlists.find(
        ({ remoteKey, source, name }) =>
          !remoteKey && source === fields.source && name === fields.name,
      );
    const now = Date.now();
    const record: PlaylistRecord = {
      ...fields,
      id: former?.id ?? newId(),
      createdAt: former?.createdAt ?? now,
      updatedAt: Math.max(now, (former?.updatedAt ?? 0) + 1),
      coverId: fields.coverId ?? former?.coverId,
      remoteKey,
    };
    await db.playlists.put(record);
    if (noted !== record.id) await putKv(noteId, record.id);
    return record;
  });
}

/** Fetches a playlist's own picture, for which its songs don't wait. */
export async function addPlaylistCover(
  playlistId: string,
  coverId: string,
  url: string,
): Promise<void> {
  if (!(await downloadCover(coverId, url))) return;
  await db.playlists
    .update(playlistId, (playlist) => {
      if (playlist.coverId === coverId) return;
      playlist.coverId = coverId;
      playlist.updatedAt = editTime(playlist);
    })
    .catch((error) => console.warn('[tembrel] cover', coverId, error));
}
