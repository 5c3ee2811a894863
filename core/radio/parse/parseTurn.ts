import { isObject, parseJsonLoose } from '@/core/brains';
import type { Host } from '@/core/db';
import { hasLetterOrDigit } from '@/core/text';
import { cleanLine } from './cleanLine';
import { hostLabel, matchHostName, speakersApart } from './hostNames';
import { plainWords } from './plainWords';
import { firstText, isRefusal, salvageLines, unwrapLines, withoutRemarks } from './replyLines';
import { readShowTags, type TaggedText } from './showTags';

/** Cuts off what a host repeats of the lines before theirs. */
function dropEchoedLines(text: string, previous: readonly string[]): string {
  let rest = text;
  for (const said of previous.map(plainWords).reverse()) {
    if (said.length < 12) continue;
    const words = rest.split(/(?<=\s)(?=\S)/);
    let start = '';
    for (const [i, word] of words.entries()) {
      start += word;
      const heard = plainWords(start);
      if (heard.length > said.length) break;
      if (heard === said) {
        rest = words.slice(i + 1).join('');
        break;
      }
    }
  }
  return rest;
}

/** What models call their one line; nobody told them. */
const textKeys = ['text', 'line', 'says', 'content', 'response', 'message', 'speech'];

/** The words of this host in a reply; nothing when it is another's. */
function turnText(reply: string, host: Host, hosts: readonly Host[]): string | undefined {
  const isOwn = (record: object, ...keys: string[]) => {
    const name = firstText(record, ...keys);
    return name === undefined || matchHostName(name, hosts)?.id === host.id;
  };
  const parsed = parseJsonLoose(reply);
  const single = isObject(parsed) ? parsed : undefined;
  if (single && !isOwn(single, 'host', 'speaker', 'name')) return undefined;

  const text = single && firstText(single, ...textKeys);
  const salvaged = salvageLines(reply);
  const lines = salvaged.length ? salvaged : (unwrapLines(parsed) ?? []).filter(isObject);
  // Of JSON that was cut off too early, nothing can be said.
  if (!lines.length) return text ?? (/^\s*(?:```\w*\s*)?\{\s*"/.test(reply) ? '' : reply);
  const own = lines.find((line) => isOwn(line, 'host', 'speaker'));
  return own && (text ?? firstText(own, 'text', 'line') ?? reply);
}

/** What one host says next, of a reply that may hold more than that. */
export function parseTurn(
  reply: string,
  host: Host,
  hosts: readonly Host[],
  previous: readonly string[] = [],
): TaggedText {
  const others = hosts.filter(({ id }) => id !== host.id).map(({ name }) => name);
  const otherLabel = hostLabel(others, ':');
  const text = turnText(reply, host, hosts);
  if (text === undefined || otherLabel.test(text)) {
    throw new Error('The model wrote for another host.');
  }
  // A brain that goes on writes the others' lines too.
  const names = hosts.map(({ name }) => name);
  const lines = speakersApart(withoutRemarks(text), names).split('\n');
  const end = lines.findIndex((line) => otherLabel.test(line));
  const ownLabel = hostLabel([host.name], ':');
  const ownLines = lines.slice(0, end < 0 ? undefined : end);
  const own = readShowTags(ownLines.map((line) => line.replace(ownLabel, '')).join('\n'));

  const spoken = dropEchoedLines(cleanLine(own.text, names), previous);
  if (!hasLetterOrDigit(spoken) || isRefusal(spoken))
    throw new Error(`${host.name}'s brain returned nothing to say`);
  return { ...own, text: spoken };
}
