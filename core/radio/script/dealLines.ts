import type { Host } from '@/core/db';
import { capitalized, fitsTimeOfDay, hasLetterOrDigit } from '@/core/text';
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
    text: `${first.text} ${capitalized(rest)}`,
    ...(items.length && { items }),
  };
}

/** What each line is: a piece of the break, a remark on one, or the last word on that. */
type Said = Map<BreakLine, ScriptPiece | 'remark' | 'last word'>;

/** No jokes about news, mail or a meeting: nobody here knows what it means to the listener. */
function remarksOn({ kind, about }: ScriptPiece): readonly string[] {
  if (kind === 'outro') return lines.outroRemarks;
  if (about === 'funFacts') return lines.factRemarks;
  if (about === 'lifeEvents') return lines.lifeRemarks;
  return about === 'weather' ? lines.weatherRemarks : lines.plainRemarks;
}

/** A compliment or a tease, which the other host may answer. */
const moodOf = ({ humor, energy }: Host): readonly string[] =>
  humor >= 4 ? lines.cheekyLines : energy <= 2 ? lines.mellowLines : lines.agreeLines;

/** Has another host say something about the line before the place, unless all is said on it. */
function addRemark(dealt: BreakLine[], at: number, said: Said, { hosts, picker }: Deal): void {
  const answered = dealt[Math.max(0, at - 1)];
  const other = hosts.find(({ id }) => id !== answered?.hostId);
  const before = answered && said.get(answered);
  if (!answered || !other || !before || before === 'last word') return;
  // The listener is answered, not the host, and a question to the listener is theirs to answer.
  if (before !== 'remark' && (before.kind === 'answer' || answered.text.endsWith('?'))) return;

  const name = hosts.find(({ id }) => id === answered.hostId)?.name;
  const add = (templates: readonly string[], as: 'remark' | 'last word') => {
    const [text = '', answer] = picker.pick(templates, { name }).split('\n');
    if (answer) answered.text = `${answer} ${answered.text}`;
    const line = { hostId: other.id, text };
    said.set(line, as);
    dealt.splice(at, 0, line);
  };
  if (before === 'remark') add(lines.thankLines, 'last word');
  else if (at === 0) {
    add(before.kind === 'intro' ? lines.exchanges : lines.handOverLines, 'last word');
  } else if (before.kind === 'opening') add(lines.greetLines, 'last word');
  else {
    const isLight = before.kind === 'outro' || before.about === 'funFacts';
    const mood = isLight ? picker.unheard(moodOf(other)) : [];
    if (mood.length && picker.chance(0.5)) add(mood, 'remark');
    else add(remarksOn(before), 'last word');
  }
}

/** A host alone says once what station this is, and otherwise nothing that was said lately. */
function addAside(dealt: BreakLine[], hostId: string, { picker, station }: Deal): void {
  const names = [station.station, station.freq].map(String);
  const isNamed = dealt.some(({ text }) => names.some((name) => text.includes(name)));
  const fresh = picker.unheard(isNamed ? lines.asides : [...lines.stationIdents, ...lines.asides]);
  if (!fresh.length) return;
  dealt.splice(dealt.length - 1, 0, { hostId, text: picker.pick(fresh, station) });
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
  const { hosts, target, smallTalk } = deal;
  const [lead] = hosts;
  if (!lead) return [];
  const dealt: BreakLine[] = pieces.map(({ text, items }, i) => ({
    hostId: (hosts[i % hosts.length] ?? lead).id,
    text,
    items,
  }));

  const said: Said = new Map(pieces.flatMap((piece, i) => (dealt[i] ? [[dealt[i], piece]] : [])));
  const isAlone = hosts.length === 1;
  const turns = !smallTalk ? 0 : isAlone ? 2 : 4;
  for (let turn = 0; turn < turns && dealt.length < target; turn++) {
    const at = Math.min(dealt.length - 1, 1 + 2 * turn);
    if (isAlone) addAside(dealt, lead.id, deal);
    else addRemark(dealt, at, said, deal);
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
  // Nothing comes before a greeting, or before what can't wait.
  const opens = ['opening', 'answer'].includes(pieces[0]?.kind ?? '');
  if (smallTalk && !opens && pieces[0]?.about !== 'headsUp' && first?.hostId === lead.id) {
    first.text = withCatchphrase(first.text, lead, deal);
  }
  return dealt.map((line) => ({ ...line, text: line.text.replace(/\s+/g, ' ').trim() }));
}
