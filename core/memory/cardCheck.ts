/*
 * Decides whether a text may be stored as a memory card. checkCard trims the text and runs it
 * through refusals in a fixed order: too short, secret, sensitive, ungrounded. The first that
 * applies gives the problem. The word lists and patterns are built once when the module loads and
 * then shared by the calls. looksSecret and sensitiveTopic also work alone, for callers that need
 * just one of the rules.
 */
import { capitalized, contentTokens, monthNames, weekdayNames, wordRegex } from '@/core/text';
import { monthForms } from './dates';

export type SensitiveTopic = 'health' | 'money' | 'relationships' | 'religion' | 'politics';
export type CardProblem = 'empty' | 'secret' | 'sensitive' | 'ungrounded';

export interface CardCheck {
  ok: boolean;
  problem?: CardProblem;
  sensitive?: SensitiveTopic;
}

const secretWords = wordRegex([
  ...'password passwords passcode passcodes pin pins cvv cvc ssn iban passport login username otp 2fa token'.split(
    ' ',
  ),
  ...`pass word,pass words,pin code,pin number,security code,security question,social security,account number,
account no,routing number,card number,credit card,debit card,swift code,driver's license,drivers license,
driver's licence,drivers licence,license number,license plate,licence plate,log in,verification code,
one-time code,one time code,recovery code,recovery phrase,seed phrase,private key,api key`.split(
    /,\s*/,
  ),
]);
/**
 * Tested on text without its dates. "1990" passes the four-digit rule as a year, "7731" does not,
 * and neither does "19901", since a year must end after its fourth digit.
 */
const secretForms = [
  // The bank code, not the singer.
  /\bSWIFT\b/,
  /\d[\d\s-]{4,}\d/,
  // Four digits are a year or a code.
  /(?<!\d)(?!(?:19|20)\d\d(?!\d))\d{4,}/,
  /@|https?:\/\/|\bwww\.|\w\.(?:com|org|net|io)\b/i,
];

/** "March 14 2026" and "June 3 - 10" have as many figures as a code. */
const dates = new RegExp(
  `\\b(?:${monthForms})\\.? \\d{1,2}(?: ?- ?\\d{1,2})?(?:,? (?:19|20)\\d\\d)?(?![\\d-]| \\d)`,
  'gi',
);

/**
 * The words are sought in the full text, the shapes in what is left without dates. Otherwise
 * "March 14 2026" would be refused, because "14 2026" fits the pattern for a long run of digits.
 */
export function looksSecret(text: string): boolean {
  const undated = text.replace(dates, '');
  return secretWords.test(text) || secretForms.some((form) => form.test(undated));
}

/** An asterisk stands for any ending of the word. */
const sensitiveWords: Record<SensitiveTopic, string> = {
  health: `doctor,hospital,surgery,diagnos*,cancer,diabet*,pregnan*,therap*,medication,meds,depress*,anxiety,
illness,disease,pill,pills,rehab,mental health,adhd,hiv,chemo*,disorder,injur*,sick,symptom,symptoms,addict*`,
  money: `debt,debts,loan,loans,mortgage,salary,income,bankrupt*,bank account,credit score,broke,owe,owes,
paycheck,savings,finance,finances,financial`,
  relationships: `divorc*,breakup,break up,broke up,separated,affair,cheat*,my ex,your ex,dating,single again`,
  religion: `church,mosque,synagogue,temple,pray*,religio*,faith,god,jesus,allah,bible,quran,torah,atheist,
muslim,christian,jewish,hindu,buddhist`,
  politics: `vote,voted,voting,election,democrat*,republican*,liberal,conservative,politic*,left-wing,left wing,
right-wing,right wing,congress,senator,president`,
};
/**
 * An entry such as `therap*` becomes `therap\w*`, which finds "therapy". The patterns have no `g`
 * flag, so `test` keeps no position between calls and they can be reused.
 */
const sensitiveTopics = Object.entries(sensitiveWords).map(
  ([topic, words]) =>
    [
      topic as SensitiveTopic,
      new RegExp(`\\b(?:${words.replace(/,\s*/g, '|').replaceAll('*', '\\w*')})\\b`, 'i'),
    ] as const,
);

/**
 * Gives the first topic that matches, in the order of `sensitiveWords`: a text about both a doctor
 * and a debt counts as health.
 */
export const sensitiveTopic = (text: string) =>
  sensitiveTopics.find(([, words]) => words.test(text))?.[0];

const months = monthNames.map(capitalized);
const calendarWords = new Set([...months, ...weekdayNames.map(capitalized)]);
/**
 * Case counts here, so that the verb "may" does not make a card look dated.
 */
const monthName = new RegExp(`\\b(?:${months.join('|')})\\b`);
/** Capitalised only by where they stand in a card. */
const openingWords = new Set(
  'You Your The They She His Her And But Likes Loves Skips Often Usually Works Lives'.split(' '),
);
const dateTokens = new Set(
  contentTokens(
    `${[...calendarWords].join(' ')} weekend week month today tonight tomorrow morning evening afternoon`,
  ),
);

/** Whether a card says only what its sources say: a brain likes to add a name or a number. */
function isGrounded(text: string, sources: readonly string[]): boolean {
  const source = sources.join(' ');
  const spoken = source.toLowerCase();
  const known = new Set(contentTokens(source));

  const names = text.match(/\b[A-Z][a-z]{2,}\b/g) ?? [];
  const nameKnown = (name: string) =>
    openingWords.has(name) ||
    calendarWords.has(name) ||
    spoken.includes(name.toLowerCase()) ||
    contentTokens(name).every((token) => known.has(token));
  if (!names.every(nameKnown)) return false;

  // `match` gives null when the source has no figures, and a Set made from null is empty.
  const numbers = new Set(source.match(/\d+/g));
  const dated = monthName.test(text);
  // A card may turn "next weekend" into "March 14", a number nobody said. So beside a month name,
  // numbers up to 31 and years from 2000 to 2099 pass unheard; 45 would not.
  const numberKnown = (number: string) =>
    numbers.has(number) || (dated && (+number <= 31 || /^20\d\d$/.test(number)));
  if (!(text.match(/\d+/g) ?? []).every(numberKnown)) return false;

  // Numbers were judged above, and date words may come from working out a relative date, so
  // neither counts for or against the card.
  const tokens = contentTokens(text).filter(
    (token) => !/^\d+$/.test(token) && !dateTokens.has(token),
  );
  const shared = tokens.filter((token) => known.has(token)).length;
  // Three known words of five are just enough, one of two is not. A card with no words left to
  // compare is refused.
  return tokens.length > 0 && shared / tokens.length >= 0.6;
}

interface CheckOptions {
  /** The listener asked to remember it, so a sensitive topic is theirs to keep. */
  asked?: boolean;
  /** The texts a card must be grounded in. */
  sources?: readonly string[];
}

export function checkCard(text: string, { asked, sources }: CheckOptions = {}): CardCheck {
  const card = text.trim();
  if (card.length < 3) return { ok: false, problem: 'empty' };
  // Comes before the look at `asked`, so a secret is refused even when the listener asks to have
  // it kept.
  if (looksSecret(card)) return { ok: false, problem: 'secret' };
  const topic = sensitiveTopic(card);
  const sensitive = topic && { sensitive: topic };
  if (topic && !asked) return { ok: false, problem: 'sensitive', ...sensitive };
  // Without `sources` the grounding check is skipped; an empty list still runs it.
  if (sources && !isGrounded(card, sources)) return { ok: false, problem: 'ungrounded' };
  return { ok: true, ...sensitive };
}
