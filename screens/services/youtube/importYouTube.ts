/*
 * Imports a YouTube playlist while a toast tells how far the reading is, then reports the result
 * in a second toast. Making a station runs through the same import, so it shows the same progress.
 */
import { toast } from '@/components';
import type { YouTubePlaylist } from '@/core/server';
import { importYouTubePlaylist, type YouTubeImport, youTubeImportSummary } from '@/core/services';
import { countNoun } from '@/core/text';
import { makeServiceStation } from '../play';

/**
 * Used when there is a summary to read; without one the toast gets no duration of its own.
 */
const summaryMs = 9000;

/**
 * Read 50 of a known 120 and both numbers are written; with no total, just the count read. A total
 * of 0 still counts as known.
 */
const readText = (read: number, total?: number) =>
  total === undefined
    ? `${countNoun(read, 'video')} read`
    : `${read.toLocaleString('en-US')} of ${countNoun(total, 'video')} read`;

/** Brings a whole playlist in, and says how far it is. */
export async function importYouTubeWithProgress(playlist: YouTubePlaylist): Promise<YouTubeImport> {
  const progress = toast({
    title: 'Importing from YouTube',
    description: 'Reading the playlist…',
    duration: 0,
  });
  try {
    const imported = await importYouTubePlaylist(playlist, {
      onProgress: (...read) => progress.update({ description: readText(...read) }),
    });
    const summary = youTubeImportSummary(imported);
    toast({
      title: `${countNoun(imported.tracks.length, 'video')} in ${imported.playlist.name}`,
      description: summary || undefined,
      tone: 'success',
      duration: summary ? summaryMs : undefined,
    });
    return imported;
  } finally {
    // Calling the toast closes it, after success and failure alike. A failed import still rejects
    // to the caller.
    progress();
  }
}

/**
 * The station refers to the id the library gave the playlist, while the seed keeps the one from
 * YouTube.
 */
export async function makeYouTubeStation(playlist: YouTubePlaylist): Promise<void> {
  const { id, name } = (await importYouTubeWithProgress(playlist)).playlist;
  await makeServiceStation(
    { kind: 'youtube-playlist', ref: id },
    { name, description: 'From YouTube', seed: `youtube:${playlist.id}` },
  );
}
