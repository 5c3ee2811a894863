import type { Host } from '@/core/db';
import { firstWord, wordRegex } from '@/core/text';

/** The host a brain means by a name: brains shorten them, and add "DJ". */
export function matchHostName<H extends Pick<Host, 'name'>>(
  name: string | undefined,
  hosts: readonly H[],
): H | undefined {
  const wanted = name?.trim().toLowerCase();
  if (!wanted) return undefined;
  const tests = [
    (known: string) => known === wanted,
    (known: string) => firstWord(known) === firstWord(wanted),
    (known: string) => known !== '' && wanted.includes(known),
  ];
  for (const test of tests) {
    const host = hosts.find((candidate) => test(candidate.name.trim().toLowerCase()));
    if (host) return host;
  }
  return undefined;
}

/**
 * Finds "Maya:" at the start of a text, also in bold or as "DJ Maya (lead):"; the name, or its first
 * word, is the first group.
 */
export function hostLabel(names: readonly string[], marks = '[:–—]|-\\s'): RegExp {
  const known = names.flatMap((name) => [name.trim(), firstWord(name)]).filter(Boolean);
  const name = known.length ? wordRegex(known).source : '(?!)';
  const bold = '(?:\\*\\*)?';
  const role = '(?:\\s*\\([^()\\n]{1,30}\\))?';
  return new RegExp(
    `^\\s*${bold}(?:(?:dj|host) )?(${name})${role}${bold}\\s*(?:${marks})${bold}\\s*`,
    'iu',
  );
}

/** "Hello. Leo: Hi." with every speaker on a line of their own. */
export function speakersApart(text: string, names: readonly string[]): string {
  const label = hostLabel(names, ':').source.replace(/^\^\\s\*/, '');
  return text.replace(new RegExp(`(?<=[.!?…]["”’)*]*) +(?=${label})`, 'giu'), '\n');
}
