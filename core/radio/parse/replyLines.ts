import { isObject, parseJsonLoose } from '@/core/brains';
import { cutReply } from '@/core/server';
import { endsSentence } from '../plan/sentences';
import { between, objectHead } from './jsonSeams';

/** A line as a reply gives it, before it is cleaned. */
export interface RawLine {
  host?: string;
  text: string;
  /** What the reply says of Your list items beside the line. */
  tags?: unknown;
}

const listKeys = ['lines', 'script', 'break', 'dialogue', 'dialog', 'conversation'];

export const firstText = (record: object, ...keys: string[]): string | undefined =>
  keys.map((key): unknown => Reflect.get(record, key)).find((value) => typeof value === 'string');

/** The list of lines in a parsed reply, wherever the brain has put it. */
export function unwrapLines(value: unknown): unknown[] | undefined {
  if (Array.isArray(value)) return value;
  if (!isObject(value)) return undefined;
  return listKeys.map((key) => value[key]).find(Array.isArray);
}

const glued = new RegExp(`["“”]${between}`);

/** Several line objects that ended up in one text. */
function splitGluedLines({ text, ...line }: RawLine): RawLine[] {
  const [first = '', ...rest] = text.split(glued);
  return [
    { ...line, text: first },
    ...rest.map((piece) => {
      const head = objectHead.exec(piece);
      return head ? { host: head[1]?.trim(), text: piece.slice(head[0].length) } : { text: piece };
    }),
  ];
}

/** A text ends at a quote that the next key or a closing bracket follows; quotes within may be bare. */
const textEnd = '"\\s*(?:[}\\]]|,\\s*["{]|$)|\\s*\\}\\s*,?\\s*\\{\\s*"(?:host|speaker|name)"';
const lineObject = new RegExp(
  `"(?:host|speaker|name)"\\s*:\\s*"([^"\\n]{1,40})"\\s*,?\\s*"(?:text|line|says|content)"\\s*:\\s*"((?:\\\\[\\s\\S]|(?!${textEnd})[\\s\\S])*)`,
  'gi',
);

function unescapeText(raw: string): string {
  const json = raw
    .replace(/\p{Cc}+/gu, ' ')
    .replace(/\\.|"/g, (mark) => (mark === '"' ? '\\"' : mark));
  try {
    return JSON.parse(`"${json}"`);
  } catch {
    return raw.replace(/\\n/g, ' ').replace(/\\(["\\/])/g, '$1');
  }
}

const openers: Record<string, string> = { '}': '{', ']': '[' };

/** What a cut-off or unclosed object leaves behind its text; "[L2]" and "{TIME}" belong to the line. */
function withoutLeftovers(text: string): string {
  const line = text.trim().replace(/\s*[[{][^\]}]{0,20}$/, '');
  const last = line.at(-1) ?? '';
  const opener = openers[last];
  const loose = last === ',' || (opener && line.split(opener).length < line.split(last).length);
  return loose ? withoutLeftovers(line.slice(0, -1)) : line;
}

/** What a brain had said to the end when its reply was cut off. */
function wholeSentences(text: string): string {
  const whole = cutReply(text);
  return endsSentence(whole) ? whole : '';
}

/** Finds the lines in JSON that does not parse, such as a reply cut off in the middle. */
export const salvageLines = (reply: string): RawLine[] =>
  [...reply.matchAll(lineObject)]
    .flatMap(({ index, 0: object, 1: host, 2: raw = '' }) => {
      const text = unescapeText(raw);
      const isCutOff = index + object.length === reply.length;
      return splitGluedLines({ host, text: isCutOff ? wholeSentences(text) : text });
    })
    .map((line) => ({ ...line, text: withoutLeftovers(line.text) }))
    .filter(({ text }) => text);

/** "Sam: Hello", but not "Quick heads-up: lunch is off". */
const unknownLabel = /^\s*((?:(?:co-?)?host|speaker|dj)(?:\s+\w+)?|[^\s:]{1,24})\s*:(?!\d)\s*/i;

function jsonLine(element: unknown, splitLabel: (text: string) => RawLine): RawLine[] {
  if (typeof element === 'string') {
    const labelled = splitLabel(element);
    const label = labelled.host ? undefined : unknownLabel.exec(element)?.[0];
    return [label ? { text: element.slice(label.length) } : labelled];
  }
  if (!isObject(element)) return [];
  const text = firstText(element, 'text', 'line', 'says', 'content');
  if (text === undefined) return [];
  const host = firstText(element, 'host', 'speaker', 'name');
  return splitGluedLines({ host, text, tags: element.items ?? element.tags });
}

const preamble =
  /^\s*[^\n]*:[\s*]*\n(?=\s*\S)|^(?:\w+[,!.] )?here(?:['’]s| is) [^\n:"“]{0,40}\b(?:line|script|reply|response)\b[^\n:"“]{0,20}:\s*|^line \d+(?: of \d+)?\s*[:.–-]\s*/i;
const afterword =
  /(?<=\S\s*)(?:\n\s*[-*_]{3,}\s*(?:\n[\s\S]*)?$|\n[\s([*_]*(?:note|word count|explanation)\b\**:[\s\S]*$|\n\s*let me know if you(?:['’]d| would| want| need)[\s\S]*$|\s*[([](?:note:|word count|\d+ words\b)[^\n]*$)/i;

/** "Sure! Here is the script:" and "(Word count: 38)" are said to the app, not to the listener. */
export const withoutRemarks = (reply: string): string =>
  reply.trim().replace(preamble, '').replace(afterword, '');

/** What a model says that will not write for the show. */
export const isRefusal = (reply: string): boolean =>
  /^\W*(?:i['’]m|i am) (?:very |really )?sorry\b[^.!?\n]{0,20}\bi (?:can(?:['’]t|not)|am unable to|am not able to) (?:help|assist|comply|fulfil|provide|write|create|generate|continue|do that)\b|\bas an ai language model\b/i.test(
    reply,
  );

/** The lines of a reply in whatever shape they came. */
export function findLines(reply: string, splitLabel: (text: string) => RawLine): RawLine[] {
  const parsed = (unwrapLines(parseJsonLoose(reply)) ?? []).flatMap((element) =>
    jsonLine(element, splitLabel),
  );
  const salvaged = salvageLines(reply);
  // In broken JSON the first thing that parses may be a list of tags.
  const found = salvaged.length > parsed.length ? salvaged : parsed;
  if (found.length) return found;
  return withoutRemarks(reply.replace(/```\w*/g, ''))
    .split('\n')
    .filter((line) => line.trim() && !/^\s*[[{]\s*(?:["[{\]}]|$)|"\w+"\s*:/.test(line))
    .map(splitLabel);
}
