/*
 * Finds the songs of a station and shares one pending or finished load among the components that
 * ask. useStationSongs asks once it is open, stationSongs reuses or replaces the single cached
 * promise, and load turns failures into an empty list.
 */
import { useEffect, useState } from 'react';
import type { Station, Track } from '@/core/db';

type Songs = readonly Track[];

const freshMs = 30_000;

/** The last station's songs: a long list, worth sharing and not worth keeping. */
let last: { stationId: string; at: number; songs: Promise<Songs> } | undefined;

function stationSongs(station: Station): Promise<Songs> {
  const now = Date.now();
  // The promise is stored before it settles, so a second caller joins the same load. A failed load
  // is kept as an empty list for up to 30 seconds too.
  if (last?.stationId !== station.id || now - last.at > freshMs)
    last = { stationId: station.id, at: now, songs: load(station) };
  return last.songs;
}

async function load(station: Station): Promise<Songs> {
  try {
    const { stationTracks } = await import('@/stores/onDemand');
    const { tracks, live, anyApp } = await stationTracks(station, { focus: null });
    return live || anyApp ? [] : tracks;
  } catch (error) {
    console.error('[tembrel] songs of a station', error);
    return [];
  }
}

/** All that a station can be narrowed to; undefined until it is known. */
export function useStationSongs(station: Station, open: boolean): Songs | undefined {
  const [found, setFound] = useState<{ stationId: string; songs: Songs }>();
  useEffect(() => {
    if (!open) return;
    let wanted = true;
    void stationSongs(station).then((songs) => {
      if (wanted) setFound({ stationId: station.id, songs });
    });
    return () => {
      wanted = false;
    };
  }, [open, station]);
  // Hides the former station's songs until the new ones arrive.
  return found?.stationId === station.id ? found.songs : undefined;
}
