/*
 * Finds artists and albums by typed words, for use as picks. An index of the song list is built
 * once and reused; each search filters it, groups the matching album entries by album and ranks
 * both lists the same way. Matching works on normalized keys, while the results carry names as the
 * songs spell them. Internet radio is left out of the index.
 */
import type { Track } from '@/core/db';
import { normalizeText } from '@/core/text';
import { albumArtistOf, albumId, sharedArtist } from '../library/albums';
import { type Group, groupBy } from '../library/groups';
import { nameKey } from '../library/nameKey';
import { oncePer } from '../library/once';
import { compareTexts, trackOrder } from '../library/order';
import { artistKeys, type FocusPick, pickableArtists } from './match';

export interface PickResult {
  pick: FocusPick;
  /** Songs. */
  count: number;
  artworkId?: string;
  artUrl?: string;
  /** An album's artist. */
  sub?: string;
}

interface ArtistEntry {
  name: string;
  key: string;
  count: number;
  artworkId?: string;
  artUrl?: string;
}

interface AlbumEntry {
  track: Track;
  id: string;
  /** The matching keys of its album and its album artist. */
  title: string;
  by: string;
}

/** Worked out once for each list of songs. */
const pickIndex = oncePer((tracks: readonly Track[]) => {
  const counts = new Map<string, number>();
  const artists = new Map<string, ArtistEntry>();
  const albums: AlbumEntry[] = [];
  for (const track of tracks) {
    if (track.source === 'stream') continue;
    // Counts by the wider set of keys that a pick is tested with, so the number shown is what an
    // artist pick would match. The keys are distinct, so a song counts once for each.
    for (const key of artistKeys(track)) counts.set(key, (counts.get(key) ?? 0) + 1);
    for (const name of pickableArtists(track)) {
      const key = nameKey(name);
      // The first spelling met is the one shown; later songs only fill in artwork that is still
      // lacking.
      const entry = artists.get(key) ?? { name, key, count: 0 };
      entry.artworkId ??= track.artworkId;
      entry.artUrl ??= track.artUrl;
      artists.set(key, entry);
    }
    if (track.album.trim())
      albums.push({
        track,
        id: albumId(track),
        title: nameKey(track.album),
        by: nameKey(albumArtistOf(track)),
      });
  }
  // Waits for the end of the pass, when the counts are complete.
  for (const entry of artists.values()) entry.count = counts.get(entry.key) ?? 0;
  return { artists: [...artists.values()], albums };
});

/** The artists and albums a station can be narrowed to, best matches first. */
export function searchPicks(
  tracks: readonly Track[],
  query: string,
  limit = 6,
): { artists: PickResult[]; albums: PickResult[] } {
  const key = normalizeText(query);
  const words = key.split(' ').filter(Boolean);
  // True for an empty query, which therefore lists everything up to the limit.
  const holdsAll = (text: string) => words.every((word) => text.includes(word));
  const index = pickIndex(tracks);

  // All words must be in the title or all in the artist: "dusk coast" does not find "Coast" by
  // Dusk.
  const albums = groupBy(
    index.albums.filter(({ title, by }) => holdsAll(title) || holdsAll(by)),
    ({ id }) => id,
  );

  return {
    artists: best(
      index.artists.filter((artist) => holdsAll(artist.key)),
      key,
      limit,
    ).map(({ key: _, name, ...found }) => ({ pick: { kind: 'artist', name }, ...found })),
    albums: best([...albums.values()].map(albumFound), key, limit).map(
      ({ key: _, name, sub, ...found }) => ({
        pick: { kind: 'album', name, artist: sub },
        ...found,
        sub,
      }),
    ),
  };
}

/**
 * A group has at least one entry, whose song gives the album its name and key. The address of the
 * artwork comes from the first song in track order that has one.
 */
function albumFound(entries: Readonly<Group<AlbumEntry>>) {
  const [first] = entries;
  const tracks = entries.map(({ track }) => track) as Group<Track>;
  return {
    name: first.track.album,
    key: first.title,
    count: entries.length,
    artworkId: tracks.find(({ artworkId }) => artworkId)?.artworkId,
    artUrl: tracks.filter(({ artUrl }) => artUrl).sort(trackOrder)[0]?.artUrl,
    sub: sharedArtist(tracks),
  };
}

function best<T extends { name: string; key: string; count: number }>(
  found: readonly T[],
  query: string,
  limit: number,
): T[] {
  // For "du": "du" ranks 0, "dusk" 1, "the dusk" 2 and "fondu" 3. An album's key is its title, so
  // one found through its artist alone usually ranks 3.
  const rank = ({ key }: T) => {
    if (!query || key === query) return 0;
    if (key.startsWith(query)) return 1;
    return key.includes(` ${query}`) ? 2 : 3;
  };
  // Equal ranks go by the number of songs, then by name. The sort works on the new array from map,
  // not on the caller's.
  return found
    .map((one) => ({ one, rank: rank(one) }))
    .sort(
      (a, b) =>
        a.rank - b.rank || b.one.count - a.one.count || compareTexts(a.one.name, b.one.name),
    )
    .slice(0, limit)
    .map(({ one }) => one);
}
