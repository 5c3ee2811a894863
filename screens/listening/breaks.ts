import { useEffect, useState } from 'react';
import { type BreakRecord, type SongSummary, watchQuery } from '@/core/db';
import { listBreaks } from '@/core/radio';

/** What aired last, the newest first; undefined until it is read. */
export function useBreaks(limit = 50, stationId?: string): BreakRecord[] | undefined {
  const [breaks, setBreaks] = useState<BreakRecord[]>();
  useEffect(() => watchQuery(() => listBreaks(limit, stationId), setBreaks), [limit, stationId]);
  return breaks;
}

const songText = ({ title, artist }: SongSummary) => (artist ? `${title} · ${artist}` : title);

/** Between which songs a break aired, or during which one the listener called in. */
export function breakSongsText({ topics, songBefore, songAfter }: BreakRecord): string {
  const before = songBefore && songText(songBefore);
  if (topics.includes('callin')) return before ? `During ${before}` : '';
  const after = songAfter && songText(songAfter);
  if (before && after) return `After ${before}, before ${after}`;
  if (before) return `After ${before}`;
  return after ? `Before ${after}` : '';
}
