import type { ShowCue } from '../types';

const cues: readonly string[] = ['ask', 'detail', 'occasion', 'promise', 'reply', 'recall'];

export interface TaggedText {
  text: string;
  cue?: ShowCue;
  answered: boolean;
}

/** Takes the hosts' marks out of a line: one that answers and then asks counts as a question. */
export function readShowTags(line: string): TaggedText {
  let cue: ShowCue | undefined;
  let answered = false;
  const text = line.replace(/\[\s*show:([^\]\n]*)\]/gi, (_, word: string) => {
    const mark = word.trim().toLowerCase();
    if (mark === 'reply') answered = true;
    if (cues.includes(mark) && !(mark === 'reply' && cue)) cue = mark as ShowCue;
    return '';
  });
  return { text: text.trim(), ...(cue && { cue }), answered };
}
