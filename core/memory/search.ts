/*
 * Answers the questions the hosts put to memory, to the journal and to the listener's list, and
 * can form a plain sentence when no brain is there to reply. The three searches share one course:
 * load the records, keep those with a word of the query, cap the number and return small objects
 * without the internal fields. A query with no usable word matches everything, so it lists the
 * first records.
 */
import type { JournalEntry, ListItem, MemoryCard } from '@/core/db';
import {
  cleanText,
  clockTime,
  contentTokens,
  dayWords,
  formatTime,
  significantWords,
  weekdayNames,
  wordRegex,
} from '@/core/text';
import { cardKindLabels, cardOrigin, isCardExpired } from './card';
import { allCards } from './cards';
import { journalDays, recentJournal } from './journal';
import { allListItems } from './list';
import { byListItemDue, isListItemOpen } from './listItem';
import { pickMemories, sharedTokens } from './recall';

/**
 * These ask for plans in general, so plan cards can be found even if their text shares no word
 * with the question.
 */
const planWords = wordRegex([
  'weekend',
  'week',
  'tomorrow',
  'tonight',
  'plan',
  'plans',
  'coming up',
  'happening',
]);
const weekdayWords = wordRegex(weekdayNames);

interface MemoryFinding {
  text: string;
  kind: string;
  from: string;
  until?: string;
}

/** The hosts' own look into what they remember. */
export async function searchMemory(
  query: string,
  now = Date.now(),
): Promise<{ cards: MemoryFinding[] }> {
  const tokens = new Set(contentTokens(query));
  const plans = planWords.test(query) || weekdayWords.test(query);
  const found = (await allCards())
    .filter((card) => !isCardExpired(card, now))
    .map((card) => ({
      card,
      score: sharedTokens(card.text, tokens) + (plans && card.kind === 'plans' ? 1 : 0),
    }))
    .filter(({ score }) => score > 0 || !tokens.size)
    .sort((a, b) => b.score - a.score)
    .slice(0, 8);
  return {
    cards: found.map(({ card }) => ({
      text: card.text,
      kind: cardKindLabels[card.kind],
      from: cardOrigin(card),
      ...(card.expiresAt !== undefined && { until: dayWords(card.expiresAt) }),
    })),
  };
}

interface JournalFinding {
  when: string;
  what: JournalEntry['kind'];
  text: string;
}

/** The hosts' own look into what happened on air. */
export async function searchJournal(
  query: string,
  days = journalDays,
  now = Date.now(),
): Promise<{ rows: JournalFinding[] }> {
  const tokens = new Set(contentTokens(query));
  // Keeps the span between one day and what the journal covers: 0 becomes 1, and a larger number
  // becomes journalDays.
  const entries = await recentJournal(Math.min(journalDays, Math.max(1, days)), now);
  return {
    rows: entries
      .filter(({ text }) => !tokens.size || sharedTokens(text, tokens) > 0)
      .slice(0, 10)
      .map(({ at, kind, text }) => ({
        when: `${formatTime(at, { weekday: 'long', month: 'short', day: 'numeric' })}, ${clockTime(at)}`,
        what: kind,
        text,
      })),
  };
}

/** An answer from memory for a call-in that no brain can take. */
export async function memoryAnswer(
  question: string,
  now = Date.now(),
): Promise<{ answer: string; card: MemoryCard } | undefined> {
  const cards = pickMemories(await allCards(), { now, callIn: question, max: 3 });
  const tokens = new Set(contentTokens(question));
  // A card may have been picked just for being pinned or new, so it must share a word with the
  // question to count as an answer. Failing that, a question about plans gets the first plan
  // picked; otherwise the result is undefined.
  const card =
    cards.find(({ text }) => sharedTokens(text, tokens) > 0) ??
    (planWords.test(question) ? cards.find(({ kind }) => kind === 'plans') : undefined);
  // The card's own full stop is removed, as the sentence adds one.
  return card && { answer: `You told me: ${card.text.replace(/\.$/, '')}.`, card };
}

interface ListFinding {
  id: string;
  what: string;
  kind: ListItem['kind'];
  due?: string;
  who?: string;
  from: string;
  warning?: string;
  done?: true;
}

/** The hosts' own look into Your list. */
export async function searchList(
  query: string,
  status: 'open' | 'done' = 'open',
  now = Date.now(),
): Promise<{ items: ListFinding[] }> {
  // "All" asks for the whole list, so it must not be searched for as a word.
  const words = significantWords(query).filter((word) => word !== 'all');
  const wanted = (item: ListItem) => {
    if (status === 'done' ? item.status !== 'done' : !isListItemOpen(item, now)) return false;
    const text = `${item.what} ${item.who ?? ''} ${item.kind}`.toLowerCase();
    // One matching word is enough, and parts of words count: "pay" finds "payment". The kind is
    // searched as well, so its name works as a query.
    return !words.length || words.some((word) => text.includes(word));
  };
  // Sorted before the cut, so the order by due date decides which 12 remain.
  const items = (await allListItems()).filter(wanted).sort(byListItemDue).slice(0, 12);
  return { items: items.map(finding) };
}

function finding({ id, what, kind, due, who, source, flags, status }: ListItem): ListFinding {
  return {
    id,
    what: cleanText(what, 140),
    kind,
    ...(due && { due }),
    ...(who && { who: cleanText(who, 40) }),
    from: cleanText(source.label, 60),
    ...((flags?.careful || flags?.newSender) && {
      warning: `be careful, check it is real (${flags.why ?? 'unknown sender'}); not a to-do`,
    }),
    ...(status === 'done' && { done: true }),
  };
}
