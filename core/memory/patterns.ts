/*
 * Finds listening habits in journal entries and words them as cards. `countHabits` goes through
 * the entries once and fills a `Tally` for each kind of habit; the pattern functions then read
 * those tallies, drop what is too rare or contradicted, and build the text and evidence. The
 * `pattern` string identifies a habit, and memoryPacket.ts takes the "skip-seg" ones apart again,
 * so its format is shared between the two files.
 */
import type { JournalEntry, MemoryCard } from '@/core/db';

/** A habit seen in how the listener listens, ready to become a card. */
interface PatternCard extends Pick<MemoryCard, 'kind' | 'text'> {
  pattern: string;
  evidence: { count: number; days: number };
}

/**
 * The keys become part of the pattern strings, while the values end the sentences.
 */
const partWords = {
  early: 'before 9 AM',
  morning: 'in the late morning',
  afternoon: 'in the afternoon',
  evening: 'in the evening',
  night: 'late at night',
};
type ListeningPart = keyof typeof partWords;

/** The parts of the day by which habits are told apart. */
export function listeningPart(time: number): ListeningPart {
  const hour = new Date(time).getHours();
  // Night wraps around midnight, from 22:00 to 3:59, so it is tested first. After that each limit
  // is the first hour of the next part: 8:59 is early, 9:00 is morning.
  if (hour < 4 || hour >= 22) return 'night';
  return hour < 9 ? 'early' : hour < 12 ? 'morning' : hour < 17 ? 'afternoon' : 'evening';
}

/**
 * A segment missing here is told by its own key.
 */
const segmentWords: Record<string, string> = {
  news: 'the news',
  weather: 'the weather',
  calendar: 'calendar talk',
  email: 'email talk',
  funFacts: 'fun facts',
  notes: 'your notes',
  reminders: 'reminders',
  lifeEvents: 'life events',
  inbox: 'AI app notes',
};
/**
 * In the order of `getDay`, where Sunday is 0.
 */
const weekdayPlurals = 'Sundays Mondays Tuesdays Wednesdays Thursdays Fridays Saturdays'.split(' ');

interface Seen {
  count: number;
  days: Set<string>;
  /** As written the last time. */
  name: string;
}

/**
 * Counts how often something happened and on how many separate days. The days are a set, so ten
 * times on one day is still one day.
 */
class Tally {
  readonly seen = new Map<string, Seen>();

  add(key: string, day: string, name = key) {
    const seen = this.seen.get(key) ?? { count: 0, days: new Set(), name };
    seen.count++;
    seen.days.add(day);
    seen.name = name;
    this.seen.set(key, seen);
  }

  count(key: string) {
    return this.seen.get(key)?.count ?? 0;
  }

  /** Once is chance: three times on two days is a habit. */
  strong() {
    // Keeps the order in which the keys were first seen.
    return [...this.seen].filter(([, { count, days }]) => count >= 3 && days.size >= 2);
  }
}

const evidence = ({ count, days }: Seen) => ({ count, days: days.size });

/** What the journal tells, counted. */
function countHabits(entries: readonly JournalEntry[]) {
  const habits = {
    skippedSegments: new Tally(),
    coveredSegments: new Tally(),
    skippedArtists: new Tally(),
    likedArtists: new Tally(),
    likedGenres: new Tally(),
    genreWeekdays: new Tally(),
    listened: new Tally(),
    /** The stations heard in each part of the day. */
    stations: new Map<string, Tally>(),
  };
  for (const { kind, at, day, text, artist, genre, segments = [], stationId } of entries) {
    const part = listeningPart(at);
    if (kind === 'breakSkipped' || kind === 'covered') {
      const tally = kind === 'covered' ? habits.coveredSegments : habits.skippedSegments;
      for (const segment of segments) tally.add(`${segment}:${part}`, day);
    } else if (kind === 'skipped' && artist) {
      // The lower-case key joins different spellings of one artist, and the name as written is
      // kept for the text.
      habits.skippedArtists.add(artist.toLowerCase(), day, artist);
    } else if (kind === 'liked' || kind === 'requested') {
      if (artist) habits.likedArtists.add(artist.toLowerCase(), day, artist);
      if (genre) {
        habits.likedGenres.add(genre.toLowerCase(), day, genre);
        // The weekday is one digit at the end, as in "jazz:0". `genrePatterns` relies on that when
        // it cuts the key from its end.
        habits.genreWeekdays.add(`${genre.toLowerCase()}:${new Date(at).getDay()}`, day);
      }
    } else if (kind === 'listened') {
      // Counted before the station is looked at, so an entry whose station cannot be read still
      // adds to the usual time.
      habits.listened.add(part, day);
      const stations = habits.stations.get(part) ?? new Tally();
      habits.stations.set(part, stations);
      // The first group is greedy and runs to the last " around ", so a station called "All around
      // jazz" keeps its whole name.
      const name = /^Listened to (.*) around /.exec(text)?.[1];
      if (stationId && name) stations.add(name, day);
    }
  }
  return habits;
}

type Habits = ReturnType<typeof countHabits>;

const segmentPatterns = ({ skippedSegments, coveredSegments }: Habits): PatternCard[] =>
  skippedSegments.strong().flatMap(([key, seen]) => {
    // At least 60% of the times the segment came up in this part of the day must be skips.
    // `strong` guarantees three skips, so the sum is never zero.
    if (seen.count / (seen.count + coveredSegments.count(key)) < 0.6) return [];
    const [segment = '', part = ''] = key.split(':');
    const words = `${segmentWords[segment] ?? segment} ${partWords[part as ListeningPart]}`;
    return {
      pattern: `skip-seg:${key}`,
      kind: 'routines',
      text: `Skips ${words}`,
      evidence: evidence(seen),
    };
  });

/** Artists met with one feeling more often than with the other. */
const artistPatterns = (tally: Tally, against: Tally, id: string, words: string): PatternCard[] =>
  tally
    .strong()
    .filter(([artist, { count }]) => against.count(artist) < count)
    .map(([artist, seen]) => ({
      pattern: `${id}:${artist}`,
      kind: 'preferences',
      text: `${words} songs by ${seen.name}`,
      evidence: evidence(seen),
    }));

const genrePatterns = ({ likedGenres, genreWeekdays }: Habits): PatternCard[] =>
  likedGenres.strong().map(([genre, seen]) => {
    // The weekday has to be a habit by itself and hold three quarters of the genre's likes. Two
    // weekdays cannot both reach that share, so the first match is the only one. Without a match
    // `onDay` is undefined and the genre stands alone.
    const [day = '', onDay] =
      genreWeekdays
        .strong()
        .filter(([key, { count }]) => key.slice(0, -2) === genre && count >= 0.75 * seen.count)
        .map(([key, tally]) => [weekdayPlurals[Number(key.slice(-1))], tally] as const)[0] ?? [];
    return {
      pattern: `like-genre:${genre}`,
      kind: 'preferences',
      text: `Likes ${seen.name}${onDay ? ` on ${day}` : ''}`,
      evidence: evidence(onDay ?? seen),
    };
  });

/**
 * Goes by days, not by `strong`: many listens on two days are not enough, one on each of three
 * days is. That is why the evidence gives the days as its count too.
 */
const listeningTimes = ({ listened, stations }: Habits): PatternCard[] =>
  [...listened.seen]
    .filter(([, { days }]) => days.size >= 3)
    .map(([part, { days }]) => {
      const heard = [...(stations.get(part)?.seen.values() ?? [])];
      const total = heard.reduce((sum, { count }) => sum + count, 0);
      // With no station known the list is empty and nothing is found, so the text names just the
      // part of the day.
      const favourite = heard.find(({ count }) => count >= 0.75 * total);
      return {
        pattern: `listen:${part}`,
        kind: 'routines',
        text: `Usually listens${favourite ? ` to ${favourite.name}` : ''} ${partWords[part as ListeningPart]}`,
        evidence: { count: days.size, days: days.size },
      };
    });

/** The habits that two weeks of the journal show. */
export function listeningPatterns(entries: readonly JournalEntry[]): PatternCard[] {
  const habits = countHabits(entries);
  // The two tallies are passed to `artistPatterns` both ways round, so an artist lands on the side
  // with more entries, and a tie on neither.
  const { skippedArtists, likedArtists } = habits;
  return [
    ...segmentPatterns(habits),
    ...artistPatterns(skippedArtists, likedArtists, 'skip-artist', 'Often skips'),
    ...artistPatterns(likedArtists, skippedArtists, 'like-artist', 'Likes'),
    ...genrePatterns(habits),
    ...listeningTimes(habits),
  ];
}
