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

/** The remarks among the lines; a host answers one only by thanking for it. */
type Remarks = Map<BreakLine, 'remark' | 'thanks'>;

/** Has another host say something about the line before the place; false when all is said. */
function addRemark(
  dealt: BreakLine[],
  at: number,
  remarks: Remarks,
  isWelcomed: boolean,
  { hosts, picker }: Deal,
): boolean {
  const answered = dealt[Math.max(0, at - 1)];
  const other = hosts.find(({ id }) => id !== answered?.hostId);
  const before = answered && remarks.get(answered);
  if (!answered || !other || before === 'thanks') return false;

  const templates = () => {
    if (before) return lines.thankLines;
    if (at === 0) return lines.handOverLines;
    if (at === 1 && isWelcomed) return lines.greetLines;
    if (other.humor >= 4) return lines.cheekyLines;
    return other.energy <= 2 ? lines.mellowLines : lines.agreeLines;
  };
  const name = hosts.find(({ id }) => id === answered.hostId)?.name;
  const line = { hostId: other.id, text: picker.pick(templates(), { name }) };
  remarks.set(line, before ? 'thanks' : 'remark');
  dealt.splice(at, 0, line);
  return true;
}

/** A host alone says what station this is; its name once a break is enough. */
function addIdent(dealt: BreakLine[], hostId: string, { picker, station }: Deal): void {
  const named = dealt.some(({ text }) => text.includes(String(station.station)));
  const idents = lines.stationIdents.filter((line) => !named || !line.includes('{station}'));
  dealt.splice(dealt.length - 1, 0, { hostId, text: picker.pick(idents, station) });
}

function withCatchphrase(text: string, { catchphrases }: Host, { picker, partOfDay }: Deal) {
  const fitting = catchphrases.filter(
    (phrase) =>
      hasLetterOrDigit(phrase) && fitsTimeOfDay(phrase, partOfDay) && !picker.heard(phrase),
  );
  if (!fitting.length || !picker.chance(0.3)) return text;
  const phrase = (picker.chance(0.5) ? fitting[0] : fitting.at(-1)) ?? '';
  return `${phrase.trim().replace(/[.!?]+$/, '')}! ${text}`;
}

/** Gives the pieces of a break to its hosts in turn, with remarks between them or joined to fit. */
export function dealLines(pieces: readonly ScriptPiece[], deal: Deal): BreakLine[] {
  const { hosts, target } = deal;
  const [lead] = hosts;
  if (!lead) return [];
  const dealt: BreakLine[] = pieces.map(({ text, items }, i) => ({
    hostId: (hosts[i % hosts.length] ?? lead).id,
    text,
    ...(items && { items }),
  }));

  const remarks: Remarks = new Map();
  const isWelcomed = pieces[0]?.kind === 'opening';
  for (let turn = 0; turn < 4 && dealt.length < target; turn++) {
    const at = Math.min(dealt.length - 1, 1 + 2 * turn);
    if (hosts.length === 1) addIdent(dealt, lead.id, deal);
    else if (!addRemark(dealt, at, remarks, isWelcomed, deal)) break;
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

  const [first] = dealt;
  if (first?.hostId === lead.id) first.text = withCatchphrase(first.text, lead, deal);
  return dealt.map((line) => ({ ...line, text: line.text.replace(/\s+/g, ' ').trim() }));
}
