/*
 * Numbers and codes in what strangers write. Nobody wants them read aloud, and a login code in the
 * wrong hands opens an account. Texts may be long: every pattern starts only where a word starts.
 */

const wordStart = '(?<![\\p{L}\\p{N}])';
const wordEnd = '(?![\\p{L}\\p{N}])';

const codeNames = [
  '(?:verification|security|one[- ]time|log[- ]?in|sign[- ]?in|access|confirmation|activation|recovery|2fa|two[- ]factor|auth(?:entication)?) ?(?:pass)?codes?',
  'one[- ]time (?:password|pin)',
  'otp|2fa|passcode|pin',
  'code (?:is|for)',
  '(?:your|use|enter)(?: [\\p{L}\\p{N}]+){0,3} code',
  '(?:bestätigungs|sicherheits|anmelde|verifizierungs)code|einmal(?:passwort|code)',
  'code de (?:vérification|sécurité|connexion|confirmation)',
  'código de (?:verificación|seguridad|acceso|verificação|segurança)',
  'codice di (?:verifica|sicurezza|accesso)',
  '(?:verificatie|beveiligings|inlog)code',
  'код (?:подтверждения|безопасности)',
].join('|');
const namesLoginCode = new RegExp(
  `${wordStart}(?:${codeNames})${wordEnd}|验证码|驗證碼|認証コード`,
  'iu',
);

/** "482913", "482 913", "48-29-13", "G-482913", "K7F-9QX". */
const codeLike = new RegExp(
  `(?<![\\p{L}\\p{N}-])(?:\\d{2,4}(?:[ -]\\d{2,4}){1,3}|(?=[\\p{Lu}-]*\\d)[\\p{Lu}\\d]+(?:-[\\p{Lu}\\d]+)*)${wordEnd}`,
  'gu',
);

const digitsOf = (text: string) => text.replace(/\D/g, '').length;

const isDate = (word: string) => /^(?:19|20)\d\d-\d\d(?:-\d\d)?$/.test(word);
const codeOut = (text: string) =>
  text.replace(codeLike, (word) => {
    const isCode = digitsOf(word) >= 4 || (/\p{L}/u.test(word) && word.length >= 5);
    return isCode && !isDate(word) ? '' : word;
  });

/** Tools find a mail by its id and a page by its link; a meeting keeps its time. */
const kept = /(?:id|urls?|links?|start|end|date|time|due)$/i;

/**
 * A text that speaks of a login code, without whatever could be the code. Of records and lists
 * every text: a mail may name the code in its subject and hold it in its body.
 */
export function withoutLoginCodes<Value>(value: Value): Value {
  const without = (part: unknown, named: boolean): unknown => {
    if (typeof part === 'string') return named || namesLoginCode.test(part) ? codeOut(part) : part;
    if (Array.isArray(part)) return part.map((one) => without(one, named));
    if (typeof part !== 'object' || part === null) return part;
    const texts = Object.values(part).filter((field) => typeof field === 'string');
    const isCode = named || namesLoginCode.test(texts.join('\n'));
    const fields = Object.entries(part).map(([name, field]) => [
      name,
      kept.test(name) ? field : without(field, isCode),
    ]);
    return Object.fromEntries(fields);
  };
  return without(value, false) as Value;
}

/** Digits as phone numbers, accounts and cards have them, with what stands between them. */
const numberRun = /(?<![\p{L}\p{N}.,:/-])(?:\+|\(\+?)?\d[\d ()./-]*(?![\p{L}\p{N}:])/gu;

/** Runs of digits that people do say: years, dates, "2025-2026", "1.250.000", "50000", "24 25 26". */
const saidNumber = [
  /^(?:19|20)\d\d(?:\s*[-/]\s*(?:(?:19|20)\d\d|\d\d))?$/,
  /^\d{1,4}([./-])\d{1,2}\1\d{1,4}$/,
  /^[1-9]\d{0,2}(?:\.000|\.\d{3}(?=\.))*(?:\.\d{3})$/,
  /^[1-9]\d{0,2}0{3,}$/,
];
const isSaid = (run: string) => {
  if (digitsOf(run) < 5 || saidNumber.some((form) => form.test(run))) return true;
  const parts = run.split(/[\s()]+/).filter(Boolean);
  return (
    parts.length > 1 &&
    digitsOf(run) < 9 &&
    parts.every((part) => digitsOf(part) < 3 || saidNumber[0]?.test(part))
  );
};

/** "GL-20391-AA" and "X7K9PQ", but not "COVID-19", "BA2490" or "10AM-11AM". */
const mixedCode = new RegExp(
  `(?<![\\p{L}\\p{N}-])[\\p{Lu}\\d]+(?:[-/][\\p{Lu}\\d]+)*${wordEnd}(?!-)`,
  'gu',
);
const isMixedCode = (word: string) =>
  word.length >= 6 &&
  (digitsOf(word) >= 5 ||
    (/\p{Lu}-?\d+-?\p{Lu}|\d-?\p{Lu}+-?\d/u.test(word) && !/\d[AP]M/.test(word))) &&
  /\p{Lu}/u.test(word);

const reference = new RegExp(
  `${wordStart}((?:booking|reservation|confirmation|locator|reference|ref|pnr|order|ticket|tracking|invoice|case|account|member(?:ship)?|code|pin|number|no|id)(?: (?:reference|number|code|no|id))?)([\\s:#.]+(?:is\\s+)?)([\\p{L}\\d-]{4,24})${wordEnd}`,
  'giu',
);
function isReference(name: string, between: string, word: string): boolean {
  if (!/^[\p{Lu}\d-]+$/u.test(word) || /^(?:19|20)\d\d$/.test(word)) return false;
  if (/\d/.test(word)) return true;
  return /locator|reference|ref|pnr|code|number/i.test(name) && /[:#]|is/i.test(between);
}

/** Stands behind the name of a reference that was taken out. No text holds it. */
const taken = '\ue001';
/** "Hotel Luna, confirmation" says less than "Hotel Luna". */
const danglingName = new RegExp(`(?:,| [-–]) [\\p{L} ]{2,40}${taken}(?=[^\\p{L}\\p{N}]*$)`, 'u');

/** Without phone numbers, accounts, codes and booking references. */
export const withoutCodes = (text: string): string =>
  text
    .replace(reference, (whole, name: string, between: string, word: string) =>
      isReference(name, between, word) ? `${name}${taken}` : whole,
    )
    .replace(danglingName, '')
    .replaceAll(taken, '')
    .replace(/#(?=\w*\d{3})[\w-]+/g, '')
    .replace(mixedCode, (word) => (isMixedCode(word) ? '' : word))
    .replace(numberRun, (run) => {
      const number = run.replace(/[\s(./-]+$/, '');
      return isSaid(number) ? run : run.slice(number.length);
    });
