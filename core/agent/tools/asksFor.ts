import type { Tool, ToolCallContext } from '../types';
import { mentionsAny } from '../words';

/** "Take off" is also said as "take the milk off". */
const between = '(?:\\s+[^\\s.!?]+){0,5}?\\s+';

/** Whether the listener's words ask for what a tool does. */
export function asksFor({ keywords = [] }: Pick<Tool, 'keywords'>, said: string): boolean {
  const phrases = keywords.map((keyword) => keyword.replaceAll(' ', between)).join('|');
  return phrases !== '' && new RegExp(`\\b(?:${phrases})\\b`, 'i').test(said);
}

/** Whether a thing may be changed: once a stranger's text was read, only one that the listener named. */
export const mayChange = (
  { seenOutside, heard }: Pick<ToolCallContext, 'seenOutside' | 'heard'>,
  ...names: (string | undefined)[]
): boolean => !seenOutside || names.some((name) => name !== undefined && mentionsAny(name, heard));
