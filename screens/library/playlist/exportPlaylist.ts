import { downloadBlob, runAction, toast } from '@/components';
import type { PlaylistRecord, Track } from '@/core/db';
import { playlistFileName, playlistFileText } from '@/core/music';

/** Saves a playlist as a file that other players and other Tembrels read. */
export const exportPlaylist = (
  playlist: PlaylistRecord,
  tracks: readonly Track[],
): Promise<boolean> =>
  runAction(async () => {
    const name = playlistFileName(playlist.name);
    const text = await playlistFileText(playlist, tracks);
    downloadBlob(new Blob([text], { type: 'audio/x-mpegurl' }), name);
    toast(`Saved ${name}`);
  });
