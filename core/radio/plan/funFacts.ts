import type { BreakRecord } from '@/core/db';
import type { BreakPlan } from '../types';
import { lastAiredAt } from './airHistory';

/** Told by hosts without a brain. Stored by position, so new ones go to the end. */
export const funFactList = [
  'The first instruments played in space were a harmonica and a handful of little bells. The tune was “Jingle Bells.”',
  '“Piano” is short for “pianoforte,” Italian for soft-loud. Doing both was the whole sales pitch.',
  'Paul McCartney had the melody of “Yesterday” long before the words. Until they came, he sang “scrambled eggs.”',
  'Each side of a record has exactly one groove. It’s a single spiral, and on a full album it would stretch more than a quarter of a mile.',
  'A saxophone is made of brass, but it counts as a woodwind. It’s the reed that decides.',
  'The first video ever shown on MTV was “Video Killed the Radio Star.” And yet, here we are.',
  'The Voyager probes each carry a gold-plated record with Bach, Chuck Berry and humpback whales on it. No playlist has ever traveled farther.',
  'You play a theremin without touching it. You just move your hands through the air, and try to look like you meant it.',
  'AM radio travels farther after dark, because the night sky bounces it back down. That’s how stations from three states away turn up at bedtime.',
  '“Earworm” comes straight from the German “Ohrwurm.” Having a word for it doesn’t make it stop.',
  'The strings inside a concert grand pull with something like twenty tons. It only looks relaxed.',
  'Before the LP came along in 1948, listening to a symphony meant getting up every few minutes to turn the record over.',
  'At the very first Grammys, record of the year went to a song in Italian. You know it as “Volare.”',
  'Beethoven was almost completely deaf when he wrote his Ninth Symphony. He heard it where it counted.',
  'A church organ in Halberstadt, Germany, is playing a single piece by John Cage until the year 2640. They’re still in the early part.',
  'One of the first electric guitars ever sold was nicknamed the Frying Pan. One look at it and you know why.',
  '“Bohemian Rhapsody” runs nearly six minutes and never gets around to a chorus. Radio played it anyway.',
  'For decades, movies had to pay to use “Happy Birthday.” These days, you can sing it for free. Please do.',
] as const;

const factKeys = funFactList.map((_, i) => `fact:${i}`);

/** A fact the listener has not heard lately, as an item key. */
export function pickFunFact(
  recentBreaks: readonly BreakRecord[],
  rand: () => number = Math.random,
): string {
  const lastAired = lastAiredAt(recentBreaks);
  const fresh = factKeys.filter((key) => lastAired(key) === Number.NEGATIVE_INFINITY);
  const from = fresh.length ? fresh : factKeys;
  return from[Math.floor(rand() * from.length)] ?? 'fact:0';
}

export const factOfKey = (key: string): string | undefined => funFactList[factKeys.indexOf(key)];

export function planFunFact({ items }: Pick<BreakPlan, 'items'>): string | undefined {
  const item = items.find(({ segment }) => segment === 'funFacts');
  return item && factOfKey(item.key);
}
