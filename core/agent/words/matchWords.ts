import { contentTokens } from '@/core/text';

const pastTenseBases: Record<string, string> = {
  sent: 'send',
  paid: 'pay',
  did: 'do',
  done: 'do',
  bought: 'buy',
  got: 'get',
  made: 'make',
  gave: 'give',
  wrote: 'write',
  took: 'take',
  brought: 'bring',
  told: 'tell',
  found: 'find',
  met: 'meet',
  spoke: 'speak',
  sold: 'sell',
  went: 'go',
};

/** The tokens by which list items are matched: "paid the bill" meets "Pay the bill". */
export function listTokens(text: string): string[] {
  const words = text
    .toLowerCase()
    .replace(/['‘’]/g, '')
    .split(/[^\p{L}\p{M}\p{N}]+/u);
  return words.flatMap((word) => contentTokens(pastTenseBases[word] ?? word));
}

const smallWords = new Set(
  `a an the to of in on at for and or but my me i you your our we it is be do did please can could
would will just that this these those with from by as up so then there here about into onto off out
some any all also too very really now today tomorrow tonight add put make set remind reminder list
task tasks note notes calendar event events google notion`.split(/\s+/),
);

/**
 * The words by which what a brain writes is held against what the listener said. They keep more of
 * a word than `listTokens`, since a name must not pass for another that begins alike.
 */
export function matchWords(text: string): string[] {
  const words = text
    .normalize('NFKC')
    .toLowerCase()
    .replace(/[‘’]/g, "'")
    .match(/[\p{L}\p{M}\p{N}']+/gu);
  return (words ?? [])
    .map((word) => word.replace(/^'+|(?:'s)?'*$/g, ''))
    .filter((word) => word.length > 1 && !smallWords.has(word))
    .map((word) => word.replace(/(?<=.)(?:ing|ed|es|s)$/, ''));
}

/** Equal, or one is the longer form of the other. */
export const sameWord = (a: string, b: string) =>
  a === b || (a.length > 3 && b.length > 3 && (a.startsWith(b) || b.startsWith(a)));

/** Words that name nothing: any task is a "thing". */
const vague = `task tasks thing things item items stuff something anything event events reminder
reminders note notes todo todos list google calendar meeting appointment new add put want need please
make create remind remember`;
export const vagueWords: ReadonlySet<string> = new Set(matchWords(vague));
export const vagueTokens: ReadonlySet<string> = new Set(listTokens(`${vague} lists`));
export const hedgeTokens: ReadonlySet<string> = new Set(
  listTokens(`i you we think thought guess bet believe suppose know hope sure can could would will
should might may able possible`),
);
