/*
 * Finds songs in the listener's library by counting how many of the asked words each one has.
 * findSongs ranks the matches, then the tool hides copies of one song on several devices and
 * returns a short list saying where each song is and whether it can play now.
 */
import type { Track } from '@/core/db';
import { breather } from '@/core/flow';
import { filterTracks, hideCopies, isRemoteTrack, libraryTracks, oncePer } from '@/core/music';
import { deviceNameOfRef, isRemoteDeviceAvailable } from '@/core/player';
import { hasLetterOrDigit } from '@/core/text';
import type { Tool } from '../types';
import { argText, matchWords } from '../words';
import { available } from './availability';

const songsAtMost = 8;
/** Some of them may be copies of one song on several devices. */
const withCopies = 100;
/**
 * The share of the asked words a song must have, rounded up to whole words in findSongs.
 */
const enough = 0.5;

/**
 * Kept per track, so later searches don't split the same titles again.
 */
const wordsOf = oncePer(({ title, artist, album }: Track) =>
  matchWords(`${title} ${artist} ${album}`),
);

/** How many of the asked words a song has. */
function countWords(asked: readonly string[], track: Track): number {
  const words = wordsOf(track);
  // Longer words also match as a beginning: "love" finds "lovers", while "you" needs the exact
  // word.
  return asked.filter((word) =>
    words.some((own) => own === word || (word.length > 3 && own.startsWith(word))),
  ).length;
}

/** The best first; those that fit equally well stay in the library's order. */
async function findSongs(query: string): Promise<Track[]> {
  const library = await libraryTracks();
  const asked = [...new Set(matchWords(query))];
  // "All of me" is made of words that usually mean nothing.
  if (asked.length === 0) return hasLetterOrDigit(query) ? filterTracks(library, query) : [];
  // One bucket for each possible count; the extra entry makes room for zero.
  const byCount: Track[][] = [...asked, ''].map(() => []);
  // The first search works out the words of every song.
  const breathe = breather();
  for (const track of library) {
    byCount[countWords(asked, track)]?.push(track);
    await breathe();
  }
  // With three asked words, ceil(1.5) is 2, so buckets 2 and 3 stay and the reversal puts 3 first.
  // A single word must match.
  return byCount
    .slice(Math.ceil(asked.length * enough))
    .reverse()
    .flat();
}

export const musicSearch: Tool = {
  name: 'music_search',
  title: 'Search the music library',
  group: 'Music',
  kind: 'read',
  keywords: ['song', 'songs', 'artist', 'album', 'music', 'play'],
  description:
    "Find songs in the listener's music library by title, artist or album (for a song request). Each song once; `where` is 'here' (this device) or the name of the listener's other device it is on, and `available: false` means that device is offline, so it cannot play now.",
  parameters: {
    type: 'object',
    properties: { query: { type: 'string', description: 'song, artist or album words' } },
    required: ['query'],
  },
  available: () => available,
  async run(args) {
    const query = argText(args.query, 120);
    const found = await findSongs(query);
    // Copies are hidden before the final cut, so they can't use up places among the eight songs.
    const { tracks } = hideCopies(found.slice(0, withCopies), {
      available: isRemoteDeviceAvailable,
    });
    const songs = tracks.slice(0, songsAtMost).map((track) => {
      const isRemote = isRemoteTrack(track);
      return {
        track_id: track.id,
        title: track.title,
        artist: track.artist,
        album: track.album || undefined,
        where: isRemote ? deviceNameOfRef(track.ref) : 'here',
        available: !isRemote || isRemoteDeviceAvailable(track.ref),
      };
    });
    return {
      ok: true,
      content: { songs },
      what: `Music: "${query.slice(0, 40)}" (${songs.length} found)`,
    };
  },
};
