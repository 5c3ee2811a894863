/*
 * Finds phrases such as "in 12 minutes" or "starts now", ties each to a moment, and words them
 * again for the time the text is heard. findRelativeTimes returns the phrases in the order of the
 * text, and reword walks the text with that list, so the order must be kept. wordsAt supplies the
 * words for a known moment and fixedWords those for an unknown one, which wordsAt also uses where
 * a count of minutes no longer fits.
 */
import { capitalized, minuteMs, numberWords, spokenTime } from '@/core/text';
import type { BreakPacket, RelativePhrase } from '../types';

/** This close to a meeting or reminder, a phrase is about it. */
const anchorReach = 3 * minuteMs;

/** Spelled numbers, as parts of a pattern. */
export const units = 'one|two|three|four|five|six|seven|eight|nine';
export const teens = 'ten|eleven|twelve|(?:thir|four|fif|six|seven|eigh|nine)teen';
const number = `(?:\\d{1,3}|an?|${teens}|(?:twenty|thirty|forty|fifty)(?:[- ](?:${units}))?|${units})`;
const minutes = '(?:minutes?|mins?)';
/**
 * "In an hour and a half" is left alone, since reading its first half as sixty minutes would be
 * wrong. matchAll needs the g flag and throws without it.
 */
const phrases = new RegExp(
  `\\b(?:${[
    `(?:in|within) (?:(?:about|around|roughly|just|only|another) )?(?:(?<ahead>${number}) ${minutes}|(?<half>half an hour)|(?<hour>an hour)(?! and a))`,
    `(?<count>${number}) ${minutes} (?:from now|(?<ago>ago))`,
    '(?<verb>starts|starting|begins|beginning|kicks off|is up) (?:right )?now',
  ].join('|')})\\b`,
  'gi',
);

/**
 * Each word sits at the index of its number, so indexOf turns words back into numbers.
 */
const small = Array.from({ length: 60 }, (_, n) => numberWords(n));

function wordNumber(text: string): number {
  const word = text.toLowerCase().replace(' ', '-');
  if (word === 'a' || word === 'an') return 1;
  // Text that isn't in the list gives 0 instead of the -1 of indexOf.
  return /^\d/.test(word) ? Number(word) : Math.max(0, small.indexOf(word));
}

/** The words of a text that are true only when it is heard at the moment `at`. */
export function findRelativeTimes(
  text: string,
  at: number,
  { calendar = [], reminders = [] }: Pick<BreakPacket, 'calendar' | 'reminders'>,
): RelativePhrase[] {
  // An all-day event has no starting minute that a phrase could mean.
  const anchors = [
    ...calendar.filter(({ allDay }) => !allDay).map(({ start }) => start),
    ...reminders.map((reminder) => reminder.at),
  ];
  return [...text.matchAll(phrases)].map((match) => {
    const [phrase] = match;
    const { ahead, half, hour, count, ago, verb } = match.groups ?? {};
    const distance = hour ? 60 : half ? 30 : wordNumber(ahead ?? count ?? '');
    // Heard at 9:48, "ten minutes ago" points to 9:38 and "starts now" to 9:48 itself.
    const target = at + (ago ? -1 : 1) * (verb ? 0 : distance) * minuteMs;
    // The nearest anchor within reach wins over the counted time: at 9:48 "in nine minutes" means
    // 9:57, but a meeting at 10:00 makes it 10:00. filter returns a new array, so sorting leaves
    // the anchors as they were.
    const [anchor] = anchors
      .filter((time) => Math.abs(time - target) <= anchorReach)
      .sort((a, b) => Math.abs(a - target) - Math.abs(b - target));
    return {
      phrase,
      at: anchor ?? target,
      ...(ago && { past: true as const }),
      ...(verb && { verb }),
      ...(anchor !== undefined && { exact: true as const }),
    };
  });
}

const minutesWords = (n: number) =>
  n === 1 ? 'a minute' : `${numberWords(Math.min(n, 59))} minutes`;

/** Holds whenever the line is heard. */
function fixedWords({ at, past, verb, exact }: RelativePhrase): string {
  // A known anchor comes first, even for the past, because a clock time stays true whenever it is
  // heard.
  const when = exact ? `at ${spokenTime(at)}` : past ? 'a little while ago' : 'soon';
  return verb ? `${verb} ${when}` : when;
}

function wordsAt(phrase: RelativePhrase, moment: number): string {
  const { at, past, verb } = phrase;
  const n = Math.round((at - moment) / minuteMs);
  if (past) return n > -60 && n <= -1 ? `${minutesWords(-n)} ago` : fixedWords(phrase);
  if (n >= 60 && !verb) return fixedWords(phrase);
  // With one minute left, a phrase with a verb already says "right about now", while one without
  // still says "in a minute".
  if (n >= (verb ? 2 : 1)) return `${verb ? `${verb} ` : ''}in ${minutesWords(n)}`;
  return n >= -1 ? `${verb ? `${verb} ` : ''}right about now` : fixedWords(phrase);
}

function reword(
  text: string,
  phrases: readonly RelativePhrase[],
  words: (phrase: RelativePhrase) => string,
): string {
  // Finished text moves to done and only rest is searched. A phrase that occurs twice thus meets
  // its own occurrence each time, and new words are never replaced again.
  let done = '';
  let rest = text;
  for (const phrase of phrases) {
    const at = rest.toLowerCase().indexOf(phrase.phrase.toLowerCase());
    // A phrase that the text doesn't hold is skipped, and the search for the next one starts from
    // the same place.
    if (at < 0) continue;
    const old = rest.slice(at, at + phrase.phrase.length);
    const fresh = words(phrase);
    // "In an hour we eat" must become "In forty minutes we eat", so the capital of the old words
    // passes to the new.
    const opensSentence = /^\p{Lu}/u.test(old);
    done += rest.slice(0, at) + (opensSentence ? capitalized(fresh) : fresh);
    rest = rest.slice(at + old.length);
  }
  return done + rest;
}

export const safeRelativeText = (text: string, phrases: readonly RelativePhrase[]) =>
  reword(text, phrases, fixedWords);

export const relativeTextAt = (text: string, phrases: readonly RelativePhrase[], moment: number) =>
  reword(text, phrases, (phrase) => wordsAt(phrase, moment));
