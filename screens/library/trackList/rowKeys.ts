import type { Track } from '@/core/db';

/** A row that moves stays the same element and keeps the focus, also where a song comes twice. */
export function rowKeys(tracks: readonly Track[]): string[] {
  const seen = new Map<string, number>();
  return tracks.map(({ id }) => {
    const again = seen.get(id) ?? 0;
    seen.set(id, again + 1);
    return `${again} ${id}`;
  });
}
