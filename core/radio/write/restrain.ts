import { type DayPart, minuteMs, partOfDayGreeting } from '@/core/text';
import { plainWords } from '../parse/plainWords';
import { sentencesOf, tidy } from '../plan/sentences';
import { songNames } from '../plan/songNames';
import { wordsPerLine } from '../prompt/hostProfile';
import type { BreakLine } from '../types';
import type { WriteOptions } from './writeModes';

/** Models count badly; one that takes this much more room than it was given makes a speech. */
const patience = 2;
/** The hour's run through the day may say again what it said an hour ago. */
const breaksBack = 5;
const rememberedMs = 45 * minuteMs;
/** "What a song!" may come again in the next break; in the same one only "Ha!" may. */
const rememberedWords = 4;
const repeatableWords = 1;

const countWords = (text: string) => text.split(/\s+/).filter(Boolean).length;
const sentencesIn = (lines: readonly Pick<BreakLine, 'text'>[], atLeast: number) =>
  lines
    .flatMap(({ text }) => sentencesOf(text).map(plainWords))
    .filter((sentence) => countWords(sentence) >= atLeast);

const greeting = /(?<=^|[.!?]\s+)good (morning|afternoon|evening)\b/gi;
const rightFor: Record<string, readonly DayPart[]> = {
  morning: ['late-night', 'early-morning', 'morning'],
  afternoon: ['afternoon'],
  evening: ['evening', 'night', 'late-night'],
};

/** A morning host says "good morning" at any hour. */
const greetInTime = (text: string, part: DayPart): string =>
  text.replace(greeting, (said, named: string) => {
    if (rightFor[named.toLowerCase()]?.includes(part)) return said;
    const isNight = part === 'night' || part === 'late-night';
    return partOfDayGreeting(isNight ? 'evening' : part);
  });

/**
 * Holds a brain to what it was asked for: a short line, nothing that was just said, and the right
 * greeting. Empty when nothing new is left of it.
 */
export function restrain(
  text: string,
  before: readonly BreakLine[],
  { station, packet, plan }: WriteOptions,
): string {
  const { now, recentBreaks, songBefore, songAfter } = packet;
  // A caller may ask the same thing twice, and every show begins with a welcome.
  const isAnew = plan.kind === 'callin' || plan.kind === 'opening';
  const lately = recentBreaks
    .slice(0, breaksBack)
    .filter(({ at }) => Date.parse(now.iso) - at < rememberedMs);
  const earlier = isAnew ? [] : lately.flatMap(({ lines }) => lines);
  const heard = new Set([
    ...sentencesIn(earlier, rememberedWords),
    ...sentencesIn(before, repeatableWords + 1),
  ]);
  const isTitle = [songBefore, songAfter].flatMap(songNames).some((name) => /^good /i.test(name));
  const greeted = isTitle ? text : greetInTime(text, now.partOfDay);
  let left = patience * wordsPerLine(station);
  let repeats = false;
  let isUnasked = false;
  const kept = sentencesOf(greeted).filter((sentence, i) => {
    const words = plainWords(sentence);
    // "Know what I like here? Nobody rushes us." The answer can't stand without its question.
    if (heard.has(words) || (isUnasked && countWords(words) < rememberedWords)) {
      isUnasked = sentence.trim().endsWith('?');
      repeats = true;
      return false;
    }
    isUnasked = false;
    if (countWords(words) > repeatableWords) heard.add(words);
    left -= countWords(sentence);
    return left >= 0 || i === 0;
  });
  const told = tidy(kept.join(''));
  return repeats && countWords(told) < rememberedWords ? '' : told;
}
