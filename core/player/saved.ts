import { db, getKv, putKv, type Track } from '@/core/db';
import type { PlayQueue } from './queue';
import type { RepeatMode } from './types';

export interface PlayerPrefs {
  volume: number;
  muted: boolean;
  shuffle: boolean;
  repeat: RepeatMode;
  crossfadeMs: number;
}

interface PlayerResume {
  /** Whole records, so that songs which are in no library come back too. */
  items: readonly Track[];
  /** The ids of the unshuffled order, while shuffle is on. */
  original?: string[];
  index: number;
  positionMs: number;
}

export const defaultPrefs: PlayerPrefs = {
  volume: 0.85,
  muted: false,
  shuffle: false,
  repeat: 'off',
  crossfadeMs: 0,
};

const prefsId = 'player:prefs';
const resumeId = 'player:resume';
const maxItems = 2000;
/** How many played songs stay within reach of "previous" when a long queue is cut. */
const playedItems = 100;

export async function readPrefs(): Promise<PlayerPrefs> {
  const stored = (await getKv<Partial<PlayerPrefs>>(prefsId))?.value;
  return { ...defaultPrefs, ...stored };
}

export async function writePrefs(prefs: PlayerPrefs): Promise<void> {
  await putKv(prefsId, prefs);
}

export async function saveResume(queue: PlayQueue, positionMs: number): Promise<void> {
  const start = Math.max(0, Math.min(queue.index - playedItems, queue.items.length - maxItems));
  const items = queue.items.slice(start, start + maxItems);
  const kept = new Set(items);
  const original = queue.original?.filter((track) => kept.has(track)).map(({ id }) => id);
  const resume: PlayerResume = {
    items,
    index: queue.index - start,
    positionMs,
    ...(original && { original }),
  };
  await putKv(resumeId, resume);
}

/**
 * Where the current song stood when the page went. The database may not finish a write by then;
 * the browser's small store does.
 */
const placeKey = 'tembrel.place';
interface Place {
  id: string;
  positionMs: number;
  at: number;
}

export function savePlace({ items, index }: PlayQueue, positionMs: number): void {
  const id = items[index]?.id;
  if (!id) return;
  const place: Place = { id, positionMs, at: Date.now() };
  try {
    localStorage.setItem(placeKey, JSON.stringify(place));
  } catch {
    // Without it the last write to the database counts.
  }
}

/** The place in this song, when it was left later than `since`. */
function takePlace(songId: string | undefined, since: number): number | undefined {
  try {
    const place = JSON.parse(localStorage.getItem(placeKey) ?? 'null') as Place | null;
    localStorage.removeItem(placeKey);
    return place && place.id === songId && place.at >= since ? place.positionMs : undefined;
  } catch {
    return undefined;
  }
}

/** The queue as it was left, with the songs as the library has them now. */
export async function loadResume(): Promise<(PlayQueue & { positionMs: number }) | undefined> {
  const record = await getKv<PlayerResume>(resumeId);
  const saved = record?.value;
  if (!saved?.items.length) return undefined;
  const place = takePlace(saved.items[saved.index]?.id, record?.updatedAt ?? 0);

  // One record a song, however often it is queued: the queue tells its items apart as objects.
  const songs = new Map(saved.items.map((track) => [track.id, track]));
  const ids = [...songs.keys()];
  const records = await db.tracks.bulkGet(ids);
  for (const [at, id] of ids.entries()) {
    const record = records[at];
    if (record) songs.set(id, record);
    // A local song that left the library took its sound with it.
    else if (songs.get(id)?.source === 'local') songs.delete(id);
  }
  const remaining = (list: readonly string[]) => list.flatMap((id) => songs.get(id) ?? []);

  const queued = saved.items.map((track) => track.id);
  const items = remaining(queued);
  if (!items.length) return undefined;
  const stays = songs.has(queued[saved.index] ?? '');
  const original = remaining(saved.original ?? []);
  return {
    items,
    // By place and not by id: a station's queue holds its songs several times.
    index: stays
      ? remaining(queued.slice(0, saved.index)).length
      : Math.max(0, Math.min(saved.index, items.length - 1)),
    positionMs: stays ? (place ?? saved.positionMs) : 0,
    ...(original.length && { original }),
  };
}
