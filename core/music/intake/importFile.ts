/*
 * Takes one picked file into the library: an audio file as a song, or a playlist file as a
 * playlist of songs the library has. Audio is hashed and its tags read freely in parallel, but the
 * last look for a duplicate and the storing happen in turn. A playlist is matched against the
 * library, its unknown radio addresses are added as streams, and only then is it saved.
 */
import { type PlaylistRecord, savePlaylist, type Track } from '@/core/db';
import { serial } from '@/core/flow';
import { decodeText, fileExtension, hash53, newId } from '@/core/text';
import { libraryTracks } from '../library/library';
import { fileHash, type SongIndex } from '../library/songIndex';
import { storeSong } from '../library/stored';
import { isRemoteLocation, type PlaylistEntry, readPlaylistFile } from '../playlists/files';
import { matchPlaylistEntries } from '../playlists/match';
import { songOfAddress } from '../playlists/songAddress';
import { addStreams } from '../streams/add';
import { type ImportItem, importMimeTypes } from './pickedFiles';
import { readTagsFromFile } from './tags';

/** Two copies that are read at the same time are stored one after the other, so one is found. */
const inTurn = serial();

/** Resolves to nothing when the library has the song, which `index` tells and learns. */
export async function importAudioFile(
  { file, path }: ImportItem,
  index: SongIndex,
): Promise<Track | undefined> {
  // The hash comes first, so a file the library already has is dropped before its tags are read.
  const hash = await fileHash(file);
  if (index.hasFile(hash)) return undefined;
  const { picture, ...tags } = await readTagsFromFile(file);
  // For a file without a type, the extension decides. Its audio is sliced with this type below, so
  // that the stored blob carries one.
  const mime = file.type || importMimeTypes[fileExtension(file.name)] || 'audio/mpeg';
  return inTurn(async () => {
    // Asked again inside the turn, now by tags as well: another reader may have stored the song
    // while this one was reading.
    if (index.find({ ...tags, hash })) return undefined;
    // The artwork id comes from the picture's bytes, so songs with the same cover share one id.
    const stored = await storeSong({
      track: {
        ...tags,
        source: 'local',
        ref: newId(),
        artworkId: picture && `art-${hash53(picture.data)}`,
        playCount: 0,
        addedAt: Date.now(),
        file: { name: file.name, ...(path && { path }), size: file.size, mime, hash },
      },
      audio: file.type ? file : file.slice(0, file.size, mime),
      picture: picture && new Blob([picture.data], { type: picture.mime }),
    });
    // Must happen before the turn ends, or the next copy in line would not be found.
    index.add(stored);
    return stored;
  });
}

export interface ImportedPlaylist {
  playlist: PlaylistRecord;
  /** How many entries were found in the library. */
  matched: number;
  missing: PlaylistEntry[];
  /** Internet radio that came in with it. */
  streams: number;
}

export async function importPlaylistFile(file: File): Promise<ImportedPlaylist> {
  const text = decodeText(await file.arrayBuffer());
  const { name = 'Imported playlist', entries } = readPlaylistFile(file.name, text);
  // Thrown before anything is stored, so an empty file leaves no playlist behind.
  if (!entries.length) throw new Error('No songs found in this playlist file');
  const tracks = await libraryTracks();
  let matches = matchPlaylistEntries(entries, tracks);

  // Unmatched remote addresses count as radio, unless they are recognized as the address of a
  // song; those stay missing.
  const stations = matches.flatMap(({ entry: { location, title }, track }) =>
    !track && isRemoteLocation(location) && !songOfAddress(location)
      ? { url: location, name: title }
      : [],
  );
  const streams = await addStreams(stations);
  // A second pass over all entries puts the new stations at their places in the file's order.
  if (streams.length) matches = matchPlaylistEntries(entries, [...tracks, ...streams]);

  // Entries without a song drop out here and are returned as missing; stations matched in the
  // second pass count as matched.
  const trackIds = matches.flatMap(({ track }) => track?.id ?? []);
  const playlist = await savePlaylist({ name, trackIds, source: 'm3u' });
  return {
    playlist,
    matched: trackIds.length,
    missing: matches.flatMap(({ entry, track }) => (track ? [] : entry)),
    streams: streams.length,
  };
}
