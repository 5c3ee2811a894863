/*
 * Decides which songs a focus lets through, and edits its list of picks without changing the one
 * passed in. Artist and title texts are split into main artist and guests, and the names become
 * keys that a pick's normalized words are compared with. A song passes a focus when at least one
 * pick holds. The editing functions share one notion of equal picks, so adding and removing agree
 * on what is a duplicate.
 */
import type { Track } from '@/core/db';
import { andList, normalizeText } from '@/core/text';
import { albumArtistOf, variousArtists } from '../library/albums';
import { nameKey } from '../library/nameKey';
import { oncePer } from '../library/once';

export interface FocusPick {
  kind: 'artist' | 'album';
  name: string;
  /** Of an album. */
  artist?: string;
}

export interface StationFocus {
  picks: FocusPick[];
  /** Among the station's own songs, or from the whole library. */
  scope: 'station' | 'library';
}

/**
 * The lookbehind wants no letter or digit before the word, so the "ft " in "Daft Dusk" does not
 * start a guest list.
 */
const featuring = /\s*[([]?(?<![\p{L}\p{N}])(?:feat\.?|ft\.?|featuring)\s+/iu;
/**
 * "and" and "x" need spaces around them, so a name such as "Alexandra" stays whole.
 */
const between = /,|&|\/| and | x /i;

const distinct = (names: readonly string[]) =>
  [...new Set(names.map((name) => name.trim()))].filter(Boolean);

/** "Dusk feat. A & B" names Dusk, and the guests "A & B", A and B. */
function splitGuests(text: string): { main: string; guests: string; single: string[] } {
  const match = featuring.exec(text);
  if (!match) return { main: text.trim(), guests: '', single: [] };
  // Guests end at the first closing bracket: "Dusk (feat. A & B) [Live]" gives "A & B", and the
  // main part is "Dusk".
  const guests = (text.slice(match.index + match[0].length).split(/[)\]]/, 1)[0] ?? '').trim();
  return {
    main: text.slice(0, match.index).trim(),
    guests,
    single: distinct(guests.split(between)),
  };
}

export const trackArtists = ({
  artist,
  title,
  albumArtist = '',
}: Pick<Track, 'artist' | 'title' | 'albumArtist'>): string[] => {
  const by = splitGuests(artist);
  const on = splitGuests(title);
  // Joint texts stay beside the single names, so a pick of "A & B" matches as well as one of A.
  // The main part is not split: "Dusk & Dawn" remains one artist.
  return distinct([artist, by.main, by.guests, ...by.single, on.guests, ...on.single, albumArtist]);
};

/** The artists of a song as the listener may pick them: guests one by one. */
export const pickableArtists = ({ artist, title, albumArtist = '' }: Track): string[] => {
  const by = splitGuests(artist);
  return distinct([
    by.main,
    ...by.single,
    ...splitGuests(title).single,
    albumArtist === variousArtists ? '' : albumArtist,
  ]);
};

export const artistKeys = oncePer((track: Track) => [...new Set(trackArtists(track).map(nameKey))]);

/** For many songs: the pick's own words are read once. */
export function pickTest({ kind, name, artist = '' }: FocusPick): (track: Track) => boolean {
  const wanted = normalizeText(name);
  // A name with nothing left after normalizing matches no song, rather than songs whose key is
  // empty too.
  if (!wanted) return () => false;
  if (kind === 'artist') return (track) => artistKeys(track).includes(wanted);
  const by = normalizeText(artist);
  // An album pick without a usable artist goes by title alone. Otherwise the album's artist or one
  // of the song's own artists must match.
  const byAnyone = !by || artist === variousArtists;
  return (track) =>
    nameKey(track.album) === wanted &&
    (byAnyone || nameKey(albumArtistOf(track)) === by || artistKeys(track).includes(by));
}

export const trackMatchesPick = (track: Track, pick: FocusPick): boolean => pickTest(pick)(track);

export function focusTest({ picks }: StationFocus): (track: Track) => boolean {
  const tests = picks.map(pickTest);
  return (track) => tests.some((holds) => holds(track));
}

/**
 * A missing album artist equals whichever artist the other has. "Coast" alone is the same as
 * "Coast" by Dusk and as "Coast" by Dawn, though those two differ from each other.
 */
export function samePick(a: FocusPick, b: FocusPick): boolean {
  const same = (one = '', other = '') => normalizeText(one) === normalizeText(other);
  return (
    a.kind === b.kind &&
    same(a.name, b.name) &&
    (a.kind === 'artist' || !a.artist || !b.artist || same(a.artist, b.artist))
  );
}

export function withPick(
  focus: StationFocus | undefined,
  pick: FocusPick,
  scope?: StationFocus['scope'],
): StationFocus {
  const picks = focus?.picks ?? [];
  return {
    picks: picks.some((one) => samePick(one, pick)) ? picks : [...picks, pick],
    scope: scope === 'library' || focus?.scope === 'library' ? 'library' : 'station',
  };
}

/**
 * Folds the picks in one by one, so duplicates within the list are dropped too.
 */
export const withPicks = (
  focus: StationFocus | undefined,
  picks: readonly FocusPick[],
  scope?: StationFocus['scope'],
): StationFocus =>
  picks.reduce<StationFocus>(
    (wider, pick) => withPick(wider, pick, scope),
    focus ?? { picks: [], scope: 'station' },
  );

export function withoutPick(
  focus: StationFocus | undefined,
  pick: FocusPick,
): StationFocus | undefined {
  // Removing an album pick that has no artist takes out each album pick of that title.
  const picks = focus?.picks.filter((one) => !samePick(one, pick)) ?? [];
  return focus && picks.length ? { ...focus, picks } : undefined;
}

export function focusWords({ picks }: { picks: readonly FocusPick[] }): string {
  return andList(picks.map(({ kind, name }) => (kind === 'album' ? `the album ${name}` : name)));
}

export const focusLabel = (focus: StationFocus): string =>
  `Playing only ${focusWords(focus)}${focus.scope === 'library' ? ', from your library' : ''}`;
