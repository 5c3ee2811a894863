import {
  agentMode,
  askBrain,
  askBrainWithTools,
  isObject,
  parseJsonLoose,
  setAgentMode,
  type ToolSpec,
  ToolsUnsupportedError,
} from '@/core/brains';
import { type Brain, changeKv, getSettings, type MemoryCard } from '@/core/db';
import { contentTokens, formatTime, textSimilarity } from '@/core/text';
import { type CardKind, cardKinds, cleanCardText, isKeptCard } from './card';
import { checkCard } from './cardCheck';
import type { CardProposal } from './cardMerge';
import { addCard, allCards, replaceCards, whileRemembered } from './cards';
import { type MemoryOutcome, parseMemoryCommand, type WordsOrigin } from './commands';
import { absoluteDates, dateEnd, findDatePhrase } from './dates';
import { learningSwitches } from './journal';
import { memoryBrain } from './memoryBrain';

const requestsPerDay = 30;
const maxActions = 3;
const timeoutMs = 25_000;
const maxTokens = 600;

const ownWords =
  /\b(?:i'?m|i am|i'?ve|i was|i will|i'?ll|i have|i had|i (?:love|like|hate|work|live|usually|always|just|got|started|quit|moved)|my|we'?re|we are|we have|we'?ll|our)\b/i;
const request = /^(?:play|put on|queue|skip|can you play|could you play|add\b.*\bto my)\b/i;
const question = /^(?:what|when|where|who|how|is|are|do|does|did|can|could|will|any)\b/i;
const news =
  /\b(?:i'm|i am|i've|i was|i have|i just|i started|my (?:sister|brother|mom|dad|wife|husband|partner|friend|son|daughter))\b/i;

/** Whether words sound as if they told something about the listener. */
export function worthLearning(words: string): boolean {
  const said = words.trim().replace(/[‘’]/g, "'");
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

/** Takes one of the day's requests; false when none is left. */
async function takeRequest(now: number): Promise<boolean> {
  const day = new Date(now).toDateString();
  let taken = false;
  await changeKv<{ day: string; n: number }>('memory:learned', (stored) => {
    const n = stored?.day === day ? stored.n : 0;
    taken = n < requestsPerDay;
    return taken ? { day, n: n + 1 } : undefined;
  });
  return taken;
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
    if (!brain || !(await takeRequest(now))) return [];
    const wanted = whileRemembered();
    const cards = await allCards();
    const actions = await askForActions(brain, words, relatedCards(cards, words), now);
    if (!wanted()) return [];
    return await applyActions(checkLearnedActions(actions, { words, cards, now, from }), from, now);
  } catch (error) {
    console.warn('[tembrel] memory learning', error instanceof Error ? error.message : error);
    return [];
  }
}

const relatedCards = (cards: readonly MemoryCard[], words: string) =>
  cards
    .map((card) => ({ card, score: textSimilarity(card.text, words) }))
    .sort((a, b) => b.score - a.score || b.card.updatedAt - a.card.updatedAt)
    .slice(0, 20)
    .map(({ card }) => card);

const updateMemory: ToolSpec = {
  name: 'update_memory',
  description:
    'Save what is worth remembering about the listener: add a card, update a card that changed, or forget one that is no longer true. No actions when nothing is worth remembering.',
  parameters: {
    type: 'object',
    properties: {
      actions: {
        type: 'array',
        maxItems: maxActions,
        items: {
          type: 'object',
          properties: {
            op: { type: 'string', enum: ['add', 'update', 'forget'] },
            id: { type: 'string', description: 'the card id from MEMORY (update and forget)' },
            kind: { type: 'string', enum: cardKinds },
            text: {
              type: 'string',
              maxLength: 200,
              description:
                'the card, second person, under 25 words, like "Your brother visits the weekend of June 6"',
            },
            date: { type: 'string', description: 'plans: the day it happens, YYYY-MM-DD' },
          },
          required: ['op'],
        },
      },
    },
    required: ['actions'],
  },
};

const rules = `You keep the memory that a radio host has of one listener. Decide whether what the listener just said holds anything worth remembering later.
Worth it: a lasting fact about them (work, home, family, pets), a person in their life, a preference (food, music, what they love or hate), a routine, a plan with a date, or a running joke.
Only what THEY said about themselves and their life. Questions, song requests, greetings and small talk: nothing.
Never keep passwords, codes, numbers, addresses or links. Never keep health, money, relationships, religion or politics.
A card speaks to them ("You", "Your"), has under 25 words, only their facts, and real dates instead of "tomorrow" or "next week".
When a new fact replaces one in MEMORY (a new job replaces the old one), update that card by its id. When they say that a card is no longer true, forget it.
Worth a card: "my cat Miso knocked over the plant again" is people "Your cat is called Miso"; "I have pottery class on Thursdays" is routines "You have pottery class on Thursdays". Not worth one: "this song is great"; "will it rain later?".`;

const toolForm = 'Call update_memory once, with no actions when nothing is worth remembering.';
const jsonForm = `Answer with JSON only: {"actions":[{"op":"add","kind":"people","text":"...","date":"YYYY-MM-DD"}]}, or {"actions":[]} when nothing is worth remembering. Ops: add, update (with id), forget (with id). Kinds: ${cardKinds.join(', ')}. "date" only for plans.`;

function learningPrompt(words: string, cards: readonly MemoryCard[], now: number): string {
  const today = formatTime(now, {
    weekday: 'long',
    month: 'long',
    day: 'numeric',
    year: 'numeric',
  });
  const memory = cards.map(({ id, kind, text }) => `[${id}] (${kind}) ${text}`);
  return [
    `TODAY: ${today}`,
    ['MEMORY:', ...(memory.length ? memory : ['(empty)'])].join('\n'),
    `THE LISTENER SAID: "${words.replaceAll('"', "'").slice(0, 600)}"`,
  ].join('\n\n');
}

async function askForActions(
  brain: Brain,
  words: string,
  cards: readonly MemoryCard[],
  now: number,
): Promise<unknown[]> {
  const messages = [{ role: 'user' as const, content: learningPrompt(words, cards, now) }];
  if ((await agentMode(brain)) === 'native') {
    try {
      const { text, toolCalls } = await askBrainWithTools(
        brain,
        { system: `${rules}\n${toolForm}`, messages, tools: [updateMemory], maxTokens },
        { timeoutMs },
      );
      const call = toolCalls.find(({ name }) => name === updateMemory.name);
      return readActions(call ? call.args : parseJsonLoose(text));
    } catch (error) {
      if (!(error instanceof ToolsUnsupportedError)) throw error;
      await setAgentMode(error.brain ?? brain, 'json');
    }
  }
  const answer = await askBrain(
    brain,
    { system: `${rules}\n${jsonForm}`, messages, json: true, maxTokens },
    { timeoutMs },
  );
  return readActions(parseJsonLoose(answer));
}

const readActions = (answer: unknown): unknown[] =>
  isObject(answer) && Array.isArray(answer.actions) ? answer.actions.slice(0, maxActions) : [];

/** What a brain proposed and the rules allow. */
export type LearnedAction =
  | { op: 'forget'; card: MemoryCard }
  | { op: 'update'; before: MemoryCard; card: MemoryCard }
  | { op: 'add'; draft: CardProposal };

interface Learning {
  words: string;
  cards: readonly MemoryCard[];
  now: number;
  from: WordsOrigin;
}

/** Keeps what is grounded in the listener's words and leaves their own cards alone. */
export const checkLearnedActions = (actions: readonly unknown[], learning: Learning) =>
  actions.flatMap((action) => (isObject(action) ? (checkAction(action, learning) ?? []) : []));

function checkAction(
  action: Record<string, unknown>,
  { words, cards, now, from }: Learning,
): LearnedAction | undefined {
  const before = cards.find((card) => card.id === action.id);
  const changeable = before && !isKeptCard(before);
  if (action.op === 'forget') {
    const said = new Set(contentTokens(words));
    const mentioned = before && contentTokens(before.text).some((token) => said.has(token));
    return changeable && mentioned ? { op: 'forget', card: before } : undefined;
  }
  if (typeof action.text !== 'string' || !action.text.trim()) return undefined;

  const { text, date } = absoluteDates(cleanCardText(action.text), now);
  const saidDate = findDatePhrase(words, now);
  const sources = saidDate ? [words, saidDate.absolute] : [words];
  const source = from === 'app' ? 'app' : 'callin';
  const given = cardKinds.find((kind) => kind === action.kind);

  const weekend = /weekend/i.test(`${text} ${words}`);
  const ends = [
    typeof action.date === 'string' ? dateEnd(action.date, weekend) : undefined,
    ...(date || given === 'plans' ? [saidDate?.end, date?.end] : []),
  ].filter((end) => end !== undefined && end >= now);
  const expiresAt = ends.length ? Math.max(...(ends as number[])) : undefined;
  const kind = expiresAt && (given === 'people' || given === 'about') ? 'plans' : given;
  const expiry = (of: CardKind) => (of === 'plans' && expiresAt ? { expiresAt } : {});

  if (action.op === 'update') {
    if (!changeable || !checkCard(text, { sources: [...sources, before.text] }).ok)
      return undefined;
    const { expiresAt: _, ...card } = before;
    const changed = {
      text,
      kind: kind ?? card.kind,
      source,
      updatedAt: now,
      learnedAt: now,
    } as const;
    return { op: 'update', before, card: { ...card, ...changed, ...expiry(changed.kind) } };
  }
  if (action.op !== 'add' || !kind || !checkCard(text, { sources }).ok) return undefined;
  return {
    op: 'add',
    draft: { text, kind, source, learnedAt: now, sources, ...expiry(kind) },
  };
}

async function applyActions(
  actions: readonly LearnedAction[],
  from: WordsOrigin,
  now: number,
): Promise<MemoryOutcome[]> {
  const outcomes: MemoryOutcome[] = [];
  const note = (op: MemoryOutcome['op'], { text, id }: MemoryCard) =>
    outcomes.push({ op, text, cardId: id, from });
  for (const action of actions) {
    if (action.op === 'add') {
      const { put, updated } = await addCard(action.draft, now);
      if (put) note(updated ? 'updated' : 'remembered', put);
    } else if (action.op === 'update') {
      if (await replaceCards([action.before], action.card)) note('updated', action.card);
    } else if (await replaceCards([action.card])) {
      note('forgot', action.card);
    }
  }
  return outcomes;
}
