import type { SongSummary } from '@/core/db';
import { hasLetterOrDigit } from '@/core/text';
import { holdsName } from '../parse/plainWords';
import { endsSentence, sentencesOf, tidy } from './sentences';

type Named = Pick<SongSummary, 'title' | 'artist'>;

const words = (text: string) =>
  text
    .normalize('NFKC')
    .toLowerCase()
    .replaceAll('&', ' and ')
    .replace(/[^\p{L}\p{M}\p{N}]+/gu, ' ')
    .trim();

/** What stands beside a title for collectors, shops and players. */
const technical = [
  ...['remaster', 'version', 'edit\\b', 'mono', 'stereo', 'deluxe', 'bonus track', 'explicit'],
  ...['feat\\b', 'ft\\b', 'official', 'lyrics?\\b', 'video', 'audio\\b', 'visuali[sz]er'],
  ...['h[dq]\\b', '4k\\b', 'flac\\b', 'mp3\\b', 'free download', 'out now', 'www\\b'],
].join('|');
const note = `(?:\\b(?:${technical})|\\d\\s?(?:kbps|kbit|khz|bit)\\b)`;
const live = 'live(?: (?:at|in|from|on)\\b|(?=[)\\]]|$))';
const notes = new RegExp(
  [
    `\\s*[([](?:[^()[\\]]*${note}|${live})[^()[\\]]*[)\\]]`,
    `\\s+[-–|]\\s+(?:[^-–|]*${note}|${live}).*$`,
    '\\s+(?:official|lyrics?) (?:\\w+ )?(?:video|audio)$|\\s+\\d{2,4} ?kbps$|\\s+h[dq]$',
    '\\.(?:mp3|flac|m4a|ogg|opus|wav)$',
  ].join('|'),
  'gi',
);
/** "03 Low Tide" and "3. Low Tide", but not "7 Rings". */
const trackNumber =
  /^(?:\d{1,2}[-.])?(?:0\d(?:\s*[-–.)]\s*|\s+)|\d{1,3}(?:\s+[-–]\s+|[.)]\s+))(?=.*\p{L})/u;

/** A title without what no host says: "Remastered 2011", the file's quality, its artist again. */
export function plainTitle({ title, artist }: Named): string {
  const spaced = /\s/.test(title) ? title : title.replaceAll('_', ' ');
  const name = spaced.trim().replace(trackNumber, '');
  const prefix = `${artist} - `.toLowerCase();
  const own = artist && name.toLowerCase().startsWith(prefix) ? name.slice(prefix.length) : name;
  return own.replace(notes, '').trim() || title;
}

/** "Symphony No. 5 in C minor, Op. 67: I. Allegro con brio" is the Fifth to whoever listens. */
const catalog =
  /(?<=\S.*)(?:,? \(?(?:Op|K|KV|BWV|RV|Hob|WoO)\.? ?[\dIVX][^:]*(?::.*)?|: (?:[IVX]+|\d+)\. .*)$/;

/** "Hello!" must not end the sentence it stands in; "Y.M.C.A." doesn't. */
export const spokenTitle = (song: Named): string => {
  const plain = plainTitle(song).replace(catalog, '');
  return plain.replace(/^[\s.…]+|(?<!\.\p{L})[\s.…!?]+$/gu, '') || plain;
};

const nobody = /^\W*(?:various(?: artists?)?|unknown(?: artist)?|v\.?a\.?)\W*$/i;

/**
 * Who a song is by, as one says it; empty when nobody knows. Guests are for the sleeve: "by Nia Oak
 * feat. Dusk" stumbles out loud. Little Feat is a band.
 */
export function spokenArtist({ artist }: Pick<Named, 'artist'>): string {
  if (nobody.test(artist)) return '';
  const main = artist
    .replace(/\s*[([]?\b(?:[Ff](?:ea)?t\.|feat|ft|[Ff]eaturing)\s+\S.*$/, '')
    .replace(/\s+-\s+Topic$|\s*VEVO$/, '')
    .replace(/^([^,]+), The$/i, 'The $1')
    .trim();
  return main || artist;
}

export const songNames = (song?: Named): string[] =>
  song ? [spokenTitle(song), spokenArtist(song)] : [];

/** Whether a text holds a name as whole words. */
export const mentions = (text: string, name: string) => holdsName(words(text), words(name));

/** Whether a text says which song comes; one without a title has nothing to say. */
export function namesSong(text: string, song: Named): boolean {
  const title = spokenTitle(song);
  const short = title.replace(/\s*\([^()]*\)\s*/g, ' ');
  return !words(title) || mentions(text, title) || mentions(text, short);
}

const announces =
  /\b(?:next|coming up|here(?:['’]s| is| comes)|this is|let['’]s (?:hear|play)|get ready for)\b/i;

/** A line without the sentence that announces a song, unless it says nothing else. */
export function withoutAnnouncement(text: string, song: Named): string {
  if (!hasLetterOrDigit(spokenTitle(song))) return text;
  const rest = sentencesOf(text).filter(
    (sentence) => !(announces.test(sentence) && namesSong(sentence, song)),
  );
  return tidy(rest.join('')) || text;
}

/** "Low Tide by Nia Oak", as one says it. */
export function spokenSong(song: Named): string {
  const artist = spokenArtist(song);
  return `${spokenTitle(song)}${artist && ` by ${artist}`}`;
}

export function hereIs(song: Named): string {
  const named = spokenSong(song);
  return `Here's ${named}${endsSentence(named) ? '' : '.'}`;
}
