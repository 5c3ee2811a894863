import { runAction, toast } from '@/components';
import type { PlaylistRecord, Track } from '@/core/db';
import { playlistFileName, playlistFileText } from '@/core/music';

/** The browser reads the address after the click. */
const releaseAfterMs = 2000;

/** Saves a playlist as a file that other players and other Tembrels read. */
export const exportPlaylist = (
  playlist: PlaylistRecord,
  tracks: readonly Track[],
): Promise<boolean> =>
  runAction(async () => {
    const name = playlistFileName(playlist.name);
    const text = await playlistFileText(playlist, tracks);
    const link = document.createElement('a');
    link.href = URL.createObjectURL(new Blob([text], { type: 'audio/x-mpegurl' }));
    link.download = name;
    link.click();
    setTimeout(() => URL.revokeObjectURL(link.href), releaseAfterMs);
    toast(`Saved ${name}`);
  });
