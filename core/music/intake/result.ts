/*
 * Turns the counts of an ended import into the one message shown for it. The order of the cases
 * matters: full storage outweighs all counts, and an import that found nothing comes before the
 * details are put together.
 */
import type { ImportState } from './importQueue';

export interface ImportResult {
  title: string;
  description?: string;
  tone?: 'success' | 'error';
}

/** What the listener is told of an import that ended. */
export function importResult(state: ImportState): ImportResult {
  const { added, duplicates, failed, playlists, storageFull, total } = state;
  if (storageFull)
    return {
      title: 'This device is out of storage',
      description: 'Some songs were not added. Free up space and try again.',
      tone: 'error',
    };
  if (!added && !total && !playlists)
    return {
      title: 'No music found',
      description: 'Pick audio files like MP3, M4A, FLAC, OGG or WAV.',
    };
  // Counts of 0 drop out: 2 duplicates and 1 playlist give "2 already in your library · 1 playlist
  // added".
  const details = [
    duplicates && `${duplicates} already in your library`,
    failed && `${failed} could not be read`,
    playlists && `${playlists} playlist${playlists === 1 ? '' : 's'} added`,
  ].filter(Boolean);
  const description = details.join(' · ') || undefined;
  if (added)
    return { title: `Added ${added} song${added === 1 ? '' : 's'}`, description, tone: 'success' };
  return { title: playlists && !total ? 'Playlist imported' : 'Nothing new to add', description };
}
