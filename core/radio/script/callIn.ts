/*
 * Answers a caller without a brain, by matching patterns against their words and picking a
 * template. greetCaller opens, nameAskedSong handles the question about the song that just played,
 * and answerCaller takes anything else. Its checks run from the specific to the general and the
 * first match wins, so it ends with an echo of the words when nothing fits.
 */
import type { Host } from '@/core/db';
import { eventPhrase, firstWord, withoutStop, wordRegex } from '@/core/text';
import { factOfKey, pickFunFact } from '../plan/funFacts';
import { spokenSong } from '../plan/songNames';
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

/**
 * The first half wants a question word and later a music word, but not "favourite"; the second
 * matches only a bare "what's this?" or "what was that one?".
 */
const asksForSong =
  /^(?!.*\bfavou?rite\b).*\b(?:what|which|who)\b.*\b(?:song|track|tune|playing|sings?|singing|artist|band)\b|^\W*what(?:['’]?s| is| was) (?:this|that)(?: one)?\W*$/i;

/** "What song was that?" needs no brain. */
export function nameAskedSong(
  words: string,
  { songBefore }: Pick<BreakPacket, 'songBefore'>,
): string | undefined {
  return songBefore && asksForSong.test(words) ? `That’s ${spokenSong(songBefore)}.` : undefined;
}

const asksForDay =
  /\b(?:calendar|schedule|agenda)\b|\b(?:what|how|anything|tell me)\b.*\b(?:day|today|tomorrow)\b/;
/** Nobody cheers at these. */
const sad =
  /\b(?:died|dead|dying|funeral|cancer|hospital|divorced?|broke up|fired|terrible|awful|horrible|sad|lonely|heartbroken|crying|miss (?:him|her|them))\b/;
const wantsMore =
  /^\W*(?:(?:please|just)\W+)*(?:(?:can|could|would|will) you|tell|turn|skip|stop|read|sing|call|text|send|give|make|open|switch|change|show|help|wake)\b/i;

interface CallerContext {
  hosts: readonly Pick<Host, 'name'>[];
  packet: BreakPacket;
  picker: PhrasePicker;
  rand: () => number;
  now: number;
}

/** An answer to a caller by the words they used; there is no brain to understand them. */
export function answerCaller(
  words: string,
  { hosts, packet, picker, rand, now }: CallerContext,
): Pick<ScriptPiece, 'text' | 'about'> {
  // asksForDay and sad ignore no case themselves, so they need this lowered copy.
  const said = words.toLowerCase();
  const events = (packet.calendar ?? []).slice(0, 2).map((event) => eventPhrase(event, now));
  if (/\b(?:upbeat|energ|danc|faster|pump(?:ed)?\b|hype)/.test(said)) {
    return { text: picker.pick(lines.upbeatLines) };
  }
  if (/\b(?:hi|hello|hey|shout)\b/.test(said)) return { text: picker.pick(lines.helloLines) };
  // With an empty calendar the question falls through to the later checks.
  if (events.length && asksForDay.test(said)) {
    return { text: `Let me look. You have ${events.join(', and ')}.`, about: 'calendar' };
  }
  if (/\b(?:facts?|trivia)\b/.test(said)) {
    const fact = factOfKey(pickFunFact(packet.recentBreaks, rand));
    return { text: `${picker.pick(lines.funFactOpeners)} ${fact}` };
  }
  if (sad.test(said)) return { text: picker.pick(lines.sorryLines) };
  // wantsMore is anchored at the start, so a name in front would hide the request: "Leo can you
  // dim the lights" has to begin with "can you".
  const names = hosts.flatMap(({ name }) => [name, firstWord(name)]);
  if (wantsMore.test(words.replace(wordRegex(names, 'g'), '')))
    return { text: picker.pick(lines.cannotLines) };
  // A cut text is 117 characters plus three dots, so never over 120.
  const short = words.length > 120 ? `${words.slice(0, 117)}...` : words;
  return { text: picker.pick(lines.echoLines, { said: withoutStop(short) }) };
}
