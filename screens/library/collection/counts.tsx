import type { Track } from '@/core/db';
import { formatDuration } from '@/core/text';

/** "1 song", "1204 songs": without the groups of digits that longer texts have. */
export const plainCount = (count: number, noun: string): string =>
  `${count} ${noun}${count === 1 ? '' : 's'}`;

/** "12 songs, 48 min"; without a length while none is known. */
export function SongCount({ tracks }: { tracks: readonly Track[] }) {
  const durationMs = tracks.reduce((sum, track) => sum + (track.durationMs || 0), 0);
  return (
    <>
      <b>{plainCount(tracks.length, 'song')}</b>
      {durationMs > 0 && `, ${formatDuration(durationMs)}`}
    </>
  );
}
