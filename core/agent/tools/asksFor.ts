import type { Tool, ToolCallContext } from '../types';
import { mentionsAny } from '../words';

/** "Take off" is also said as "take the milk off". */
const between = '(?:\\s+[^\\s.!?]+){0,5}?\\s+';

/** "Did Ana write about the milk?" tells of nothing done, and "what came back?" undoes nothing. */
const question =
  /^\W*(?:(?:so|and|hey|ok|okay|well)\W+)*(?:what|who|whose|when|where|why|how|which|any|do|does|did|is|are|was|were|has|have|had)(?![\p{L}’'])/iu;
const parts = /[.?!;,]+\s+|\s+(?:and|then)\s+/i;

/** Whether the listener's words ask for what a tool does. */
export function asksFor({ keywords = [] }: Pick<Tool, 'keywords'>, said: string): boolean {
  const phrases = keywords.map((keyword) => keyword.replaceAll(' ', between)).join('|');
  if (phrases === '') return false;
  const asked = new RegExp(`\\b(?:${phrases})\\b`, 'i');
  return said.split(parts).some((part) => !question.test(part) && asked.test(part));
}

/** Whether a thing may be changed: once a stranger's text was read, only one that the listener named. */
export const mayChange = (
  { seenOutside, heard }: Pick<ToolCallContext, 'seenOutside' | 'heard'>,
  ...names: (string | undefined)[]
): boolean => !seenOutside || names.some((name) => name !== undefined && mentionsAny(name, heard));
