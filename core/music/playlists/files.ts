/*
 * Turns the text of M3U and PLS playlists into entries, and tracks into M3U text. Both readers get
 * their facts from the same small helpers, which leave out a key they have no value for, so that
 * entries can be merged by spreading. Writing asks for a location for each track and falls back to
 * its label. Nothing is stored or kept between calls.
 */
import type { Track } from '@/core/db';
import { fileExtension, fileName, fileStem, splitArtistTitle } from '@/core/text';
import { youTubeAddress } from './songAddress';

export interface PlaylistEntry {
  /** The address or path as written. */
  location: string;
  title?: string;
  artist?: string;
  durationSec?: number;
}

export interface PlaylistFile {
  name?: string;
  entries: PlaylistEntry[];
}

type EntryFacts = Omit<PlaylistEntry, 'location'>;

/**
 * The "://" is required, so C:\Music\a.mp3 counts as a path, and file: addresses are ruled out on
 * purpose.
 */
export const isRemoteLocation = (location: string): boolean =>
  /^(?!file:)[a-z][a-z\d+.-]*:\/\//i.test(location);

/** Reads M3U, M3U8 and PLS. Whatever the text holds, it never fails. */
export function readPlaylistFile(name: string, text: string): PlaylistFile {
  const clean = text.replace(/^\ufeff/, '').replace(/\r\n?/g, '\n');
  const extension = fileExtension(fileName(name));
  // The extension decides first; the header counts only where the extension is neither pls nor m3u
  // or m3u8.
  const isPls =
    extension === 'pls' || (!/^m3u8?$/.test(extension) && /^\s*\[playlist\]/i.test(clean));
  const file = isPls ? { entries: readPls(clean) } : readM3u(clean);
  // The spread comes last, so a #PLAYLIST name wins over the file's own.
  return { name: fileStem(fileName(name)) || undefined, ...file };
}

function readM3u(text: string): PlaylistFile {
  const file: PlaylistFile = { entries: [] };
  // Held until the next location takes them; other "#" lines in between don't clear them.
  let facts: EntryFacts = {};
  for (const line of text.split('\n').map((one) => one.trim())) {
    if (!line) continue;
    const [, directive, rest = ''] = /^#(EXTINF|PLAYLIST):(.*)/i.exec(line) ?? [];
    if (directive?.toUpperCase() === 'EXTINF') facts = readExtInf(rest);
    else if (directive) {
      // A blank name removes the key altogether, because an undefined one would overwrite the
      // file's name in readPlaylistFile.
      if (rest.trim()) file.name = rest.trim();
      else delete file.name;
    } else if (!line.startsWith('#')) {
      file.entries.push({ location: line, ...facts });
      facts = {};
    }
  }
  return file;
}

/** `215 key="a, b",Artist - Title`: a comma in quotes ends nothing. */
function readExtInf(text: string): EntryFacts {
  // From `215 tvg="a, b",Dusk - Low` the length part is `215 tvg="a, b"`, of which the first word
  // counts. With no comma outside quotes, the whole text is the length part.
  const [, length = text, label = ''] = /^((?:[^",]|"[^"]*")*),(.*)$/.exec(text) ?? [];
  return { ...seconds(length.trim().split(/\s/)[0]), ...names(label) };
}

function seconds(text = ''): EntryFacts {
  const durationSec = Number(text);
  // Players write -1 for an unknown length, so that, 0 and anything that is no number give no
  // duration.
  return durationSec > 0 && Number.isFinite(durationSec) ? { durationSec } : {};
}

function names(text: string): EntryFacts {
  const { artist, title } = splitArtistTitle(text.trim());
  return { ...(title && { title }), ...(artist && { artist }) };
}

function readPls(text: string): PlaylistEntry[] {
  const entries = new Map<number, Partial<PlaylistEntry>>();
  // The blanks exclude line breaks, so a match can't run into the next line. The first "=" ends
  // the key: file1=a=1.mp3 gives a=1.mp3.
  for (const [, key = '', number, value = ''] of text.matchAll(
    /^[^\S\n]*(file|title|length)(\d+)[^\S\n]*=(.*)$/gim,
  )) {
    const entry = entries.get(Number(number)) ?? {};
    const facts = {
      file: () => ({ location: value.trim() }),
      title: () => names(value),
      length: () => seconds(value.trim()),
    }[key.toLowerCase()];
    entries.set(Number(number), { ...entry, ...facts?.() });
  }
  // The numbers set the order, not the lines, and an entry without a file is dropped.
  return [...entries]
    .sort(([a], [b]) => a - b)
    .flatMap(([, { location, ...facts }]) => (location ? { location, ...facts } : []));
}

const oneLine = (text: string) => text.replace(/\s+/g, ' ').trim();

/** `serverUrl` gives the address of a song in the account server's library. */
export function writeM3u(
  name: string,
  tracks: readonly Track[],
  serverUrl?: (ref: string) => string,
): string {
  const lines = tracks.flatMap((track) => {
    const label = oneLine([track.artist, track.title].filter(Boolean).join(' - '));
    const lasts = track.source !== 'stream' && track.durationMs > 0;
    const length = lasts ? Math.round(track.durationMs / 1000) : -1;
    // Every blank counts in the name of a file.
    const location = locationOf(track, serverUrl).replace(/[\r\n]+/g, ' ') || label;
    // A line that begins with "#" would be read as a comment.
    return [`#EXTINF:${length},${label}`, location.replace(/^#/, './#')];
  });
  return `${['#EXTM3U', `#PLAYLIST:${oneLine(name)}`, ...lines].join('\n')}\n`;
}

function locationOf(
  { source, ref, file }: Track,
  serverUrl: ((ref: string) => string) | undefined,
): string {
  // A local song without a path or name, or a server song without serverUrl, leaves writeM3u to
  // use the label.
  switch (source) {
    case 'local':
      return file?.path || file?.name || '';
    case 'server':
      return serverUrl?.(ref) ?? '';
    case 'youtube':
      return youTubeAddress(ref);
    default:
      return ref;
  }
}

export const playlistFileName = (name: string): string =>
  `${oneLine(name.replace(/[\\/:*?"<>|]+/g, ' ')) || 'playlist'}.m3u8`;
