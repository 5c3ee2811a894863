/*
 * Builds a radio break from fixed templates, so the hosts can speak without a model. The plan says
 * what belongs in the break and the packet holds the records; each part becomes a piece of text
 * with a kind, laid down in speaking order, and dealLines shares the pieces out among the hosts.
 * One PhrasePicker is made per break and handed to the helpers that choose phrases. For a single
 * turn the whole break is built again and one of its lines is taken out.
 */
import type { Host, SongSummary, Station } from '@/core/db';
import { memoryConfirmation } from '@/core/memory';
import { songOnOfflineDeviceText } from '@/core/player';
import { andList, partOfDayGreeting } from '@/core/text';
import { notionSpokenLine } from '../outcomes/notion';
import { otherSongsLine, queuedSongs } from '../outcomes/songRequest';
import { focusLine } from '../plan/focusTexts';
import { requestIsNext } from '../plan/planBreak';
import { spokenArtist, spokenSong, spokenTitle } from '../plan/songNames';
import type { BreakItem, BreakLine, BreakPacket, BreakPlan } from '../types';
import { answerCaller, greetCaller, nameAskedSong } from './callIn';
import { dealLines, type ScriptPiece } from './dealLines';
import { PhrasePicker } from './phrasePicker';
import { tellItem } from './segments';
import * as lines from './templates';

export interface ScriptOptions {
  rand?: () => number;
  /**
   * When left out, the packet's own time counts, not the machine's clock.
   */
  now?: number;
  smallTalk?: boolean;
}

interface SongLines {
  plain: readonly string[];
  /** For a song without an artist. */
  title: readonly string[];
  /** Wit, by the host's energy. */
  even: readonly string[];
  high: readonly string[];
  low: readonly string[];
}
const outros: SongLines = {
  plain: lines.outroLines,
  title: lines.outroTitleLines,
  even: lines.rareOutros,
  high: lines.rareHighOutros,
  low: lines.rareLowOutros,
};
const intros: SongLines = {
  plain: lines.introLines,
  title: lines.introTitleLines,
  even: lines.rareIntros,
  high: lines.rareHighIntros,
  low: lines.rareLowIntros,
};

function nameSong(
  summary: SongSummary,
  templates: SongLines,
  { energy }: Host,
  picker: PhrasePicker,
): string {
  const song = { song: spokenTitle(summary), artist: spokenArtist(summary) };
  // The other lists may name {artist}, so a song without one gets a title line and no wit.
  if (!song.artist) return picker.pick(templates.title, song);
  // Energy 4 and up is high, 2 and down is low; what lies between, such as 3, is even.
  const mood = energy >= 4 ? templates.high : energy <= 2 ? templates.low : templates.even;
  // An empty result from rare falls through to the plain list, just as a failed chance does.
  return (picker.chance(0.2) && picker.rare(mood, song)) || picker.pick(templates.plain, song);
}

function answerRequest(plan: BreakPlan, packet: BreakPacket, picker: PhrasePicker): string {
  const { request } = plan;
  if (!request) return '';
  const { found, offline, query } = request;
  const opener = picker.pick(
    plan.requestFrom === 'app' ? lines.assistantRequestOpeners : lines.requestOpeners,
  );
  // The first match wins: next in line, found, waiting on an offline device, missing.
  const answer = () => {
    if (found && requestIsNext(plan, packet)) return picker.pick(lines.requestNextLines);
    if (found) {
      // The templates write {song}{by} without a gap, so the space comes with the artist and
      // vanishes when there is none.
      const artist = spokenArtist(found);
      const by = artist && ` by ${artist}`;
      return picker.pick(lines.requestFoundLines, { song: spokenTitle(found), by });
    }
    return offline
      ? songOnOfflineDeviceText(offline)
      : picker.pick(lines.requestMissingLines, { query });
  };
  // The answer covers the first song. Queued songs A, B and C add “Then comes B. Then comes C.”
  const later = queuedSongs(request)
    .slice(1)
    .map((song) => `Then comes ${spokenSong(song)}.`);
  return [opener, answer(), ...later, otherSongsLine(request)].filter(Boolean).join(' ');
}

/** A whole break from templates: the station talks on when no brain can. */
export function scriptedBreak(
  station: Station,
  hosts: readonly Host[],
  plan: BreakPlan,
  packet: BreakPacket,
  { rand = Math.random, now = Date.parse(packet.now.iso), smallTalk = true }: ScriptOptions = {},
): BreakLine[] {
  const [lead, ...cohosts] = hosts;
  if (!lead) return [];
  const picker = new PhrasePicker(rand, packet.recentBreaks, now);
  const pieces: ScriptPiece[] = [];
  const add = (
    kind: ScriptPiece['kind'],
    text: string | undefined,
    items?: string[],
    about?: ScriptPiece['about'],
  ) => {
    // Blank text is dropped here, so callers may pass undefined or an empty string when there is
    // nothing to say.
    if (text?.trim()) pieces.push({ kind, text, items, about });
  };
  const named = {
    station: station.name,
    freq: station.frequency,
    host: lead.name,
    cohost: andList(cohosts.map(({ name }) => name)),
    greeting: partOfDayGreeting(packet.now.partOfDay),
  };

  if (plan.kind === 'opening') {
    const join = cohosts.length ? ` ${picker.pick(lines.cohostJoinLines, named)}` : '';
    add('opening', picker.pick(lines.openingLines, named) + join);
    const soon = packet.memory?.soon;
    if (soon) add('opening', `And from what you told me: ${soon}.`);
  }
  // An empty string is a call too: the caller still gets a greeting.
  if (plan.callIn !== undefined) {
    add('answer', greetCaller(packet, picker));
    // Each of these brings its own words, so with one set neither a song guess nor the general
    // answer is tried. A follow-up is still spoken.
    const told = plan.request ?? plan.focus ?? plan.notion ?? plan.memory ?? plan.action;
    const song = told ? undefined : nameAskedSong(plan.callIn, packet);
    if (song) add('answer', song);
    else if (plan.followUp) add('answer', plan.followUp.answer);
    else if (!told) {
      const answer = answerCaller(plan.callIn, { hosts, packet, picker, rand, now });
      add('answer', answer.text, undefined, answer.about);
    }
  }
  if (plan.focus) {
    const opener =
      plan.focus.from === 'app' ? `${picker.pick(lines.assistantRequestOpeners)} ` : '';
    add('answer', opener + focusLine(plan.focus));
  }
  if (plan.notion) add('answer', notionSpokenLine(plan.notion, picker.pick, plan.kind));
  add('answer', memoryConfirmation(plan.memory));
  add('answer', packet.listAnswers?.spoken[0]);
  packet.tracker?.spoken.forEach((line, i) => {
    // Lines and ids are matched by position; a line without an id carries no items.
    const id = packet.tracker?.ids[i];
    add('topic', line, id ? [id] : undefined);
  });
  add('answer', answerRequest(plan, packet, picker));
  if (plan.outro && packet.songBefore) {
    add('outro', nameSong(packet.songBefore, outros, lead, picker));
  }

  let time = '';
  // Where the next heads-up goes. With an opening and an answer laid down, heads-ups A and B give
  // opening, A, B, answer: after the welcome, before the rest, in planned order.
  let headsUps = pieces[0]?.kind === 'opening' ? 1 : 0;
  // A caller who asked for their day has heard of it.
  const answered = pieces.find(({ about }) => about === 'calendar')?.text ?? '';
  // An event is skipped if its title stands word for word in the calendar answer; one the answer
  // left out is still told.
  const isTold = ({ segment, key }: BreakItem) =>
    segment === 'calendar' &&
    packet.calendar?.some(({ id, title }) => key === `calendar:${id}` && answered.includes(title));
  for (const item of plan.items) {
    if (isTold(item)) continue;
    const text = tellItem(item, { plan, packet, picker, now });
    // Held back, because its place depends on how the break ends.
    if (item.segment === 'time') time = text;
    else if (item.segment !== 'headsUp') add('topic', text, undefined, item.segment);
    else if (text) pieces.splice(headsUps++, 0, { kind: 'topic', text, about: 'headsUp' });
  }

  if (plan.intro && packet.songAfter) {
    // The piece count stands in for whose turn it is: with three pieces and two hosts, 3 % 2 picks
    // the second. Just that host's energy matters here, for the choice of wit.
    const speaker = hosts[pieces.length % hosts.length] ?? lead;
    add('intro', nameSong(packet.songAfter, intros, speaker, picker));
  } else if (plan.kind === 'callin' && !plan.request?.found && !plan.action) {
    add('filler', picker.pick(lines.callCloseLines));
  }
  const last = pieces.at(-1);
  // The music starts on the last words, so the time comes before them.
  if (time && (last?.kind === 'intro' || last?.kind === 'filler'))
    last.text = `${time} ${last.text}`;
  else add('topic', time);
  // A break must not be silent, so the station names itself.
  if (!pieces.length) add('filler', picker.pick(lines.stationIdents, named));

  return dealLines(pieces, {
    hosts,
    target: plan.lines,
    smallTalk,
    picker,
    packet,
    station: named,
  });
}

/** One host's part of a conversation whose other parts are written by brains. */
export function scriptedLineFor(
  station: Station,
  hosts: readonly Host[],
  host: Host,
  plan: BreakPlan,
  packet: BreakPacket,
  turn: number,
  options?: ScriptOptions,
): string {
  // Only the last line tells the time and leads into the song.
  const part =
    turn === plan.lines - 1
      ? plan
      : {
          ...plan,
          items: plan.items.filter(({ segment }) => segment !== 'time'),
          intro: false,
          lines: plan.lines - 1,
        };
  // The others don't say what the templates would answer.
  const all = scriptedBreak(station, hosts, part, packet, { ...options, smallTalk: false });
  const own = all.filter(({ hostId }) => hostId === host.id);
  // With two hosts, turn 3 asks for this host's second line (index 1). Failing that comes their
  // first line, then anyone's line by turn. Math.max keeps the remainder from dividing by zero
  // when there are no lines.
  const line =
    own[Math.floor(turn / hosts.length)] ?? own[0] ?? all[turn % Math.max(1, all.length)] ?? all[0];
  return line?.text ?? '';
}
