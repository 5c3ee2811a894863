import type { MemoryCard } from '@/core/db';
import { contentTokens, dayMs, isQuestionNotRequest } from '@/core/text';
import { toCardDraft, toSecondPerson } from './card';
import type { CardProblem } from './cardCheck';
import { addCard, allCards, deleteCards } from './cards';

/** What the listener tells the hosts to do with their memory. An empty `forget` means what was said last. */
export type MemoryCommand = { op: 'remember' | 'forget'; text: string } | { op: 'forget-all' };

/** Who spoke: the listener, or their AI app. */
export type WordsOrigin = 'call' | 'app';

export interface MemoryOutcome {
  op: 'remembered' | 'updated' | 'forgot' | 'notfound' | 'forget-all' | 'refused';
  text: string;
  cardId?: string;
  from: WordsOrigin;
  problem?: CardProblem | 'full';
}

const leadIns = [
  // With the host's name, as in "Hey Maya, ..."; a command before the comma is none.
  /^(?:hey|hi|ok|okay|so|and|oh|um|uh|well)\b(?:(?![^,.!]*(?:remember|forget|note|mind))[^,.!]{0,24}[,.!]+)?\s*/i,
  /^(?:please|hey)\b[\s,]*/i,
  /^(?:can|could|would|will) you\b(?: please\b)?[\s,]*/i,
];
const noCommand = /^(?:do you remember|did you remember|remember (?:when|to|the time))\b/i;
const remember =
  /^(?:remember|do(?:n'?t| not) forget|keep in mind|make a note|note down|take a note)\b(?:\s*(?:(?:that|this|for me)\b|:))*[\s:,]*/i;
const forget =
  /^(?:forget|stop remembering|don'?t remember|unremember|(?:delete|remove) the memory)\b(?:\s+(?:about|that|what i said about|the thing about)\b)*[\s:,]*/i;
const everything = /^(?:everything|all of it|all that|it all|all)(?: about me)?$/i;
const lastThing = /^(?:|it|that|this|what i (?:just )?said|the last (?:thing|one))$/i;

const ending = /(?<![.!?\s])[.!?\s]+$/;
const withoutManners = (text: string) =>
  text
    .replace(ending, '')
    .replace(/,?\s*\b(?:please|thanks|thank you)$/i, '')
    .replace(ending, '')
    .trim();

export function parseMemoryCommand(words: string): MemoryCommand | undefined {
  const said = words.trim().replace(/\s+/g, ' ').replace(/[‘’]/g, "'");
  const rest = leadIns.reduce((text, leadIn) => text.replace(leadIn, ''), said);
  if (noCommand.test(rest)) return undefined;

  if (remember.test(rest)) {
    const told = rest.replace(remember, '');
    const text = withoutManners(told);
    // Only the words before it tell "can you remember things?" from a request: the memory itself
    // may well speak of what the listener is not allowed to eat.
    const asking = said.slice(0, said.length - told.length);
    if (text.length < 3 || isQuestionNotRequest(asking, text)) return undefined;
    return { op: 'remember', text };
  }
  if (!forget.test(rest)) return undefined;
  const text = withoutManners(rest.replace(forget, ''));
  if (everything.test(text)) return { op: 'forget-all' };
  return { op: 'forget', text: lastThing.test(text) ? '' : text };
}

/** These say nothing of which card is meant: "I like pizza" is not "I like hiking". */
const noSubjects = new Set(
  contentTokens('like love hate enjoy prefer want need favorite name called thing stuff'),
);
const subjects = (text: string) =>
  new Set(contentTokens(text).filter((token) => !noSubjects.has(token)));

/** Of what the listener says is to be forgotten, a card must hold this much. */
const meantShare = 2 / 3;

/** The card the listener means: the last one they brought up, or the one that holds most words. */
export function findCardToForget(
  cards: readonly MemoryCard[],
  words: string,
  now = Date.now(),
): MemoryCard | undefined {
  const newestFirst = [...cards].sort((a, b) => b.updatedAt - a.updatedAt);
  if (!words.trim()) {
    const last = newestFirst.find((card) => card.source !== 'listening');
    return last && now - last.updatedAt < dayMs ? last : undefined;
  }
  const meant = subjects(toSecondPerson(words));
  const score = ({ text }: MemoryCard) => {
    const held = subjects(text);
    return [...meant].filter((token) => held.has(token)).length / Math.max(1, meant.size);
  };
  const [best] = newestFirst
    .map((card) => ({ card, score: score(card) }))
    .sort((a, b) => b.score - a.score);
  return best && best.score >= meantShare ? best.card : undefined;
}

/** Does what the words ask of the hosts' memory; nothing when they ask nothing of it. */
export async function applyMemoryCommand(
  words: string,
  from: WordsOrigin = 'call',
  now = Date.now(),
): Promise<MemoryOutcome | undefined> {
  const command = parseMemoryCommand(words);
  if (!command) return undefined;
  // Words are not enough to lose everything: the listener does that in the settings.
  if (command.op === 'forget-all') return { op: 'forget-all', text: '', from };

  if (command.op === 'forget') {
    const card = findCardToForget(await allCards(), command.text, now);
    if (!card) return { op: 'notfound', text: command.text, from };
    await deleteCards([card.id]);
    return { op: 'forgot', text: card.text, cardId: card.id, from };
  }

  const draft = toCardDraft(command.text, now);
  const source = from === 'app' ? 'app' : 'callin';
  const { put, updated, refused } = await addCard(
    { ...draft, source, asked: true, learnedAt: now },
    now,
  );
  if (!put) return { op: 'refused', text: draft.text, from, problem: refused };
  return { op: updated ? 'updated' : 'remembered', text: put.text, cardId: put.id, from };
}
