/*
 * Rewrites spoken clock times as figures, so that "half past three" becomes "3:30". Times told
 * beside an hour are replaced first, then hours followed by their minutes in words.
 */
import { hourWords, phrase, wordNumber } from './spokenText';

const someMinutes = 'five|ten|twenty-five|twenty|5|10|20|25';
/** "Ten to six" alone may mean from ten until six. */
export const besideHour = `(?:half|quarter|(?:${someMinutes})(?: minutes)?) past|(?:quarter|(?:${someMinutes}) minutes|(?<=at )(?:${someMinutes})) to`;
export const hourAndMinutes = `(?:${hourWords}) (?:fifteen|thirty|forty[- ]five)`;

const beside = phrase(`(${besideHour}) (\\d{1,2}|${hourWords})(?!:)(?: ([ap]m))?`, 'g');
/**
 * The word before the hour is required but not replaced, so "at" survives and a bare "five thirty"
 * stays as it is.
 */
const wordByWord = phrase(`(?<=(?:at|from|until|till|to|by) )${hourAndMinutes}`, 'g');

const figures = (hour: number, minutes: number, half = '') =>
  `${hour}:${String(minutes).padStart(2, '0')} ${half}`.trim();

function besideInFigures(_: string, words: string, hourSaid: string, half?: string): string {
  const [count = ''] = words.split(' ');
  const minutes = count === 'half' ? 30 : count === 'quarter' ? 15 : (wordNumber(count) ?? 0);
  const hour = wordNumber(hourSaid) ?? 0;
  if (words.endsWith('past')) return figures(hour, minutes, half);
  // "Quarter to three" gives (3 + 23) % 24 = 2 and 60 - 15 = 45, so 2:45. One goes back to 12, not
  // to 0.
  if (hour !== 12) return figures(hour === 1 ? 12 : (hour + 23) % 24, 60 - minutes, half);
  // "Quarter to twelve PM" is still in the morning.
  return figures(11, 60 - minutes, half && (half === 'pm' ? 'am' : 'pm'));
}

/** "Half past three" and "at five thirty" as "3:30" and "at 5:30". */
export const clockInFigures = (text: string): string =>
  text.replace(beside, besideInFigures).replace(wordByWord, (said) => {
    // "Five forty five" splits into three words; joining the last two with a hyphen gives the same
    // "forty-five" as the hyphenated form.
    const [hour = '', ...minutes] = said.split(/[ ]/);
    return figures(wordNumber(hour) ?? 0, wordNumber(minutes.join('-')) ?? 0);
  });
