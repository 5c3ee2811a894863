/*
 * Chooses a music fact for a break and turns its stored key back into the text. A fact travels as
 * a key made of its position in the list: the picker returns such a key, the plan carries it as an
 * item, and the air history later finds it among the topics of past breaks. Moving or removing an
 * entry would therefore make old keys point to other facts. The lookup at the end gives the words
 * to say for a finished plan.
 */
import type { BreakRecord } from '@/core/db';
import type { BreakPlan } from '../types';
import { lastAiredAt } from './airHistory';

/** Told by hosts without a brain. Stored by position, so new ones go to the end. */
const funFactList = [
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
  'The vinyl LP turns thirty-three and a third times a minute, which gives you about twenty-two minutes a side. Then somebody has to get up.',
  'The first compact discs held seventy-four minutes. The story goes that somebody wanted Beethoven’s Ninth to fit.',
  '“Jukebox” comes from “juke joint,” the roadside places where people went to dance.',
  'They say Mozart wrote the overture to “Don Giovanni” the night before it opened. The orchestra played it off wet ink.',
  'A concert harp has forty-seven strings and seven pedals. The harpist looks calm anyway.',
  'A kazoo only works when you hum into it. Blow as hard as you like, and nothing happens.',
  'A radio signal could go around the Earth seven times in one second. It rarely needs to.',
  'The accordion and the harmonica are cousins. They both sing with little metal reeds.',
  'The first words Thomas Edison got back from his phonograph were “Mary Had a Little Lamb.”',
  'The oldest instruments anyone has found are flutes made of bone. They’re around forty thousand years old.',
  'Liszt once gave the triangle such a big part in a piano concerto that a critic named the whole piece after it.',
  'John Cage wrote a piece in which nobody plays a note for four minutes and thirty-three seconds. It’s been recorded many times.',
  'Didgeridoo players never seem to stop for breath. They breathe in through the nose while they blow.',
  'An orchestra tunes to the oboe. Its note is steady, and it cuts through everybody else’s.',
  'The note orchestras tune to is four hundred and forty vibrations a second. It took until the twentieth century to agree on that.',
  'The first time Bing Crosby recorded “White Christmas,” it was May, in Los Angeles.',
  'Jimi Hendrix was left-handed, and played a right-handed guitar upside down. It didn’t slow him down.',
  'The “Doctor Who” theme was made in 1963 out of bits of tape, cut and joined by hand.',
  'Stradivari made more than a thousand instruments. About six hundred and fifty of them are still around.',
  'The shortest song in the record books lasts a little over a second. It’s called “You Suffer.”',
  'FM radio exists because Edwin Armstrong couldn’t stand the crackle on AM.',
  'The first song a computer ever sang was “Daisy Bell,” in 1961. A film about a nervous computer borrowed it a few years later.',
  'Humpback whales in one part of the ocean all sing the same song, and it changes over time. So yes, whales have charts.',
  'Spain’s national anthem has no official words. Everybody hums.',
  'Pianos settled on eighty-eight keys in the eighteen eighties. Before that, you took what you got.',
  'The banjo goes back to West Africa, where its ancestors were built from gourds.',
  '“Ukulele” is usually translated as “jumping flea.” Watch a fast player’s fingers and you’ll see why.',
  'Before microphones, singers had to fill the room alone. The quiet, close kind of singing came in with radio.',
  'The FBI once studied “Louie Louie” for more than two years. They found that nobody could make out the words.',
  'Johann Maelzel patented the metronome in 1815. His friend Beethoven was one of the first to write its numbers into a score.',
] as const;

/**
 * Runs parallel to the list: the key at index 3 is "fact:3" and stands for the fourth fact. Both
 * the picker and the lookup rely on the two having the same order and length.
 */
const factKeys = funFactList.map((_, i) => `fact:${i}`);

/** A fact the listener has not heard lately, as an item key. */
export function pickFunFact(
  recentBreaks: readonly BreakRecord[],
  rand: () => number = Math.random,
): string {
  // The history covers only the breaks handed in, so how long a fact stays off the air depends on
  // how far back the caller reaches. A fact told before that counts as new again.
  const lastAired = lastAiredAt(recentBreaks);
  // Minus infinity is the history's answer for a topic it has not seen. A fact told even once in
  // these breaks is out, however long ago that was.
  const fresh = factKeys.filter((key) => lastAired(key) === Number.NEGATIVE_INFINITY);
  // Once every fact has been told, the whole list is open again. The choice is then as random as
  // before and does not prefer the one told longest ago, so even the latest may return.
  const from = fresh.length ? fresh : factKeys;
  // With three keys left, a rand of 0.5 gives index 1, the second of them. rand should stay below
  // 1, as Math.random does; at exactly 1 the index would be 3, past the end, and the first fact
  // steps in.
  return from[Math.floor(rand() * from.length)] ?? 'fact:0';
}

/**
 * An unknown key has index -1, where the list holds nothing, so the result is undefined rather
 * than an error. That also goes for the bare "fact" that an item carries until a particular fact
 * has been picked for it.
 */
export const factOfKey = (key: string): string | undefined => funFactList[factKeys.indexOf(key)];

export function planFunFact({ items }: Pick<BreakPlan, 'items'>): string | undefined {
  // Only the first fun fact of a plan is looked at. A plan without one gives undefined, just like
  // an item whose key names no fact in the list, so callers need to handle a single empty case.
  const item = items.find(({ segment }) => segment === 'funFacts');
  return item && factOfKey(item.key);
}
