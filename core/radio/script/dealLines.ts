import type { Host } from '@/core/db';
import { fitsTimeOfDay, hasLetterOrDigit } from '@/core/text';
import type { BreakLine, BreakPacket } from '../types';
import type { PhrasePicker, Values } from './phrasePicker';
import * as lines from './templates';

export interface ScriptPiece {
  kind: 'opening' | 'callin' | 'outro' | 'topic' | 'intro' | 'filler';
  text: string;
  /** Your list items it brings up. */
  items?: string[];
}

interface Deal {
  hosts: readonly Host[];
  /** How many lines the break is to have. */
  target: number;
  picker: PhrasePicker;
  partOfDay: BreakPacket['now']['partOfDay'];
  station: Values;
}

const interjection = /^(m{2,}|ooh|oh|wow|okay|alright|yeah)\b[.,!]?\s*/i;

/** One line after another by the same host; no "oh" twice in one breath. */
function joinLines(first: BreakLine, second: BreakLine): BreakLine {
  const word = interjection.exec(second.text)?.[1];
  const repeated = word && new RegExp(`\\b${word}\\b`, 'i').test(first.text);
  const rest = repeated ? second.text.replace(interjection, '') : second.text;
  const items = [...new Set([...(first.items ?? []), ...(second.items ?? [])])];
  return {
    ...first,
    text: `${first.text} ${rest.charAt(0).toUpperCase()}${rest.slice(1)}`,
    ...(items.length && { items }),
  };
}

/** What a co-host says to a line that is not theirs. */
function remarkLines({ humor, energy }: Host): readonly string[] {
  if (humor >= 4) return lines.cheekyLines;
  return energy <= 2 ? lines.mellowLines : lines.agreeLines;
}

/** Gives the pieces of a break to its hosts in turn, with remarks between them or joined to fit. */
export function dealLines(
  pieces: readonly ScriptPiece[],
  { hosts, target, picker, partOfDay, station }: Deal,
): BreakLine[] {
  const [lead] = hosts;
  if (!lead) return [];
  const dealt: BreakLine[] = pieces.map(({ text, items }, i) => ({
    hostId: (hosts[i % hosts.length] ?? lead).id,
    text,
    ...(items && { items }),
  }));

  const remarks = new Set<BreakLine>();
  const thanks = new Set<BreakLine>();
  for (let turn = 0; turn < 4 && dealt.length < target; turn++) {
    const at = Math.min(dealt.length - 1, 1 + 2 * turn);
    const answered = dealt[Math.max(0, at - 1)];
    const other = hosts.find(({ id }) => id !== answered?.hostId);
    if (!answered || !other) {
      const text = picker.pick(lines.stationIdents, station);
      dealt.splice(dealt.length - 1, 0, { hostId: lead.id, text });
      continue;
    }
    // Hosts who only thank each other have nothing left to say: the break stays shorter.
    if (thanks.has(answered)) break;
    const isThanks = remarks.has(answered);
    const templates = isThanks
      ? lines.thankLines
      : at === 0
        ? lines.handOverLines
        : remarkLines(other);
    const name = hosts.find(({ id }) => id === answered.hostId)?.name;
    const line = { hostId: other.id, text: picker.pick(templates, { name }) };
    (isThanks ? thanks : remarks).add(line);
    dealt.splice(at, 0, line);
  }

  const joinAt = (at: number) => {
    const [first, second] = dealt.slice(at, at + 2);
    if (first && second) dealt.splice(at, 2, joinLines(first, second));
  };
  while (dealt.length > Math.max(1, target)) joinAt(Math.max(0, dealt.length - 3));
  if (hosts.length > 1) {
    for (let at = 0; at < dealt.length - 1; ) {
      if (dealt[at]?.hostId === dealt[at + 1]?.hostId) joinAt(at);
      else at++;
    }
  }

  const phrases = lead.catchphrases.filter(
    (phrase) =>
      hasLetterOrDigit(phrase) && fitsTimeOfDay(phrase, partOfDay) && !picker.heard(phrase),
  );
  const [first] = dealt;
  if (first?.hostId === lead.id && phrases.length && picker.chance(0.3)) {
    const phrase = (picker.chance(0.5) ? phrases[0] : phrases.at(-1)) ?? '';
    first.text = `${phrase.trim().replace(/[.!?]+$/, '')}! ${first.text}`;
  }
  return dealt.map((line) => ({ ...line, text: line.text.replace(/\s+/g, ' ').trim() }));
}
