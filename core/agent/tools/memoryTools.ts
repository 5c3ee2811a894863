/*
 * Lets the hosts' model save and forget single facts about the listener as memory cards. Both
 * tools check the request against the listener's words before they touch the store, then record a
 * change that can undo the write. The result carries a sentence for the hosts to say and a memory
 * effect describing what happened to the card.
 */
import type { MemoryCard } from '@/core/db';
import {
  addCard,
  allCards,
  cardProblemText,
  deleteCards,
  findCardToForget,
  toCardDraft,
} from '@/core/memory';
import { lowerFirst } from '@/core/text';
import { refusal, type Tool } from '../types';
import { argText, isOnlyQuestion, refusals, saidMatches } from '../words';
import { mayChange } from './asksFor';
import { available } from './availability';
import { recordChange } from './changeLog';
import { textParameters } from './parameters';

/** A card within a host's sentence: " that your sister visits", or ": the dog is called Rex". */
function cardPhrase(card: string): string {
  // Closing marks go because the caller adds its own full stop. The word boundary lets "You like
  // jazz" and "Your sister visits" take "that", while "Young people visit" keeps the colon form.
  const text = card.replace(/[.!]+$/, '');
  return /^your?\b/i.test(text) ? ` that ${lowerFirst(text)}` : `: ${text}`;
}

export const memoryRemember: Tool = {
  name: 'memory_remember',
  title: 'Remember something',
  group: 'What you remember',
  kind: 'app-write',
  core: true,
  keywords: ['remember', 'note that', 'keep in mind', 'my favorite', 'i like', 'i love'],
  description:
    'Remember something the listener told you about themselves, their plans, people or likes, when they ask you to remember it. In their words.',
  parameters: textParameters(
    { text: 'what to remember, in the listener\'s words ("my sister Ana visits next weekend")' },
    ['text'],
  ),
  available: () => available,
  async run(args, { env, said, heard }) {
    const words = argText(args.text, 200);
    // A question about a fact is no request to store it, so it is turned away before the words are
    // compared with what was heard.
    if (isOnlyQuestion({ said }, words))
      return refusal(refusals.onlyQuestion, 'Memory (a question)');
    if (!saidMatches(words, heard)) return refusal(refusals.notTheirWords, 'Memory (not saved)');

    // One reading of the clock serves the draft, learnedAt and addCard, so the times on a card
    // can't differ by a few milliseconds.
    const now = Date.now();
    const fromApp = env.turn === 'ai-app';
    const source: MemoryCard['source'] = fromApp ? 'app' : 'callin';
    // Has to be read before addCard. Read afterwards, it would hold the card in its new state, and
    // undoing an update would restore the update itself.
    const known = await allCards();
    // The fields after the spread override whatever the draft sets for source, asked and
    // learnedAt.
    const draft = { ...toCardDraft(words, now), source, asked: true, learnedAt: now };
    const { put: card, updated, refused } = await addCard(draft, now);
    if (!card) return refusal(`Not saved: ${cardProblemText(refused)}.`, 'Memory (refused)');

    // Found by id: a match means an older card was rewritten, and undo restores it; no match means
    // the card is new, and undo removes it.
    const before = known.find(({ id }) => id === card.id);
    const change = await recordChange(
      `Remembered "${card.text}"`,
      before ? { op: 'memory-restore', card: before } : { op: 'memory-remove', id: card.id },
    );
    const op = updated ? 'updated' : 'remembered';
    return {
      ok: true,
      content: { status: op, text: card.text, change_id: change.id },
      what: `Memory: ${op}`,
      effect: {
        kind: 'memory',
        change: { op, text: card.text, cardId: card.id, from: fromApp ? 'app' : 'call' },
      },
      said: `Got it, I'll remember${cardPhrase(card.text)}.`,
    };
  },
};

const lastThing = /^(?:it|that|this|what i (?:just )?said|the last (?:thing|one)|last one)$/i;

export const memoryForget: Tool = {
  name: 'memory_forget',
  title: 'Forget something',
  group: 'What you remember',
  kind: 'app-write',
  keywords: ['forget', 'wrong', 'not true', 'no longer'],
  description: 'Forget one thing you remember about the listener, when they ask you to.',
  parameters: textParameters(
    { text: 'words of the memory to forget, or "that" for the last thing they told you' },
    ['text'],
  ),
  available: () => available,
  async run(args, ctx) {
    const given = argText(args.text, 200);
    // Empty words ask findCardToForget for something recent, not for a match. A missing argument
    // ends up the same way.
    const words = lastThing.test(given) ? '' : given;
    const card = findCardToForget(await allCards(), words);
    if (!card) {
      const error = words
        ? `Nothing you remember matches "${words}".`
        : 'There is nothing recent to forget.';
      return refusal(error, 'Memory (not found)');
    }
    // Tested on the card that was found, not on the model's argument, since a loose match could
    // pick a memory the listener never named.
    if (!mayChange(ctx, card.text)) return refusal(refusals.notNamed, 'Memory (not named)');
    await deleteCards([card.id]);
    // The whole card goes into the change because it has just been deleted; an id alone couldn't
    // bring it back.
    const change = await recordChange(`Forgot "${card.text}"`, { op: 'memory-restore', card });
    return {
      ok: true,
      content: { status: 'forgotten', text: card.text, change_id: change.id },
      what: 'Memory: forgot one',
      effect: {
        kind: 'memory',
        change: { op: 'forgot', text: card.text, cardId: card.id, from: 'call' },
      },
      said: `Okay, I've forgotten${cardPhrase(card.text)}.`,
    };
  },
};
