import type { BreakLine, ShowCue } from '../types';

const tag = /\[\s*show:([^\]\n]*)\]/gi;
const ownCues: readonly ShowCue[] = ['ask', 'detail', 'occasion', 'promise', 'recall'];

export interface TaggedText {
  text: string;
  /** What the line keeps of its marks: one that answers and then asks counts as a question. */
  marks: Pick<BreakLine, 'showCue' | 'answered'>;
  answered: boolean;
}

/** Takes the hosts' marks out of a line. */
export function readShowTags(line: string): TaggedText {
  const words = [...line.matchAll(tag)].map(([, word = '']) => word.trim().toLowerCase());
  const answered = words.includes('reply');
  const showCue = words.flatMap((word) => ownCues.find((cue) => cue === word) ?? []).at(-1);
  const marks = showCue
    ? { showCue, ...(answered && { answered }) }
    : { ...(answered && { showCue: 'reply' as const }) };
  return { text: line.replace(tag, '').trim(), marks, answered };
}
