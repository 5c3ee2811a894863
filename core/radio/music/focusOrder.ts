import type { Track } from '@/core/db';
import { pickTest, type StationFocus } from '@/core/music';
import { shuffled } from '@/core/player';
import { minSongs, nextPass } from './nextPass';
import type { OrderOptions } from './types';

/** Songs that play in turn with those of the other streams. */
interface FocusStream {
  songs: Track[];
  shuffle: boolean;
}

/** Albums in the order they were made to be heard, the artists mixed, one song of each in turn. */
export function focusOrder(
  tracks: readonly Track[],
  focus: StationFocus,
  shuffle: boolean,
  { after, random }: OrderOptions = {},
): Track[] {
  const streams = focusStreams(tracks, focus, shuffle);
  const isCurrent = ({ id }: Track) => id === after;
  const playing = streams.findIndex(({ songs }) => songs.some(isCurrent));
  const turns = streams.map((stream, i) =>
    songsOf(stream, i === playing ? after : undefined, random),
  );
  const order: Track[] = [];
  for (let turn = playing + 1; turns.length && order.length < minSongs; turn++) {
    const next = turns[turn % turns.length]?.next();
    if (next && !next.done) order.push(next.value);
  }
  return order;
}

/** Each album is a stream of its own; the artists share one, at the place of the first of them. */
function focusStreams(
  tracks: readonly Track[],
  { picks }: StationFocus,
  shuffle: boolean,
): FocusStream[] {
  let left = tracks;
  const take = (matches: (track: Track) => boolean) => {
    const taken = left.filter(matches);
    left = left.filter((track) => !matches(track));
    return taken;
  };
  const albums = new Map(
    picks
      .filter(({ kind }) => kind === 'album')
      .map((pick) => [pick, { songs: take(pickTest(pick)).sort(albumOrder), shuffle: false }]),
  );
  const artists = picks.filter(({ kind }) => kind === 'artist');
  const tests = artists.map(pickTest);
  const byArtists = { songs: take((track) => tests.some((holds) => holds(track))), shuffle };
  return picks
    .flatMap((pick) => (pick === artists[0] ? byArtists : (albums.get(pick) ?? [])))
    .filter(({ songs }) => songs.length);
}

const titles = new Intl.Collator(undefined, { sensitivity: 'base', numeric: true });

const albumOrder = (a: Track, b: Track): number =>
  (a.discNo ?? 1) - (b.discNo ?? 1) ||
  (a.trackNo ?? Number.MAX_SAFE_INTEGER) - (b.trackNo ?? Number.MAX_SAFE_INTEGER) ||
  a.addedAt - b.addedAt ||
  titles.compare(a.title, b.title);

/** Without end. `after` is the song that plays now: the stream goes on behind it. */
function* songsOf(
  { songs, shuffle }: FocusStream,
  after: string | undefined,
  random?: () => number,
): Generator<Track, never> {
  const mixed = () => (shuffle ? shuffled(songs, random) : songs);
  const at = songs.findIndex(({ id }) => id === after);
  let last = after;
  let pass = shuffle ? mixed().filter(({ id }) => id !== after) : songs.slice(at + 1);
  for (;;) {
    for (const song of pass) {
      yield song;
      last = song.id;
    }
    pass = nextPass(mixed(), last);
  }
}
