/*
 * Asks a brain which memory cards to add, update or forget, and returns at most three raw actions.
 * The date, the known cards and the listener's words go into one message. A brain in native mode
 * is offered a tool first; if it turns out to take none, that is stored and the same message is
 * sent again asking for plain JSON. Both ways end in readActions, which looks only at the outer
 * shape, so the caller has to check each action.
 */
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
import type { Brain, MemoryCard } from '@/core/db';
import { fullDate } from '@/core/text';
import { cardKinds } from './card';

/**
 * Used twice: the schema tells the brain, and readActions cuts the list in case the brain ignores
 * it.
 */
const maxActions = 3;
/**
 * Given to each attempt separately, so a fall back from tools to JSON can wait for two of these.
 */
const timeoutMs = 25_000;
const maxTokens = 600;

/**
 * Only "op" is required, because a forget has no text and an add has no id.
 */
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

/**
 * Shared by both ways of asking, so the form of the answer is left to toolForm and jsonForm.
 */
const rules = `You keep the memory that a radio host has of one listener. Decide whether what the listener just said holds anything worth remembering later.
Worth it: a lasting fact about them (work, home, family, pets), a person in their life, a preference (food, music, what they love or hate), a routine, a plan with a date, or a running joke.
Only what THEY said about themselves and their life. Questions, song requests, greetings and small talk: nothing.
Never keep passwords, codes, numbers, addresses or links. Never keep health, money, relationships, religion or politics.
A card speaks to them ("You", "Your"), has under 25 words, only their facts, and real dates instead of "tomorrow" or "next week".
When a new fact replaces one in MEMORY (a new job replaces the old one), update that card by its id. When they say that a card is no longer true, forget it.
Worth a card: "my cat Miso knocked over the plant again" is people "Your cat is called Miso"; "I have pottery class on Thursdays" is routines "You have pottery class on Thursdays". Not worth one: "this song is great"; "will it rain later?".`;

const toolForm = 'Call update_memory once, with no actions when nothing is worth remembering.';
/**
 * Repeats in words what the tool's schema says, so a new op or field has to be added in both. The
 * kinds come from cardKinds in either case.
 */
const jsonForm = `Answer with JSON only: {"actions":[{"op":"add","kind":"people","text":"...","date":"YYYY-MM-DD"}]}, or {"actions":[]} when nothing is worth remembering. Ops: add, update (with id), forget (with id). Kinds: ${cardKinds.join(', ')}. "date" only for plans.`;

function learningPrompt(words: string, cards: readonly MemoryCard[], now: number): string {
  // The id in brackets is what the brain has to send back to update or forget a card.
  const memory = cards.map(({ id, kind, text }) => `[${id}] (${kind}) ${text}`);
  return [
    `TODAY: ${fullDate(now)}`,
    ['MEMORY:', ...(memory.length ? memory : ['(empty)'])].join('\n'),
    `THE LISTENER SAID: "${words.replaceAll('"', "'").slice(0, 600)}"`,
  ].join('\n\n');
}

/** What a brain would have the hosts remember, change or forget; unchecked. */
export async function askForMemoryActions(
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
      // A brain may write its answer as text although it was offered the tool, so the text is
      // tried as JSON.
      const call = toolCalls.find(({ name }) => name === updateMemory.name);
      return readActions(call ? call.args : parseJsonLoose(text));
    } catch (error) {
      // Only a refusal of tools leads to the second request. A timeout or another failure goes to
      // the caller and leaves the stored mode alone.
      if (!(error instanceof ToolsUnsupportedError)) throw error;
      // The error may name the brain that refused; the mode is then stored for that one.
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

/**
 * An answer of any other shape counts as no actions, so a chatty or empty reply changes nothing.
 */
const readActions = (answer: unknown): unknown[] =>
  isObject(answer) && Array.isArray(answer.actions) ? answer.actions.slice(0, maxActions) : [];
