/*
 * Puts playlist texts, single entries and songs through the reader, the matcher and the writer,
 * all in memory. The matching tests share one small library, so a result can depend on the other
 * songs in it, as with the two named Twin.
 */
import { describe, expect, it } from 'vitest';
import { aSong } from '../fixture';
import { playlistFileName, readPlaylistFile, writeM3u } from './files';
import { matchPlaylistEntries } from './match';

// In the first text the second #EXTINF replaces the first, as no location stands between them, and
// b.mp3 gets no facts because a.mp3 used them up. The last case shows that an m3u extension
// outweighs a [playlist] header.
it.each([
  [
    'List.m3u',
    '\ufeff#EXTM3U\r\n#PLAYLIST: Evening \r\n#EXTINF:9,Old\r\n#EXTINF:-1 tvg="a, b",Dusk - Low - Tide\r\n#OTHER\r\na.mp3\r\n\r\nb.mp3',
    'Evening',
    [{ location: 'a.mp3', artist: 'Dusk', title: 'Low - Tide' }, { location: 'b.mp3' }],
  ],
  ['x/One.m3u8', '#EXTINF:215.5\na.mp3', 'One', [{ location: 'a.mp3', durationSec: 215.5 }]],
  [
    'radio.txt',
    '\n[Playlist]\nFile2=b.mp3\nTitle3=No file\n file1 = a=1.mp3\nLength1=-1\ntitle2=B\nLength2=7',
    'radio',
    [{ location: 'a=1.mp3' }, { location: 'b.mp3', title: 'B', durationSec: 7 }],
  ],
  ['a.m3u', '[playlist]\nFile1=x', 'a', [{ location: '[playlist]' }, { location: 'File1=x' }]],
])('%s is read', (name, text, title, entries) => {
  expect(readPlaylistFile(name, text)).toEqual({ name: title, entries });
});

describe('an entry finds its song', () => {
  const songs = [
    aSong('path', { title: 'One', file: { name: 'Song.mp3', path: 'Dusk/Song.mp3' } }),
    aSong('file', { title: 'Two', file: { name: '50% #1?.mp3' } }),
    aSong('twin', { title: 'Twin', artist: 'Vale' }),
    aSong('other twin', { title: 'Twin' }),
    aSong('radio', { source: 'stream', ref: 'https://radio.test/live' }),
    aSong('video', { source: 'youtube', ref: 'v-1' }),
  ];
  // An address is looked up only as an address, so elsewhere.test/two.mp3 doesn't fall back to the
  // title Two. The twins share a title, so neither is chosen, and %ff, which can't be decoded,
  // must not throw.
  it.each([
    ['C:\\Music\\Dusk\\song.mp3', 'path by path'],
    ['file:///home/me/Dusk/Song.mp3', 'path by path'],
    ['./other/song.mp3', 'path by file'],
    ['/old/song.flac', 'path by stem'],
    ['file:///x/50%25%20%231%3F.mp3', 'file by file'],
    ['50% #1?.mp3', 'file by file'],
    ['../Dusk/50%25%20%231%3F.mp3', 'file by file'],
    ['01 two.ogg', 'file by title'],
    ['twin.ogg', undefined],
    ['HTTPS://radio.test:443/live', 'radio by url'],
    ['https://elsewhere.test/two.mp3', undefined],
    ['https://www.youtube.com/watch?t=3&v=v-1', 'video by url'],
    ['https://youtu.be/v-1?t=3', 'video by url'],
    ['https://home.test/api/library/stream/%ff', undefined],
  ])('%s', (location, expected) => {
    const [match] = matchPlaylistEntries([{ location }], songs);
    expect(match?.track && `${match.track.id} by ${match.method}`).toBe(expected);
  });
  it('by its artist, where two have the title', () => {
    const [match] = matchPlaylistEntries(
      [{ location: 'x.mp3', artist: 'VALE', title: 'twin' }],
      songs,
    );
    expect(match).toMatchObject({ track: { id: 'twin' }, method: 'tags' });
  });
});

it('writes what other players can read', () => {
  // The length 61,600 ms rounds to 62 seconds. The line break in the title becomes a blank, while
  // both blanks in the file's name stay.
  const songs = [
    aSong('a', { title: 'A\nB', durationMs: 61_600, file: { name: '#1  A.mp3' } }),
    aSong('r', { source: 'stream', ref: 'https://radio.test/', artist: 'Internet radio' }),
    aSong('s', { source: 'server', durationMs: 0 }),
  ];
  // Without a serverUrl the server song has no address, so its label stands in the location's
  // place.
  expect(writeM3u('My\n list', songs)).toBe(
    '#EXTM3U\n#PLAYLIST:My list\n#EXTINF:62,Dusk - A B\n./#1  A.mp3\n#EXTINF:-1,Internet radio - r\nhttps://radio.test/\n#EXTINF:-1,Dusk - s\nDusk - s\n',
  );
  expect(['a/b: c?', ' '].map(playlistFileName)).toEqual(['a b c.m3u8', 'playlist.m3u8']);
});
