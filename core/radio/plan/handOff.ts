import type { SongSummary } from '@/core/db';
import type { BreakLine } from '../types';
import { sentencesOf, tidy } from './sentences';
import { namesSong } from './songNames';

/** "That was Low Tide" may well be said over the next song; the weather and the news may not. */
const wordsOverMusic = 8;

/** The last line is spoken over the first bars: all but the announcement gets a line before it. */
export function splitHandOff(lines: readonly BreakLine[], next: SongSummary): BreakLine[] {
  const last = lines.at(-1);
  const sentences = sentencesOf(last?.text ?? '');
  let at = sentences.findLastIndex((_, i) => namesSong(sentences.slice(i).join(''), next));
  // "It's Wham!, with ..." only looks like two.
  while (at > 0 && !/^["“‘(]*[\p{Lu}\p{N}]/u.test(sentences[at] ?? '')) at--;
  const before = tidy(sentences.slice(0, Math.max(0, at)).join(''));
  if (!last || before.split(' ').length <= wordsOverMusic) return [...lines];
  const announcement = tidy(sentences.slice(at).join(''));
  return [
    ...lines.slice(0, -1),
    { ...last, text: before },
    { hostId: last.hostId, text: announcement },
  ];
}
