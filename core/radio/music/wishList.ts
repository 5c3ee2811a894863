import { wordRegex } from '@/core/text';
import { isVagueRequest } from './requestWords';
import { songText } from './songText';

/** What stands between the things one wish names: "Dusk, Vale and then play Rook". */
const between =
  /(?:\s*[,;]\s*(?:(?:and|then|plus|after that)\s+)*|\s+(?:(?:and|then|plus|after that|followed by)\s+)+)(?<verb>(?:play|put on|queue(?: up)?)\s+)?|\s*&\s*/giu;

/** Longer lists are talk. */
const piecesAtMost = 6;

/** How talk goes on behind a wish: "play Dusk and turn it up". */
const talk = new RegExp(
  `^${
    wordRegex([
      ...['i', "i'm", "i'll", "i'd", "i've", 'we', "we're", 'you', 'your', 'my', 'me', 'he', 'she'],
      ...['they', 'it', "it's", 'that', "that's", 'this', 'these', 'there', 'some', 'more', 'any'],
      ...['a', 'an', 'no', 'not', 'yes', 'ok', 'okay', 'hey', 'thanks', 'thank', 'please', 'also'],
      ...['what', "what's", 'how', "how's", 'who', 'where', 'when', 'why', 'which', 'is', 'are'],
      ...['was', 'will', 'would', 'can', 'could', 'should', 'do', "don't", 'dont', 'never', 'if'],
      ...['so', 'but', 'because', 'while', 'until', 'after', 'before', 'for', 'with', 'in', 'on'],
      ...['at', 'to', 'by', 'from', 'let', "let's", 'lets', 'tell', 'give', 'make', 'turn', 'set'],
      ...['add', 'remind', 'call', 'text', 'mail', 'email', 'write', 'send', 'say', 'ask', 'read'],
      ...['check', 'find', 'look', 'show', 'open', 'close', 'buy', 'see', 'put', 'stop', 'pause'],
      ...['skip', 'start', 'keep', 'go', 'get', 'come', 'take', 'bring', 'have', 'be', 'help'],
      ...['relax', 'chill', 'dance', 'sing', 'enjoy', 'sleep', 'rest', 'work', 'cook', 'eat'],
      ...['drink', 'drive', 'wake', 'everything', 'something', 'anything', 'similar', 'others'],
    ]).source
  }`,
  'iu',
);

const mayBeName = (text: string): boolean =>
  !talk.test(text) &&
  !isVagueRequest(songText(text)) &&
  text.split(/\s+/).length <= (/^\p{Lu}/u.test(text) ? 5 : 3);

/** "Something nice and tell me the weather": the wish without what follows it, but "You and I". */
export const withoutTalk = (wish: string): string => {
  const gap = [...wish.matchAll(between)].find((found) => {
    const rest = wish.slice(found.index + found[0].length);
    return talk.test(rest) && rest.split(/\s+/).length > 2;
  });
  return wish.slice(0, gap?.index);
};

interface NamedThings<Found> {
  found: Found[];
  /** What else was named, as it was said. */
  unknown: string[];
}

/**
 * Finds each of several things that a wish names. What stands between them may be part of a name,
 * so the longest name counts: "Dusk and Vale and Rook" are two, where Vale and Rook are one. Nothing
 * when only one thing is named, or none is found.
 */
export async function findEach<Found>(
  wish: string,
  find: (words: string) => Found | undefined | Promise<Found | undefined>,
): Promise<NamedThings<Found> | undefined> {
  const gaps = [...wish.matchAll(between)];
  if (gaps.length === 0 || gaps.length >= piecesAtMost) return undefined;
  const starts = [0, ...gaps.map((gap) => gap.index + gap[0].length)];
  const ends = [...gaps.map(({ index }) => index), wish.length];
  const found: Found[] = [];
  const unknown: string[] = [];
  for (let from = 0; from < starts.length; from++) {
    const verb = gaps.findIndex(({ groups }, gap) => gap >= from && groups?.verb);
    let to = verb < 0 ? ends.length : verb + 1;
    let match: Found | undefined;
    while (!match && to > from) match = await find(wish.slice(starts[from], ends[--to]));
    if (match) {
      found.push(match);
      from = to;
      continue;
    }
    const piece = wish.slice(starts[from], ends[from]).trim();
    // "Play Low Tide, Maya" speaks to a host.
    const isAside = from === gaps.length && /^\s*[,;]\s*$/.test(gaps.at(-1)?.[0] ?? '');
    if (isAside || !mayBeName(piece)) break;
    unknown.push(piece);
  }
  return found.length ? { found, unknown } : undefined;
}
