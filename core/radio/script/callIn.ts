import { eventPhrase, firstWord, withoutStop } from '@/core/text';
import { factOfKey, pickFunFact } from '../plan/funFacts';
import type { BreakPacket } from '../types';
import type { ScriptPiece } from './dealLines';
import type { PhrasePicker } from './phrasePicker';
import * as lines from './templates';

export function greetCaller({ listener }: Pick<BreakPacket, 'listener'>, picker: PhrasePicker) {
  const name = listener.callMe || firstWord(listener.name);
  return name
    ? picker.pick(lines.callerLines, { listener: name })
    : picker.pick(lines.anonCallerLines);
}

/** An answer to a caller by the words they used; there is no brain to understand them. */
export function answerCaller(
  words: string,
  packet: BreakPacket,
  picker: PhrasePicker,
  rand: () => number,
  now: number,
): Pick<ScriptPiece, 'text' | 'about'> {
  const said = words.toLowerCase();
  const events = (packet.calendar ?? []).slice(0, 2).map((event) => eventPhrase(event, now));
  if (/\b(?:upbeat|energ|danc|faster|pump(?:ed)?\b|hype)/.test(said)) {
    return { text: picker.pick(lines.upbeatLines) };
  }
  if (/\b(?:hi|hello|hey|shout)\b/.test(said)) return { text: picker.pick(lines.helloLines) };
  if (events.length && /\b(?:day|calendar|schedule|today)\b/.test(said)) {
    return { text: `Let me look. You have ${events.join(', and ')}.`, about: 'calendar' };
  }
  if (/\b(?:facts?|trivia)\b/.test(said)) {
    const fact = factOfKey(pickFunFact(packet.recentBreaks, rand));
    return { text: `${picker.pick(lines.funFactOpeners)} ${fact}` };
  }
  const short = words.length > 120 ? `${words.slice(0, 117)}...` : words;
  return { text: picker.pick(lines.echoLines, { said: withoutStop(short) }) };
}
