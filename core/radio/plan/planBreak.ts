/*
 * Plans what an on-air break holds from the station's settings, the packet and the records of
 * recent breaks. planBreak takes either the hourly rundown or a scored choice of items, puts
 * heads-ups before them and draws the number of lines. breakTopics turns the plan into strings,
 * and isRundownDue and breaksSinceOutro look for some of those strings in the records, so a
 * spelling such as 'rundown' or 'callin' must change on both sides at once.
 */
import type { BreakRecord, SongSummary, Station } from '@/core/db';
import type { HeadsUp } from '@/core/headsup';
import { clamp, minuteMs } from '@/core/text';
import type { BreakItem, BreakKind, BreakPacket, BreakPlan, Segment } from '../types';
import { type LastAired, lastAiredAt } from './airHistory';
import { pickFunFact } from './funFacts';
import { type Candidate, headsUpItem, rundownItems, segmentCandidates, trimRundown } from './items';
import {
  callInItems,
  dayScoreShift,
  daySegments,
  outroEvery,
  paceOf,
  rundownLines,
  rundownMaxItems,
  rundownNews,
  talkItems,
  talkLines,
} from './pacing';

/** From 0 (music) to 4 (the listener's day). */
export function getTalkMix({ talkMix }: Pick<Station, 'talkMix'>): 0 | 1 | 2 | 3 | 4 {
  // Rounding comes before clamping, so 3.6 gives 4 and -2 gives 0. A missing or non-finite value
  // gives 3.
  const mix = Number.isFinite(talkMix) ? clamp(Math.round(talkMix ?? 3), 0, 4) : 3;
  return mix as 0 | 1 | 2 | 3 | 4;
}

/**
 * The + 1 makes a talkEvery of 3 due once songsSinceBreak is 2. Zero or a missing value counts as
 * 1, which is due at once, and values above 10 count as 10.
 */
export const isBreakDue = ({ talkEvery }: Pick<Station, 'talkEvery'>, songsSinceBreak: number) =>
  songsSinceBreak + 1 >= clamp(talkEvery || 1, 1, 10);

/** Carried through to those who write the break. */
type Carried = Pick<
  BreakPlan,
  'callIn' | 'request' | 'requestFrom' | 'notion' | 'followUp' | 'memory' | 'action' | 'focus'
>;

/**
 * Defaults depend on each other: hostCount comes from the station's hosts, and requestFrom is
 * 'call' for a call-in and 'app' otherwise.
 */
export interface PlanOptions extends Carried {
  kind?: BreakKind;
  now?: number;
  rand?: () => number;
  hostCount?: number;
}

/** The first break of each hour runs through the listener's day; one just before it counts too. */
function isRundownDue(kind: BreakKind, breaks: readonly BreakRecord[], now: number): boolean {
  if (kind === 'opening') return true;
  if (kind !== 'regular' && kind !== 'stream') return false;
  // setMinutes returns the start of the local hour as a timestamp. At 10:20 the window opens at
  // 9:50, so a rundown aired at 9:52 rules out another, while one at 9:49 doesn't.
  const from = new Date(now).setMinutes(0, 0, 0) - 10 * minuteMs;
  return !breaks.some(({ at, topics }) => topics.includes('rundown') && at >= from && at <= now);
}

function breaksSinceOutro(breaks: readonly BreakRecord[]): number {
  // Call-ins are left out first, so they neither count as a break nor hide an earlier outro.
  const own = breaks.filter(({ topics }) => !topics.includes('callin'));
  // The index of the first match serves as the count, which holds only while the records run from
  // newest to oldest. A record with 'songs' but neither 'intro' nor 'outro' counts as an outro
  // too.
  const last = own.findIndex(
    ({ topics }) =>
      topics.includes('outro') || (topics.includes('songs') && !topics.includes('intro')),
  );
  // With no outro on record every remaining break counts, and an empty list gives 0.
  return last < 0 ? own.length : last;
}

/**
 * The packet in here has already lost what the heads-ups tell, or the same event could be chosen a
 * second time.
 */
interface Choice {
  station: Station;
  packet: BreakPacket;
  kind: BreakKind;
  lastAired: LastAired;
  quieter: readonly string[];
  now: number;
  rand: () => number;
}

function chooseItems({
  station,
  packet,
  kind,
  lastAired,
  quieter,
  now,
  rand,
}: Choice): BreakItem[] {
  const count = (kind === 'callin' ? callInItems : talkItems)[paceOf(station)];
  const mix = getTalkMix(station);
  // The random part stays below 10 points: scores of 40 and 33 may change places, but a lead of 10
  // or more holds. Each call draws anew, so two rankings of the same segments can differ.
  const candidates = (restFactor: number, bonus: (segment: Segment) => number) =>
    segmentCandidates(station, packet, lastAired, now, restFactor)
      .map((item) => ({ ...item, score: item.score + bonus(item.segment) + rand() * 10 }))
      .filter(({ segment }) => !quieter.includes(segment))
      .sort((a, b) => b.score - a.score);
  const ofTheDay = ({ segment }: Candidate) => daySegments.includes(segment);

  const ranked = candidates(1, (segment) => {
    // Sixty points are far more than the random part, which lifts time and weather towards the top
    // of an opening.
    const opener = kind === 'opening' && (segment === 'time' || segment === 'weather') ? 60 : 0;
    return opener + (daySegments.includes(segment) ? dayScoreShift[mix] : 0);
  });
  const chosen: Candidate[] = [];
  if (count && mix && kind !== 'callin') {
    // Rather something of the listener's day that was on lately than nothing of it.
    const ownDay = ranked.find(ofTheDay) ?? candidates(0.5, () => 0).find(ofTheDay);
    // Taken before the loop below, so that higher scores can't use up the count first.
    if (ownDay) chosen.push(ownDay);
  }
  for (const item of ranked) {
    if (chosen.length >= count) break;
    // One item for each segment: a second candidate of a segment already chosen is passed over,
    // however high its score.
    if (!chosen.some(({ segment }) => segment === item.segment)) chosen.push(item);
  }
  // The reserved item went in first whatever its score, so the order is made again before the
  // scores are dropped.
  return chosen.sort((a, b) => b.score - a.score).map(({ segment, key }) => ({ segment, key }));
}

/** Without the events and mails that a heads-up in the same break is about. */
function withoutTold(packet: BreakPacket, headsUps: readonly HeadsUp[]): BreakPacket {
  if (!headsUps.length) return packet;
  // A calendar or email that is absent stays absent, and the given packet isn't changed.
  return {
    ...packet,
    calendar: packet.calendar?.filter(({ id }) => !headsUps.some((told) => told.eventId === id)),
    email: packet.email?.filter(({ id }) => !headsUps.some((told) => told.mailId === id)),
  };
}

/** What a break is about, who of it comes first, and how long it may be. */
export function planBreak(
  station: Station,
  packet: BreakPacket,
  recentBreaks: readonly BreakRecord[],
  {
    kind = 'regular',
    now = Date.now(),
    rand = Math.random,
    hostCount = station.hostIds.length,
    request,
    requestFrom = kind === 'callin' ? 'call' : 'app',
    ...carried
  }: PlanOptions = {},
): BreakPlan {
  const pace = paceOf(station);
  const mix = getTalkMix(station);
  const lastAired = lastAiredAt(recentBreaks);
  const quieter = packet.memory?.quieter ?? [];

  // At most the first two, in the packet's order. A call-in or heads-up break takes none from the
  // packet here.
  const urgent = kind === 'callin' || kind === 'headsup' ? [] : (packet.headsUps ?? []).slice(0, 2);
  const others = withoutTold(packet, urgent);

  // Quieter segments go after the trimming, so the places they held are not filled by others.
  const ofTheHour = isRundownDue(kind, recentBreaks, now)
    ? trimRundown(
        rundownItems(station, others, lastAired, now, rundownNews[pace]),
        rundownMaxItems[pace],
      ).filter(({ segment }) => !quieter.includes(segment))
    : [];
  // The time alone makes no rundown. An empty list or one with only 'time' falls back to
  // chooseItems, and the plan then uses talkLines as well.
  const rundown = ofTheHour.some(({ segment }) => segment !== 'time');
  const items = rundown
    ? ofTheHour
    : chooseItems({ station, packet: others, kind, lastAired, quieter, now, rand }).map((item) =>
        item.segment === 'funFacts' ? { ...item, key: pickFunFact(recentBreaks, rand) } : item,
      );

  const headsUps: BreakItem[] = urgent.map(headsUpItem);
  // Both ends can be drawn: with low 3 and high 5, a rand() of 0.5 adds floor(1.5) = 1 and gives
  // 4. Each heads-up then adds a line of its own.
  const [low, high] = (rundown ? rundownLines : talkLines)[pace];
  let lines = low + Math.floor(rand() * (high - low + 1)) + headsUps.length;
  // More than one host needs at least two lines for a second voice to be heard.
  if (hostCount > 1) lines = Math.max(2, lines);
  if (kind === 'opening' && !rundown && pace !== 'short') lines = Math.min(lines + 1, high);

  const songs = station.segments.songs && kind !== 'callin' && kind !== 'stream';
  const all = [...headsUps, ...items];
  // An outro waits until enough breaks have passed: where outroEvery is 3, two without one must
  // lie behind. requestFrom goes along only with a request, and rundown is left out rather than
  // set to false.
  return {
    kind,
    topics: all.map(({ segment }) => segment),
    items: all,
    lines,
    outro: songs && !!packet.songBefore && breaksSinceOutro(recentBreaks) >= outroEvery[mix] - 1,
    intro: songs && !!packet.songAfter,
    mix,
    ...(rundown && { rundown }),
    ...(request && { request, requestFrom }),
    ...carried,
  };
}

/** Stored with the aired break; later plans read from them what was on lately. */
export function breakTopics(plan: BreakPlan): string[] {
  const { outro, intro, rundown, callIn, items } = plan;
  // The Set drops repeats, such as a key equal to its segment. 'songs' stands beside 'intro' and
  // 'outro', which is why breaksSinceOutro must check for 'intro' before it reads 'songs' as an
  // outro.
  return [
    ...new Set([
      ...(outro || intro ? ['songs'] : []),
      ...(outro ? ['outro'] : []),
      ...(intro ? ['intro'] : []),
      ...(rundown ? ['rundown'] : []),
      ...(callIn === undefined ? [] : ['callin']),
      ...items.flatMap(({ segment, key }) => [segment, key]),
    ]),
  ];
}

const sameText = (a: string, b: string) => a.trim().toLowerCase() === b.trim().toLowerCase();
/**
 * Both title and artist must agree, so a cover of the requested song doesn't pass for it.
 */
const sameSong = (a: SongSummary, b: SongSummary) =>
  sameText(a.title, b.title) && sameText(a.artist, b.artist);

/** The song the listener asked for is the very next one, so its name is kept for the last line. */
export const requestIsNext = (
  { request, intro }: Pick<BreakPlan, 'request' | 'intro'>,
  { songAfter }: Pick<BreakPacket, 'songAfter'>,
) => !!request?.found && intro && !!songAfter && sameSong(request.found, songAfter);
