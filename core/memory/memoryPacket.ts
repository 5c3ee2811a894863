/*
 * Gathers what the hosts may recall in one break and puts it into words for the writer.
 * `memoryPacket` turns the break's subjects into a topic text, which steers both the choice of
 * cards and the journal lines. `memoryBlock` then prints the facts and the recent lines.
 * Separately, skip patterns stored on cards are read back as segments to keep quieter at this time
 * of day.
 */
import type { MemoryCard, SongSummary } from '@/core/db';
import { dayMs, withoutStop } from '@/core/text';
import { isCardExpired, memoryFactLine } from './card';
import { allCards } from './cards';
import type { ContextPacket } from './contextPacket';
import { recentJournal } from './journal';
import { listeningPart } from './patterns';
import { pickMemories, recentlySaidLines } from './recall';

/** What the hosts remember that fits one break or call. */
export interface MemoryPacket {
  /** A plan that is only days away. */
  soon?: string;
  facts: string[];
  /**
   * The ids of the cards behind `facts`, in the same order.
   */
  ids: string[];
  recently: string[];
  /** Segments the listener tends to skip at this time of day. */
  quieter: string[];
}

/** What a break is about, in words. */
function topicText(packet: ContextPacket, keys: readonly string[]): string {
  // Finds the title behind a segment key. A key without a known prefix is taken as a news id, and
  // one that matches nothing gives undefined, which the filter below drops.
  const topic = (key: string) => {
    if (key.startsWith('calendar:'))
      return packet.calendar?.find(({ id }) => key === `calendar:${id}`)?.title;
    if (key.startsWith('email:'))
      return packet.email?.find(({ id }) => key === `email:${id}`)?.subject;
    if (key === 'weather') return packet.weather && `weather ${packet.weather.condition}`;
    return packet.news?.find(({ id }) => id === key)?.title;
  };
  const song = (played?: SongSummary) => [played?.title, played?.artist, played?.album];
  const { songBefore, songAfter, now } = packet;
  // The weekday and part of day go in even when there are no keys or songs.
  return [...keys.map(topic), ...song(songBefore), ...song(songAfter), now.weekday, now.partOfDay]
    .filter(Boolean)
    .join(' ');
}

/**
 * The plan that ends soonest, if it ends in less than three days. A card without an end counts as
 * infinitely far off and never qualifies, and sensitive plans are left out.
 */
function soonPlan(cards: readonly MemoryCard[], now: number): string | undefined {
  const end = (card: MemoryCard) => card.expiresAt ?? Number.POSITIVE_INFINITY;
  const [next] = cards
    .filter((card) => card.kind === 'plans' && !card.sensitive && end(card) < now + 3 * dayMs)
    .sort((a, b) => end(a) - end(b));
  return next && withoutStop(next.text);
}

export async function memoryPacket(
  packet: ContextPacket,
  {
    keys = [],
    callIn,
    opening,
    now = Date.now(),
  }: { keys?: readonly string[]; callIn?: string; opening?: boolean; now?: number } = {},
): Promise<MemoryPacket> {
  const [cards, journal] = await Promise.all([allCards(), recentJournal(2, now)]);
  const topics = topicText(packet, keys);
  const picked = pickMemories(cards, { topics, callIn, now });
  // Looks among the picked cards, not all of them, so the plan named here is also one of the
  // `facts`.
  const soon = soonPlan(picked, now);
  return {
    ...(soon && { soon }),
    facts: picked.map(memoryFactLine),
    ids: picked.map((card) => card.id),
    recently: recentlySaidLines(journal, { topics, callIn, now, opening }),
    quieter: quietSegments(cards, now),
  };
}

/**
 * A section without lines loses its heading too, so no packet, or an empty one, gives an empty
 * string.
 */
export function memoryBlock(packet?: Pick<MemoryPacket, 'facts' | 'recently'>): string {
  const section = (heading: string, lines: readonly string[] = []) =>
    lines.length ? [heading, ...lines] : [];
  return [
    ...section(
      'WHAT YOU KNOW ABOUT THE LISTENER (from earlier talks and how they listen; it may be out of date):',
      packet?.facts,
    ),
    ...section(
      'RECENTLY ON THE RADIO (their own words):',
      packet?.recently.map((line) => `- ${line}`),
    ),
  ].join('\n');
}

/**
 * Refers to the heading in `memoryBlock` by its words; change the two together.
 */
export const memoryRule =
  'Use WHAT YOU KNOW ABOUT THE LISTENER only where it fits naturally: at most one memory in the whole break, in passing, like a friend would. Never list or recite it, never say you are tracking them, and never bring up health, money, relationships, religion or politics unless the listener did. It may be out of date: when unsure, ask instead of telling.';

/** The segments of the patterns ("skip-seg:news:morning") that hold at a time of day. */
function quietSegmentsAt(patterns: readonly string[], time: number): string[] {
  const part = listeningPart(time);
  // "skip-seg:news:morning" gives "news" at 10:00 and nothing at 13:00. Patterns of other kinds,
  // such as "like-genre:jazz", fail the first test.
  const quiet = patterns.flatMap((pattern) => {
    const [kind, segment, when] = pattern.split(':');
    return kind === 'skip-seg' && segment && when === part ? segment : [];
  });
  return [...new Set(quiet)];
}

/**
 * An expired card no longer quiets its segment.
 */
const quietSegments = (cards: readonly MemoryCard[], now: number) =>
  quietSegmentsAt(
    cards.flatMap((card) => (isCardExpired(card, now) ? [] : (card.pattern ?? []))),
    now,
  );

export const quieterSegments = async (now = Date.now()) => quietSegments(await allCards(), now);
