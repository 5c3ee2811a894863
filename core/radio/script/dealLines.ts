import type { Host } from '@/core/db';
import { capitalized, hasLetterOrDigit } from '@/core/text';
import { fitsMoment, wakesUp } from '../plan/moment';
import type { BreakLine, BreakPacket, Segment } from '../types';
import type { PhrasePicker, Values } from './phrasePicker';
import * as lines from './templates';

export interface ScriptPiece {
  /** An answer is for the listener, who asked. */
  kind: 'opening' | 'answer' | 'outro' | 'topic' | 'intro' | 'filler';
  text: string;
  about?: Segment;
  /** Your list items it brings up. */
  items?: string[];
}

interface Deal {
  hosts: readonly Host[];
  /** How many lines the break is to have. */
  target: number;
  /** Remarks, asides and catchphrases, which only make sense among lines that belong together. */
  smallTalk: boolean;
  picker: PhrasePicker;
  packet: Pick<BreakPacket, 'now' | 'recentBreaks'>;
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
    text: `${first.text} ${capitalized(rest)}`,
    ...(items.length && { items }),
  };
}

/** A compliment or a tease, which the other host may answer. */
const moodOf = ({ humor, energy }: Host): readonly string[] =>
  humor >= 4 ? lines.cheekyLines : energy <= 2 ? lines.mellowLines : lines.agreeLines;

/** No jokes about news, mail or a meeting: nobody here knows what it means to the listener. */
function remarksOn({ kind, about, text }: ScriptPiece): readonly string[] {
  if (kind === 'opening') return lines.greetLines;
  if (kind === 'outro') return lines.outroRemarks;
  if (about === 'funFacts') return lines.factRemarks;
  if (about !== 'weather') return [];
  return /rain|drizzl|snow|pour|storm/.test(text)
    ? [...lines.weatherRemarks, ...lines.wetWeatherRemarks]
    : lines.weatherRemarks;
}

/** Has another host say something about the first line that bears it. */
function addRemark(dealt: BreakLine[], pieces: readonly ScriptPiece[], deal: Deal): void {
  const { hosts, picker, target } = deal;
  const other = (line: BreakLine) => hosts.find(({ id }) => id !== line.hostId);
  const nameOf = (line: BreakLine) => hosts.find(({ id }) => id === line.hostId)?.name;

  const [first] = dealt;
  if (first && pieces.length === 1 && pieces[0]?.kind === 'intro') {
    const [text, answer] = picker.rare(lines.exchanges, { name: nameOf(first) }).split('\n');
    const partner = other(first);
    if (!text || !partner) return;
    first.text = `${answer} ${first.text}`;
    dealt.unshift({ hostId: partner.id, text });
    return;
  }
  for (const [at, piece] of pieces.entries()) {
    const line = dealt[at];
    const partner = line && other(line);
    const templates = remarksOn(piece);
    if (!line || !partner || !templates.length) continue;
    const name = nameOf(line);
    // "That was Low Tide" is nothing to praise anybody for.
    const isOnHost = piece.about === 'funFacts' && picker.chance(0.3);
    const mood = isOnHost && picker.rare(moodOf(partner), { name });
    const text = mood || picker.rare(templates, { name });
    if (!text) continue;
    // What is too much for the break is joined, and nobody thanks themselves.
    const hasRoom = dealt.length + 2 <= target;
    const thanks = mood && hasRoom && picker.rare(lines.thankLines, { name: partner.name });
    const remarks = [
      { hostId: partner.id, text },
      ...(thanks ? [{ hostId: line.hostId, text: thanks }] : []),
    ];
    dealt.splice(at + 1, 0, ...remarks);
    return;
  }
}

/** A host alone says now and then what station this is, or something that was never said before. */
function addAside(dealt: BreakLine[], hostId: string, { picker, station }: Deal): void {
  const names = [station.station, station.freq].map(String);
  const isNamed = names.some((name) => picker.heard(name));
  const text = isNamed ? picker.rare(lines.asides) : picker.pick(lines.stationIdents, station);
  if (text) dealt.splice(dealt.length - 1, 0, { hostId, text });
}

/** Before the first words; behind a welcome only one that wakes. */
function withCatchphrase(
  text: string,
  { catchphrases }: Host,
  { picker, packet }: Deal,
  isWelcome: boolean,
): string {
  const fitting = catchphrases.filter(
    (phrase) =>
      hasLetterOrDigit(phrase) && fitsMoment(phrase, packet) && (!isWelcome || wakesUp(phrase)),
  );
  const phrase = picker.chance(0.5) && picker.rare(fitting);
  if (!phrase) return text;
  const called = `${phrase.trim().replace(/[.!?]+$/, '')}!`;
  return isWelcome ? `${text} ${called}` : `${called} ${text}`;
}

/** Gives the pieces of a break to its hosts in turn, with remarks between them or joined to fit. */
export function dealLines(pieces: readonly ScriptPiece[], deal: Deal): BreakLine[] {
  const { hosts, target, smallTalk, picker } = deal;
  const [lead] = hosts;
  if (!lead) return [];
  const dealt: BreakLine[] = pieces.map(({ text, items }, i) => ({
    hostId: (hosts[i % hosts.length] ?? lead).id,
    text,
    items,
  }));

  // Most breaks go without: a line less is better than one that fills.
  if (smallTalk && dealt.length < target && picker.chance(0.4)) {
    if (hosts.length === 1) addAside(dealt, lead.id, deal);
    else addRemark(dealt, pieces, deal);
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
  const [opener] = pieces;
  // In front of a meeting or the news it would comment on them.
  const isWelcome = opener?.kind === 'opening';
  if (smallTalk && (isWelcome || opener?.kind === 'outro') && first?.hostId === lead.id) {
    first.text = withCatchphrase(first.text, lead, deal, isWelcome);
  }
  return dealt.map((line) => ({ ...line, text: line.text.replace(/\s+/g, ' ').trim() }));
}
