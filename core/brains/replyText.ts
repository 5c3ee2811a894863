import { parseJson } from '@/core/text';

/** A reply without the reasoning that some models write into it between think tags. */
export function stripThinking(text: string): string {
  return text
    .replace(/<think>[\s\S]*?<\/think>/gi, '')
    .replace(/^[\s\S]*<\/think>/i, '')
    .replace(/<think>[\s\S]*$/i, '')
    .trim();
}

/** Where the bracket at `start` closes; brackets inside texts do not count. */
function balancedEnd(text: string, start: number): number | undefined {
  let depth = 0;
  let inText = false;
  for (let i = start; i < text.length; i++) {
    const char = text[i];
    if (inText) {
      if (char === '\\') i++;
      else if (char === '"') inText = false;
    } else if (char === '"') inText = true;
    else if (char === '{' || char === '[') depth++;
    else if (char === '}' || char === ']') {
      depth--;
      if (depth === 0) return i + 1;
    }
  }
  return undefined;
}

/** The first JSON value in a reply, whatever the model wrote around it. */
export function parseJsonLoose(reply: string): unknown {
  const text = reply.replace(/```(?:json)?/gi, '').trim();
  const whole = parseJson<unknown>(text);
  if (whole !== undefined) return whole;
  for (const { index } of text.matchAll(/[{[]/g)) {
    const end = balancedEnd(text, index);
    const found = end === undefined ? undefined : parseJson<unknown>(text.slice(index, end));
    if (found !== undefined) return found;
  }
  return undefined;
}

/** Whether a reply is one JSON value and nothing else; a code fence and thinking don't count. */
export function isOnlyJson(reply: string): boolean {
  const text = stripThinking(reply).replace(/^```(?:json)?|```$/gi, '');
  return parseJson(text) !== undefined;
}
