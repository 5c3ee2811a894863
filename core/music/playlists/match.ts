import type { Track } from '@/core/db';
import { fileName, fileStem, normalizeText, titleFromFileName } from '@/core/text';
import { groupBy } from '../library/groups';
import { normalizeStreamUrl } from '../streams/address';
import { isRemoteLocation, type PlaylistEntry } from './files';
import { decoded, songOfAddress } from './songAddress';

export interface EntryMatch {
  entry: PlaylistEntry;
  track?: Track;
  /** How the song was found. */
  method?: 'url' | 'path' | 'file' | 'stem' | 'tags' | 'title';
}

/** Finds the library's song for each entry of a playlist file. */
export function matchPlaylistEntries(
  entries: readonly PlaylistEntry[],
  tracks: readonly Track[],
): EntryMatch[] {
  const find = songFinder(tracks);
  return entries.map((entry) => {
    const location = entry.location.trim();
    const ways = isRemoteLocation(location)
      ? { url: () => find.address(location) }
      : fileWays(find, filePath(location), entry);
    for (const [method, way] of Object.entries(ways)) {
      const track = way();
      if (track) return { entry, track, method: method as keyof typeof ways };
    }
    return { entry };
  });
}

/** From the surest way to the weakest. */
function fileWays(find: SongFinder, path: string, entry: PlaylistEntry) {
  // Some players write a plain path as they would an address.
  const plain = decoded(path).toLowerCase();
  const title = entry.title || titleFromFileName(plain);
  const either = (way: (path: string) => Track | undefined) => way(path) ?? way(plain);
  return {
    path: () => either(find.pathTail),
    file: () => either((path) => find.name(fileName(path))[0]),
    stem: () => either((path) => find.stem(normalizeText(fileStem(fileName(path))))[0]),
    tags: () => (entry.artist ? find.tags(tagKey(entry.artist, title))[0] : undefined),
    title: () => {
      const [only, another] = find.title(normalizeText(title));
      return another ? undefined : only;
    },
  };
}

/** A path as players write it, in the form the library keeps. */
function filePath(location: string): string {
  let path = location.replaceAll('\\', '/');
  if (/^file:/i.test(path)) {
    // Cut before decoding, or a "#" in a file's name would end it.
    path = decoded(path.replace(/^file:\/*/i, '/').replace(/[?#].*$/s, ''));
  }
  return path.replace(/^\.\//, '').toLowerCase();
}

const streamAddress = (text: string) => {
  try {
    return normalizeStreamUrl(text);
  } catch {
    return text;
  }
};

const tagKey = (artist: string, title: string) =>
  `${normalizeText(artist)}\0${normalizeText(title)}`;

type SongFinder = ReturnType<typeof songFinder>;

function songFinder(tracks: readonly Track[]) {
  /** Songs by a key of theirs, grouped when the first entry asks for one. */
  const by = (keyOf: (track: Track) => string | undefined) => {
    let groups: ReadonlyMap<string, readonly Track[]> | undefined;
    return (key: string): readonly Track[] => {
      groups ??= groupBy(tracks, keyOf);
      return groups.get(key) ?? [];
    };
  };
  const streams = by(({ source, ref }) => (source === 'stream' ? streamAddress(ref) : undefined));
  const refs = by(({ source, ref }) => `${source}:${ref}`);
  const anyRef = by(({ ref }) => ref);
  const paths = by(({ file }) => file?.path?.toLowerCase());
  return {
    address(location: string): Track | undefined {
      const song = songOfAddress(location);
      if (song) return refs(`${song.source}:${song.ref}`)[0];
      return streams(streamAddress(location))[0] ?? anyRef(location)[0];
    },
    /** The library may know only the end of the path, from the folder that was picked. */
    pathTail(path: string): Track | undefined {
      for (let tail = path; ; tail = tail.slice(tail.indexOf('/') + 1)) {
        const [track] = paths(tail);
        if (track || !tail.includes('/')) return track;
      }
    },
    name: by(({ file }) => file?.name.toLowerCase()),
    stem: by(({ file }) => file && normalizeText(fileStem(file.name))),
    tags: by(({ artist, title }) => tagKey(artist, title)),
    title: by(({ title }) => normalizeText(title)),
  };
}
