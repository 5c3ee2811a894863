/*
 * Takes dates and times out of a text and tidies what remains. The patterns are strings built from
 * the shared word lists, compiled once, and run one after another; each match becomes a private
 * mark instead of vanishing. The marks show which joining words, such as "by" or "on", led only to
 * a date, so these go before the marks become spaces. The text isn't normalized here, as its
 * spelling has to survive, so the patterns themselves accept capitals, curly apostrophes and
 * "p.m.".
 */
import { besideHour, hourAndMinutes } from './clockFigures';
import {
  clockToken,
  countedThings,
  countToken,
  monthSlashDay,
  monthWords,
  weekdayWords,
  wordEnd,
  wordStart,
} from './spokenText';

/** Stands where a date or time was taken out. No text holds it. */
const mark = '\ue000';

const half = '(?: ?[ap]\\.?m(?:\\.(?!\\p{L}))?)';
const digits = `\\d{1,2}(?::\\d\\d)?${half}?`;
const clock = `(?:${hourAndMinutes}|(?:(?:${besideHour}) )?(?:${clockToken}))${half}?(?: o['‘’]?clock)?`;
/** "By 5" is a time, "by 5 people" is not: what follows may not be what is counted. */
const notCounting = `(?= *(?:$|[^\\p{L} ]|(?:and|or|on|in|at|by|for|with|to|about|from|until|till|then|please|sharp)(?!\\p{L})))`;
const ordinal = '(?:st|nd|rd|th)';
const daytime = 'morning|afternoon|evening|night';

/**
 * Order matters, since each pattern sees only what the earlier ones left. "tomorrow morning" comes
 * before plain "tomorrow", which would leave "morning" behind, and "day after tomorrow" does so
 * for the same reason.
 */
const phrases = [
  'first thing(?: in the morning)?',
  `(?:tomorrow|tonight|today|this|in the|(?:(?:on|this|next|coming) )?(?:${weekdayWords})) (?:${daytime})`,
  '(?:the )?end of (?:the |this |next )?(?:day|week|month|year)',
  '(?:this coming|this|next|coming) (?:week|weekend|month|year)',
  '\\d{4}-\\d\\d-\\d\\d',
  monthSlashDay,
  'day after tomorrow',
  `(?:(?:on|this|next|coming) )?(?:${weekdayWords})`,
  'today|tonight|tomorrow|tmrw|tmr',
  `(?:at|from|until|till|to|by|around) (?:noon|midnight)`,
  `at (?:${clock})(?! of )(?!/\\d)|@ ?${digits}(?!/\\d)`,
  `(?:from|until|till|to|by|around) (?:${digits})(?!/\\d)${notCounting}`,
  `${digits} ?(?:-|–|to) ?${digits}${notCounting}`,
  `\\d{1,2}(?::\\d\\d)?${half}|(?:${clockToken}) o['‘’]?clock|(?:${besideHour}) (?:${clockToken})${half}?`,
  `(?:on )?(?:${monthWords})\\.? \\d{1,2}${ordinal}?`,
  'all day|noon|midnight',
  `in (?:a couple of|a few|${countToken}) (?:day|week|month|hour|minute|min)s?(?: and a half|(?: and)? \\d{1,2} min(?:ute)?s?| or (?:two|so))?`,
  `(?:the )?\\d{1,2}${ordinal}?(?: of)? (?:${monthWords})`,
  `(?:the )?\\d{1,2}${ordinal}(?: of (?:every|each|the|this|next) month)?(?!${countedThings})`,
  'eod|end of day|asap',
];
const lengths = `for (?:${countToken}) (?:hour|minute|min)s?(?: and a half)?`;

/**
 * The global flag is harmless on these shared patterns because replace starts from the beginning
 * each time; test or exec would carry a position from one call to the next.
 */
const taken = (sources: readonly string[]) =>
  sources.map((source) => new RegExp(`${wordStart}(?:${source})${wordEnd}`, 'giu'));
const whenPhrases = taken(phrases);
const allPhrases = taken([...phrases, lengths]);

const joining =
  'by|on|at|for|due|before|until|till|this|next|the|to|from|around|about|in|of|and|or|starting|coming|sometime|anytime|every';
const runBeforeEnd = new RegExp(
  `(?:[\\s,]+(?:${joining})(?!\\p{L}))+(?=\\s*${mark}[\\s\\p{P}${mark}]*$)`,
  'iu',
);
/**
 * Also runs on texts that held no date, so "on" and "in" are missing here: "Turn the heating on"
 * stays whole.
 */
const trailing =
  /(?:[\s,]+(?:by|at|for|due|before|until|till|this|next|the|to|from|around|about|of|and|or|starting|coming))+$/iu;
const leading =
  /^(?:(?:by|at|for|due|before|until|till|this|next|the|to|from|around|about|of|and|or|on|in)[\s,]+)+/iu;
/** Quotes and brackets belong to the words. */
const edge = /^[\s,.;:!?–—-]+|[\s,.;:!?–—-]+$/g;

/**
 * A text without its dates and times: "Call the dentist tomorrow at 3pm" leaves "Call the dentist".
 * With `keepLengths`, "Meditate for 30 minutes" stays whole.
 */
export function stripWhen(text: string, { keepLengths = false } = {}): string {
  // The padding gives a joining word at the very start the space that runBeforeEnd asks for.
  // Without it, "by Friday" would leave "by".
  let rest = ` ${text} `;
  for (const pattern of keepLengths ? whenPhrases : allPhrases) rest = rest.replace(pattern, mark);
  // Each round clears one run, the last first: "Pay rent by Friday or by Monday" loses "or by",
  // then "by".
  for (let round = 0; round < 3; round++) rest = rest.replace(runBeforeEnd, '');
  // "Dinner (Friday)" leaves empty brackets, which go here. The edges are trimmed twice because
  // dropping a word can bare punctuation: "Milk - for" becomes "Milk -", then "Milk".
  return rest
    .replaceAll(mark, ' ')
    .replace(/\(\s*\)/g, ' ')
    .replace(/\s+([,.;:!?])/g, '$1')
    .replace(/([,.;:!?–—-])[,.;:!?–—-]+/g, '$1')
    .replace(/\s+/g, ' ')
    .replace(edge, '')
    .replace(trailing, '')
    .replace(leading, '')
    .replace(edge, '');
}
