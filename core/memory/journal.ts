/*
 * Keeps a diary of what happened on air, as short entries in the database that are dropped after
 * two weeks. The small writers each shape a text and its details and hand them to writeJournal,
 * which asks the listener's switches, stores the entry and then emits an event. Things that should
 * count once per day or hour get an id built from that period, so a repeat overwrites the entry.
 * The time of the last pruning is the one piece of state held in memory.
 */
import { type AppSettings, db, getSettings, type JournalEntry, type Track } from '@/core/db';
import { dayKey, dayMs, formatTime, hourMs, newId, takeCharacters } from '@/core/text';
import { memoryEvents } from './events';

type Kind = JournalEntry['kind'];
/**
 * The day can't be passed in, because it is worked out from the entry's time and must agree with
 * it.
 */
type Details = Partial<Omit<JournalEntry, 'kind' | 'text' | 'day'>>;
type Song = Pick<Track, 'title'> & Partial<Pick<Track, 'artist' | 'genre'>>;

export const journalDays = 14;

interface LearningSwitches {
  fromWords: boolean;
  fromListening: boolean;
}

/**
 * Only a stored false turns a switch off; a missing setting means yes.
 */
export const learningSwitches = ({ connections }: AppSettings): LearningSwitches => ({
  fromWords: connections.memory?.fromWords !== false,
  fromListening: connections.memory?.fromListening !== false,
});

/** Whether the listener lets the hosts learn from entries of a kind. */
export function mayJournal(kind: Kind, { fromWords, fromListening }: LearningSwitches): boolean {
  if (kind === 'said' || kind === 'app') return fromWords;
  // Heads-ups and covered topics pass with either switch. Likes, skips, requests and the remaining
  // kinds need fromListening.
  return fromListening || (fromWords && (kind === 'headsup' || kind === 'covered'));
}

/**
 * Starts at 0, so the first entry written after loading also prunes.
 */
let prunedAt = 0;

/** Notes what happened on air. A diary is never worth a failure of what it tells about. */
export async function writeJournal(
  kind: Kind,
  text: string,
  { at = Date.now(), ...details }: Details = {},
): Promise<JournalEntry | undefined> {
  try {
    if (!mayJournal(kind, learningSwitches(await getSettings()))) return undefined;
    // The order matters: an id among the details replaces the random one, which is how repeats
    // overwrite, while the time and day come last and can't be replaced.
    const entry: JournalEntry = {
      id: `j_${newId()}`,
      kind,
      text: takeCharacters(text.replace(/\s+/g, ' ').trim(), 240),
      ...details,
      at,
      day: dayKey(at),
    };
    await db.journal.put(entry);
    if (Date.now() - prunedAt > hourMs) {
      // Set before the wait, so that another write in the meantime doesn't start a second pruning.
      prunedAt = Date.now();
      await pruneJournal();
    }
    memoryEvents.emit('journal', { entry });
    return entry;
  } catch (error) {
    console.warn('[tembrel] journal', error);
    return undefined;
  }
}

const songText = ({ title, artist }: Song) => (artist ? `${title} by ${artist}` : title);
const songDetails = ({ artist, genre }: Song) => ({
  ...(artist && { artist }),
  ...(genre && { genre }),
});

export const journalSaid = (words: string, origin: 'call' | 'app' = 'call') =>
  writeJournal(origin === 'app' ? 'app' : 'said', words);

/** Once a song and day. */
export const journalLiked = (track: Track, now = Date.now()) =>
  writeJournal('liked', songText(track), {
    ...songDetails(track),
    id: `liked:${track.id}:${dayKey(now)}`,
    at: now,
  });

export const journalRequested = (song: Song) =>
  writeJournal('requested', songText(song), songDetails(song));

export const journalHeadsUp = (text: string) => writeJournal('headsup', text);
export const journalGotIt = (text: string) => writeJournal('gotit', text);

/** Only a song left in its first third, or first minute where no one knows how long it is, was unwelcome. */
export async function journalSkipped(song: Song, positionMs: number, durationMs = 0) {
  // Of a song of 240,000 ms, leaving at 79,999 is noted and leaving at 80,000 is not.
  if (positionMs >= (durationMs > 0 ? durationMs / 3 : 60_000)) return undefined;
  return writeJournal('skipped', songText(song), songDetails(song));
}

/** Once a station and hour. */
export function journalListened(stationId: string, stationName: string, at = Date.now()) {
  // For the text only. The id takes the hour from 0 to 23, so 2 and 14 o'clock stay apart however
  // the hour is written.
  const hour = formatTime(at, { hour: 'numeric' });
  return writeJournal('listened', `Listened to ${stationName} around ${hour}`, {
    id: `listened:${dayKey(at)}:${new Date(at).getHours()}:${stationId}`,
    stationId,
    at,
  });
}

/** What a break was about, or that the listener skipped it. */
export async function journalBreakEntry(
  segments: readonly string[],
  text: string,
  skipped: boolean,
  stationId: string,
) {
  // The time segment is left out as a topic, and a repeated segment is named once. A break of
  // nothing but the time, when skipped, reads "Skipped the hosts".
  const topics = [...new Set(segments)].filter((segment) => segment !== 'time');
  const names = topics.length ? ` (${topics.join(', ')})` : '';
  if (skipped) {
    return writeJournal('breakSkipped', `Skipped the hosts${names}`, {
      segments: topics,
      stationId,
    });
  }
  return text ? writeJournal('covered', text, { segments: topics, stationId }) : undefined;
}

/** The entries of the last days, newest first. */
export const recentJournal = (days = journalDays, now = Date.now()) =>
  db.journal
    .where('at')
    .aboveOrEqual(now - days * dayMs)
    .reverse()
    .toArray();

export async function deleteJournalEntry(id: string): Promise<void> {
  await db.journal.delete(id);
  // Emitted once the delete is done, so whoever reads the journal again no longer finds the entry.
  memoryEvents.emit('journal', {});
}

/**
 * An entry exactly at the limit stays, which matches the bound that recentJournal reads from. No
 * event is sent from here; the write that called for the pruning emits its own afterwards.
 */
async function pruneJournal(): Promise<void> {
  await db.journal
    .where('at')
    .below(Date.now() - journalDays * dayMs)
    .delete();
}
