import type { SongSummary } from '@/core/db';
import { capitalized, hasLetterOrDigit, spokenClock, wordRegex } from '@/core/text';
import type { BreakLine, BreakPacket, RelativeLine, TimeLine } from '../types';
import { findRelativeTimes, safeRelativeText, teens, units } from './relativeTimes';
import { endsSentence, joinTexts, sentencesOf, tidy } from './sentences';
import { hereIs, namesSong } from './songNames';
import { normalizeTimeMarks, timeMark } from './timeMark';

const unit = `[- ](?:${units})\\b`;
const spelledMinute = `(?:oh (?:${units})|${teens}|(?:twenty|thirty|forty|fifty)(?:${unit}|(?!${unit})))`;
const clock = [
  '\\d{1,2}:\\d{2}',
  '\\d{1,2} *[ap]\\.?m',
  'noon',
  'midnight',
  `(?:quarter|half) (?:past|to|till|after) (?:${units}|ten|eleven|twelve)`,
  `(?:${units}|ten|eleven|twelve) (?:o['’]?clock|${spelledMinute})\\b(?! (?:degrees|percent|minutes|hours|miles|points|dollars))`,
].join('|');

/** "It's at noon" and "it's on Friday, 3 PM" give the time of something, not the time it is. */
const timeOfSomething =
  '(?:at|from|until|by|for|with|today|tonight|tomorrow|yesterday|(?:mon|tues|wednes|thurs|fri|satur|sun)days?)';
const timeClaim = new RegExp(
  `\\b(?:it['’]?s|it is|time is|time check|we['’]?re at|coming up on)\\b(?:(?!\\b${timeOfSomething}\\b)[^.!?]){0,24}?\\b(?:${clock})\\b`,
  'i',
);

/**
 * A brain that says the time itself says when it wrote the line, not when it is heard. "It's
 * Midnight Bus" names a song.
 */
export function claimsTime(sentence: string, names: readonly string[] = []): boolean {
  const known = names.filter(hasLetterOrDigit);
  return timeClaim.test(known.length ? sentence.replace(wordRegex(known, 'g'), '') : sentence);
}

/** "It's {TIME}, and here's the weather." without the part that tells the time. */
function withoutTimeClause(sentence: string): string {
  const clauses = sentence.split(/(?<=[,;]|\s[-–])/);
  if (clauses.length < 2) return '';
  const rest = tidy(
    clauses
      .filter((clause) => !clause.includes(timeMark))
      .join('')
      .replace(/^[\s,;\-–]+/, '')
      .replace(/^(?:and|so|but)\b\s*/i, '')
      .replace(/[\s,;\-–]+$/, ''),
  );
  if (rest.split(' ').length < 3) return '';
  return `${capitalized(rest)}${endsSentence(rest) ? '' : '.'} `;
}

const mapSentences = (text: string, change: (sentence: string) => string) =>
  tidy(sentencesOf(text).map(change).join(''));

const withoutTime = (sentence: string, names?: readonly string[]) => {
  if (sentence.includes(timeMark)) return withoutTimeClause(sentence);
  return claimsTime(sentence, names) ? '' : sentence;
};

function onlyFirstMark(sentence: string): string {
  const end = sentence.indexOf(timeMark) + timeMark.length;
  return sentence.slice(0, end) + sentence.slice(end).replaceAll(timeMark, '');
}

interface PlacedLines {
  lines: BreakLine[];
  time?: Pick<TimeLine, 'index' | 'template' | 'plain'>;
}

export interface FinishOptions {
  wantTime: boolean;
  /** The song the last line leads into. */
  next?: SongSummary;
  /** What the hosts may call by its name: songs, artists, the station. */
  names?: readonly string[];
  /** The listener asked something: "it's one o'clock" may be when their dentist is. */
  isAnswer?: boolean;
  airAt: number;
  packet: Pick<BreakPacket, 'calendar' | 'reminders'>;
  stationName: string;
}

/** Only the last line tells the time: its voice can wait until the moment is known. */
export function placeTimeLine(
  written: readonly BreakLine[],
  { wantTime, next, names, isAnswer }: Omit<FinishOptions, 'airAt' | 'packet' | 'stationName'>,
): PlacedLines {
  const own = written.filter(({ fromApp }) => fromApp);
  const lines = written.filter(({ fromApp }) => !fromApp);
  let moved = '';
  const texts = lines.map(({ text }, i) => {
    const isLast = i === lines.length - 1;
    let told = !wantTime || !isLast;
    return mapSentences(normalizeTimeMarks(text), (sentence) => {
      if (!sentence.includes(timeMark)) return isAnswer ? sentence : withoutTime(sentence, names);
      if (!told) {
        told = true;
        return onlyFirstMark(sentence);
      }
      if (wantTime && !isLast) moved ||= tidy(onlyFirstMark(sentence));
      return withoutTimeClause(sentence);
    });
  });
  const kept = lines
    .map((line, i) => ({ ...line, text: texts[i] ?? '' }))
    .filter(({ text }, i) => text || i === lines.length - 1);
  const last = kept.at(-1);
  if (!last) return { lines: own };

  if (next && !kept.some(({ text }) => namesSong(text, next))) {
    last.text = joinTexts(last.text, hereIs(next));
  }
  if (!wantTime) return { lines: [...kept.filter(({ text }) => text), ...own] };

  if (!last.text.includes(timeMark)) {
    last.text = joinTexts(moved || `It's ${timeMark}.`, last.text);
  }
  const plain = mapSentences(last.text, (sentence) => withoutTime(sentence, names));
  const namesNext = next && namesSong(last.text, next) && !namesSong(plain, next);
  return {
    lines: [...kept, ...own],
    time: {
      index: kept.length - 1,
      template: last.text,
      plain: namesNext ? joinTexts(plain, hereIs(next)) : plain,
    },
  };
}

/** The line as it is said at a moment. */
export const fillTime = (template: string, at: number) =>
  capitalized(
    template
      .split(timeMark)
      // Only the time may open a sentence in lower case: the points of "R.E.M. with" end none.
      .reduce((text, rest) => {
        const clock = spokenClock(at);
        return text + (/[.!?]\s+$/.test(text) ? capitalized(clock) : clock) + rest;
      }),
  );

export interface FinishedLines {
  /** To show and to record. */
  lines: BreakLine[];
  /** The texts to voice ahead, one for each line. */
  voiced: string[];
  timeLine?: TimeLine;
  relative: Map<number, Omit<RelativeLine, 'safeClip'>>;
}

/** Makes written lines ready for a moment on air that nobody knows exactly yet. */
export function finishLines(written: readonly BreakLine[], options: FinishOptions): FinishedLines {
  const { lines, time } = placeTimeLine(written, options);
  const { airAt, packet, stationName } = options;
  const find = (text: string) => findRelativeTimes(text, airAt, packet);

  let timeLine: TimeLine | undefined;
  if (time) {
    const base = time.plain || (lines.length === 1 ? `You're listening to ${stationName}.` : '');
    timeLine = {
      ...time,
      plain: safeRelativeText(base, find(base)),
      rel: find(time.template),
    };
  }
  const relative: FinishedLines['relative'] = new Map();
  lines.forEach(({ text }, i) => {
    if (i === timeLine?.index) return;
    const rel = find(text);
    const safe = safeRelativeText(text, rel);
    if (safe !== text) relative.set(i, { rel, safe });
  });
  return {
    lines: lines.map((line, i) =>
      timeLine && i === timeLine.index
        ? { ...line, text: timeLine.plain || fillTime(timeLine.template, airAt) }
        : line,
    ),
    voiced: lines.map(({ text }, i) => (timeLine && i === timeLine.index ? timeLine.plain : text)),
    ...(timeLine && { timeLine }),
    relative,
  };
}
