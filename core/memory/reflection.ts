/*
 * Asks a brain for habits in the journal and stores the ones that hold up as cards. The rows are
 * numbered for the prompt, the answer cites those numbers, and readPatterns looks the rows up
 * again to count the evidence itself instead of relying on the brain. What is already known goes
 * into the prompt and is compared once more before storing. A failing brain call is not caught
 * here but left to the caller.
 */
import { askBrain, isObject, parseJsonLoose } from '@/core/brains';
import type { Brain, JournalEntry, MemoryCard } from '@/core/db';
import { contentTokens, formatTime } from '@/core/text';
import { cleanCardText } from './card';
import { checkCard } from './cardCheck';
import { addCard, allCards, whileRemembered } from './cards';

/**
 * Together with the cut at 140 characters a row, this bounds the length of the prompt.
 */
const maxRows = 80;
const maxPatterns = 3;

/**
 * The JSON shape asked for here is the one readPatterns takes apart, so change both together. The
 * minimum of 3 rows on 2 days is checked again there.
 */
const system = `You look for patterns in a radio listener's last two weeks: things they do or say again and again, such as when they listen, what they skip, like or ask for, and what they keep mentioning.
A pattern needs real evidence: at least 3 rows on at least 2 different days. Cite the row ids. No guesses, nothing about health, money, relationships, religion or politics.
Write each as a short card under 12 words, like "Skips the news before 9 AM" or "Asks about the weather before running".
Only NEW patterns: never one that ALREADY KNOWN says in other words.
Answer with JSON only: {"patterns":[{"text":"...","rows":["r1","r4","r9"]}]} with at most ${maxPatterns} patterns, or {"patterns":[]}.`;

/** What a pattern says beyond the rows it comes from. */
const patternWords =
  'asks often usually always before after mentions talks skips likes listens loves enjoys requests plays tunes morning evening night afternoon weekdays weekends';

function journalRowLine({ at, kind, text }: JournalEntry, index: number): string {
  const time = formatTime(at, {
    weekday: 'short',
    month: 'short',
    day: 'numeric',
    hour: 'numeric',
    minute: '2-digit',
  });
  // Ids start at 1, so r1 is rows[0]; readPatterns subtracts the 1 again.
  return `[r${index + 1}] ${time} ${kind}: ${text.slice(0, 140)}`;
}

interface FoundPattern {
  text: string;
  evidence: { count: number; days: number };
  /** From what the listener said, not only from how they listen. */
  fromWords: boolean;
}

/** The patterns of an answer that their rows bear out. */
export function readPatterns(answer: unknown, rows: readonly JournalEntry[]): FoundPattern[] {
  const patterns = isObject(answer) && Array.isArray(answer.patterns) ? answer.patterns : [];
  return patterns.slice(0, maxPatterns).flatMap((pattern): FoundPattern[] => {
    // A malformed pattern is dropped alone; the others of the answer still count.
    if (!isObject(pattern) || typeof pattern.text !== 'string' || !Array.isArray(pattern.rows)) {
      return [];
    }
    // Accepts "r4", "R4" and a bare 4, and counts a row cited twice once. Anything else becomes
    // NaN, which finds no row and is filtered out like a number beyond the list. With four rows,
    // r1, 2 and r9 leave two.
    const cited = [...new Set(pattern.rows.map((row) => Number(/^r?(\d+)$/i.exec(`${row}`)?.[1])))]
      .map((number) => rows[number - 1])
      .filter((row) => row !== undefined);
    const evidence = { count: cited.length, days: new Set(cited.map((row) => row.day)).size };
    const text = cleanCardText(pattern.text);
    // The general words join the cited rows as sources, because words like "asks" or "mornings"
    // describe a habit and seldom stand in the rows themselves.
    const sources = [...cited.map((row) => row.text), patternWords];
    if (evidence.count < 3 || evidence.days < 2 || !checkCard(text, { sources }).ok) return [];
    const fromWords = cited.some(({ kind }) => kind === 'said' || kind === 'app');
    return [{ text, evidence, fromWords }];
  });
}

function isKnownPattern(text: string, known: readonly string[]): boolean {
  const tokens = new Set(contentTokens(text));
  return known.some((other) => {
    const others = new Set(contentTokens(other));
    const shared = [...tokens].filter((token) => others.has(token)).length;
    // Measured against the smaller set, so a short text is recognised inside a longer one: 4 and 6
    // tokens with 2 shared give 2 / 4 = 0.5, which is known. The floor of 1 avoids dividing by
    // zero when a text has no tokens.
    return shared / Math.max(1, Math.min(tokens.size, others.size)) >= 0.5;
  });
}

/** Lets a brain look for habits that counting does not find; gives how many cards came of it. */
export async function reflectOnJournal(
  brain: Brain,
  entries: readonly JournalEntry[],
  now: number,
): Promise<number> {
  // This same array must go to the prompt and to readPatterns, or the cited ids would point at the
  // wrong entries.
  const rows = entries
    .filter(({ kind }) => kind !== 'covered' && kind !== 'headsup')
    .slice(0, maxRows);
  // No pattern can have three rows then, so the brain is not asked.
  if (rows.length < 3) return 0;
  // Taken before the first await and asked again before each card, so an answer that arrives after
  // everything was forgotten stores nothing more.
  const wanted = whileRemembered();
  const isPattern = ({ pattern, kind }: MemoryCard) => pattern || kind === 'routines';
  const known = (await allCards()).filter(isPattern).map((card) => card.text);
  const content = [
    ...(known.length ? ['ALREADY KNOWN:', ...known.map((text) => `- ${text}`), ''] : []),
    'JOURNAL:',
    ...rows.map(journalRowLine),
  ].join('\n');
  const answer = await askBrain(
    brain,
    { system, messages: [{ role: 'user', content }], json: true, maxTokens: 300 },
    { timeoutMs: 30_000 },
  );

  let stored = 0;
  for (const { text, evidence, fromWords } of readPatterns(parseJsonLoose(answer), rows)) {
    if (!wanted()) return stored;
    if (isKnownPattern(text, known)) continue;
    // Built from the first four tokens: "Asks about rain before a run" gives
    // ai:asks-rain-befor-run.
    const pattern = `ai:${contentTokens(text).slice(0, 4).join('-')}`;
    const source = fromWords ? 'callin' : 'listening';
    const { put } = await addCard({ text, kind: 'routines', source, evidence, pattern }, now);
    if (put) stored++;
  }
  return stored;
}
