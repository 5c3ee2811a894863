import type { MemoryCard } from '@/core/db';
import { capitalized, formatTime, takeCharacters, withoutStop, wordRegex } from '@/core/text';
import { absoluteDates, isOver } from './dates';

export type CardKind = MemoryCard['kind'];

/** In the order the memory screen shows them. */
export const cardKindLabels: Record<CardKind, string> = {
  about: 'About you',
  people: 'People',
  preferences: 'Preferences',
  routines: 'Routines and patterns',
  plans: 'Plans and dates',
  jokes: 'Running jokes',
};
export const cardKinds = Object.keys(cardKindLabels) as CardKind[];

export const isCardExpired = (card: MemoryCard, time: number) =>
  card.expiresAt !== undefined && card.expiresAt < time;

/** The listener wrote, pinned or changed it: the hosts neither drop nor reword it. */
export const isKeptCard = (card: MemoryCard) =>
  card.source === 'you' || !!card.pinned || card.editedAt !== undefined;

const secondPerson: Record<string, string> = {
  "i'm": "you're",
  im: "you're",
  'i am': 'you are',
  "i've": "you've",
  ive: "you've",
  "i'll": "you'll",
  "i'd": "you'd",
  myself: 'yourself',
  mine: 'yours',
  my: 'your',
  me: 'you',
  "we're": "you're",
  our: 'your',
};
const firstPersonWords = wordRegex(Object.keys(secondPerson), 'g');

export function toSecondPerson(text: string): string {
  const turned = text
    .trim()
    .replace(/[‘’]/g, "'")
    .replace(firstPersonWords, (said) => {
      const words = said.toLowerCase().replace(/\s+/, ' ');
      return secondPerson[words] ?? said;
    })
    // Roads keep their names: "the I-95".
    .replace(/\bI\b(?!-\d)/g, 'you')
    .replace(/\byou was\b/gi, 'you were');
  return capitalized(turned);
}

const weekday = '(?:sun|mon|tues|wednes|thurs|fri|satur)day';
const kindWords: [CardKind, RegExp][] = [
  ['jokes', wordRegex(['running joke', 'inside joke', 'running gag', 'joke'])],
  // Plans: whenever there is a date.
  [
    'routines',
    new RegExp(
      `\\b(?:(?:every|usually|always|each|most) (?:morning|day|night|evening|week|weekday|weekend|${weekday})s?|on (?:${weekday}|weekday|weekend)s|commute|workout|gym|run|jog|walk the dog)\\b`,
      'i',
    ),
  ],
  [
    'preferences',
    /\b(?:likes?|loves?|hates?|prefers?|favou?rite|can'?t stand|enjoys?|vegetarian|vegan|allergic|do(?:es)?n'?t eat|fan of|into)\b/i,
  ],
  [
    'people',
    wordRegex(
      `sister brother mom mum mother dad father wife husband partner son daughter kid kids children friend
boss cousin aunt uncle grandma grandmother grandpa grandfather girlfriend boyfriend fiance fiancee fiancé
fiancée roommate colleague co-worker coworker neighbor neighbour niece nephew baby dog cat puppy`.split(
        /\s+/,
      ),
    ),
  ],
];

export function guessCardKind(text: string, hasDate: boolean): CardKind {
  const kind = kindWords.find(([, words]) => words.test(text))?.[0] ?? 'about';
  return hasDate && kind !== 'jokes' ? 'plans' : kind;
}

/** One sentence for a card: without dashes, which hosts stumble over, and of at most `max` characters. */
export function cleanCardText(text: string, max = 200): string {
  const clean = text
    .replace(/\s+/g, ' ')
    .replace(/(?<=\d) ?[–—] ?(?=\d)/g, '-')
    .replace(/ ?[–—] ?/g, ', ')
    .trim()
    .replace(/^["']|["']$/g, '');
  if (clean.length <= max) return clean;
  const cut = clean.slice(0, max - 3);
  return `${takeCharacters(cut, Math.max(cut.lastIndexOf(' '), max - 40)).replace(/[,;: ]+$/, '')}...`;
}

export interface CardDraft {
  text: string;
  kind: CardKind;
  expiresAt?: number;
}

/** What the listener said, as a card: "my sister visits next weekend" with its date and its end. */
export function toCardDraft(said: string, now: number): CardDraft {
  const { text, date } = absoluteDates(said, now);
  // What is over is no plan: with an end in the past it would be forgotten at once.
  const ahead = date && date.end >= now && !isOver(said, date);
  const kind = guessCardKind(text, !!ahead);
  return {
    text: withoutStop(toSecondPerson(text)),
    kind,
    ...(ahead && kind === 'plans' && { expiresAt: date.end }),
  };
}

const shortDay = (time: number) => formatTime(time, { month: 'short', day: 'numeric' });

/** Where a card comes from, as the memory screen tells it. */
export function cardOrigin(card: MemoryCard): string {
  const { source, evidence, editedAt } = card;
  if (editedAt !== undefined && source !== 'you') return `You changed it, ${shortDay(editedAt)}`;
  const learned = shortDay(card.learnedAt);
  if (source === 'callin') return `You said it on a call-in, ${learned}`;
  if (source === 'app') return `From your AI app, ${learned}`;
  if (source === 'you') return `You added it, ${learned}`;
  const seen = evidence ? ` (${evidence.count} times over ${evidence.days} days)` : '';
  return `Learned from how you listen${seen}`;
}

/** A card as a line of a prompt. */
export function memoryFactLine(card: MemoryCard): string {
  const own = card.source === 'you' || card.editedAt !== undefined;
  const text = own ? toSecondPerson(card.text) : card.text;
  return `- ${text} (${provenance(card)})`;
}

function provenance({ source, evidence, learnedAt }: MemoryCard): string {
  if (source === 'listening')
    return evidence
      ? `pattern, seen ${evidence.count} times over ${evidence.days} days`
      : 'pattern';
  const who = { you: 'they wrote it', app: 'from their AI app', callin: 'they told you' }[source];
  return `${who}, ${shortDay(learnedAt)}`;
}
