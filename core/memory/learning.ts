/*
 * Decides whether something the listener said is worth showing to a brain, and turns the answer
 * into changes of memory cards. Local checks come first, then the daily allowance, then the
 * request itself; the raw actions pass through checkLearnedActions before applyLearnedActions gets
 * them.
 */
import { takeDailyRequest } from '@/core/brains';
import { type Brain, getSettings, type MemoryCard } from '@/core/db';
import { errorMessage, textSimilarity } from '@/core/text';
import { allCards, whileRemembered } from './cards';
import { type MemoryOutcome, parseMemoryCommand, type WordsOrigin } from './commands';
import { learningSwitches } from './journal';
import { applyLearnedActions, checkLearnedActions } from './learnedActions';
import { askForMemoryActions } from './learningRequest';
import { memoryBrain } from './memoryBrain';

const requestsPerDay = 30;

const ownWords =
  /\b(?:i'?m|i am|i'?ve|i was|i will|i'?ll|i have|i had|i (?:love|like|hate|work|live|usually|always|just|got|started|quit|moved)|my|we'?re|we are|we have|we'?ll|our)\b/i;
const request = /^(?:play|put on|queue|skip|can you play|could you play|add\b.*\bto my)\b/i;
const question = /^(?:what|when|where|who|how|is|are|do|does|did|can|could|will|any)\b/i;
const news =
  /\b(?:i'm|i am|i've|i was|i have|i just|i started|my (?:sister|brother|mom|dad|wife|husband|partner|friend|son|daughter))\b/i;

/** Whether words sound as if they told something about the listener. */
export function worthLearning(words: string): boolean {
  const said = words.trim().replace(/[‘’]/g, "'");
  // A question can still carry news: "can you believe my sister moved?" passes because of "my
  // sister".
  const onlyAsks =
    said.endsWith('?') && question.test(said) && !news.test(said.slice(0, said.lastIndexOf('?')));
  return (
    said.split(/\s+/).length >= 4 &&
    !parseMemoryCommand(said) &&
    !request.test(said) &&
    ownWords.test(said) &&
    !onlyAsks
  );
}

/** Lets a brain read what the listener said and keep what is worth it. Never fails its caller. */
export async function learnFromWords(
  words: string,
  from: WordsOrigin = 'call',
  {
    now = Date.now(),
    brain: given,
    stationId,
  }: { now?: number; brain?: Brain; stationId?: string } = {},
): Promise<MemoryOutcome[]> {
  try {
    if (!worthLearning(words) || !learningSwitches(await getSettings()).fromWords) return [];
    const brain = given ?? (await memoryBrain(stationId));
    // Taken last, so words that fail an earlier check, or a missing brain, use up none of the
    // day's requests.
    if (!brain || !(await takeDailyRequest('memory:learned', requestsPerDay, now))) return [];
    // Must come before the wait for the brain: the check it returns tells afterwards whether
    // everything was forgotten meanwhile.
    const wanted = whileRemembered();
    const cards = await allCards();
    const actions = await askForMemoryActions(brain, words, relatedCards(cards, words), now);
    if (!wanted()) return [];
    return await applyLearnedActions(
      checkLearnedActions(actions, { words, cards, now, from }),
      from,
      now,
    );
  } catch (error) {
    console.warn('[tembrel] memory learning', errorMessage(error));
    return [];
  }
}

/**
 * The closest twenty, the latest change first among equals. The brain sees only these, while
 * checkLearnedActions gets all cards.
 */
const relatedCards = (cards: readonly MemoryCard[], words: string) =>
  cards
    .map((card) => ({ card, score: textSimilarity(card.text, words) }))
    .sort((a, b) => b.score - a.score || b.card.updatedAt - a.card.updatedAt)
    .slice(0, 20)
    .map(({ card }) => card);
