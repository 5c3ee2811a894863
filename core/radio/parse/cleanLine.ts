import { normalizeTimeMarks } from '../plan/timeMark';
import { hostLabel } from './hostNames';
import { seam } from './jsonSeams';

const stageWords =
  /laugh|chuckle|giggle|sigh|pause|\bbeats?\b|music|sfx|sound|applause|cheer|smil|grin|clears|whisper|excited|upbeat|warmly|softly|intro|outro|jingle/i;

const pictographs =
  /\p{Extended_Pictographic}|\p{Emoji_Modifier}|\p{Regional_Indicator}|\ufe0f|\u200d/gu;

/** "#NowPlaying" behind the last word; "#1" and a song called "#Beautiful" are no such tags. */
const hashtags = /(?<=[.!?…]["”’)]*)(?:\s*#\p{L}[\p{L}\p{N}_]*)+\s*$/u;

/** "<|im_end|>", "<break time="1s"/>" and "</b>" are for machines. */
const machineTags = /<[/|]?[a-z][^<>]*>/gi;

const withoutAsides = (text: string) =>
  text
    .replace(machineTags, ' ')
    .replace(/\*([^*]+)\*/g, (_, aside: string) =>
      aside.length <= 40 && stageWords.test(aside) ? ' ' : aside,
    )
    .replace(/\(([^()]{1,40})\)/g, (whole, aside: string) => (stageWords.test(aside) ? ' ' : whole))
    .replace(/\[[^[\]]{0,60}\]/g, ' ');

const withoutLabel = (text: string, hostNames: readonly string[]) =>
  text.replace(hostNames.length ? hostLabel(hostNames) : /^\s*\p{Lu}[^:]{0,20}:\s+/u, '');

const count = (text: string, marks: RegExp) => text.match(marks)?.length ?? 0;

/** Quotes around the whole line, and those that a cut has left alone. */
function withoutLooseQuotes(text: string): string {
  const wrapped = /^["“]([^"“”]*)["”]$/.exec(text)?.[1];
  let line = wrapped ?? text;
  const surplus =
    (line.endsWith('”') && count(line, /”/g) > count(line, /“/g)) ||
    (line.endsWith('"') && count(line, /"/g) % 2 === 1);
  if (surplus) line = line.slice(0, -1);
  return line
    .replace(/\s+["“]$/, '')
    .replace(/([.!?])[,;:]+$/, '$1')
    .trim();
}

/** What a voice can read of a line that a brain wrote. */
export function cleanLine(line: string, hostNames: readonly string[] = []): string {
  const spoken = withoutAsides(
    normalizeTimeMarks(line)
      .replace(/\s*\n\s*/g, ' ')
      .replace(/\*\*|__/g, '')
      .replace(seam, ' '),
  )
    .replace(/\*\*|__|`/g, '')
    .replace(/^\s*#+\s*/, '')
    .replace(/^\s*(?:[-*•]|\d{1,2}[.)](?=\s+\p{Lu}))\s+/u, '')
    .replace(pictographs, '')
    .replace(hashtags, '');
  const text = withoutLooseQuotes(
    withoutLabel(spoken, hostNames)
      .replace(/\s+/g, ' ')
      .replace(/ (?=[,.!?;:])/g, '')
      // What stood between them was for machines.
      .replace(/,(?=[.!?])/g, '')
      .trim(),
  );
  return /[\p{L}\p{M}\p{N}]$/u.test(text) ? `${text}.` : text;
}
