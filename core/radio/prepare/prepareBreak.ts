import { hostBrains, isRealBrain, stationHosts } from '@/core/brains';
import type { Host } from '@/core/db';
import type { InboxItem } from '@/core/headsup';
import { takeAppNotes } from '@/core/memory';
import { researchDesk, setStationBusy } from '@/core/research';
import { clamp } from '@/core/text';
import { dropEchoes } from '../outcomes/echoes';
import { tagLineItems } from '../parse/listTags';
import { splitHandOff } from '../plan/handOff';
import { songNames } from '../plan/songNames';
import { finishLines } from '../plan/timeLine';
import { agentPorts } from '../ports';
import { scriptedBreak } from '../script/scriptedBreak';
import type { BreakLine, BreakPacket, BreakRequest, PreparedBreak, WriteMode } from '../types';
import { writeBreak } from '../write/writeBreak';
import { brainOfHost, type HostBrains, writeModeFor } from '../write/writeModes';
import { type GatheredBreak, gatherBreak } from './gatherBreak';
import { noteStandIn, type StandIn, voiceLines } from './voiceLines';

/** Within the time until the deadline, and the limits of the work. */
function clampToDeadline(
  deadline: number | undefined,
  reserve: number,
  min: number,
  max: number,
): number {
  // With 40 s left, writing gets 40 - 15 = 25 s and a voice 40 s. With 5 s left the minimums win,
  // 12 s and 10 s, so the work may run past the deadline.
  return deadline === undefined ? max : clamp(deadline - Date.now() - reserve, min, max);
}

/** Leaves time for the first voice. */
const writeBudgetMs = (deadline?: number) => clampToDeadline(deadline, 15_000, 12_000, 45_000);
const voiceBudgetMs = (deadline?: number) => clampToDeadline(deadline, 0, 10_000, 40_000);

/**
 * Called after long waits, because work can finish normally although the break was cancelled
 * meanwhile.
 */
function checkWanted(signal?: AbortSignal): void {
  if (signal?.aborted) throw new Error('Break cancelled');
}

async function writeLines(
  { station, signal, deadline }: BreakRequest,
  hosts: readonly Host[],
  brains: HostBrains,
  { plan, packet }: GatheredBreak,
  standIn: StandIn,
): Promise<{ mode: WriteMode; lines: BreakLine[] }> {
  const timeoutMs = writeBudgetMs(deadline);
  try {
    return await writeBreak({ station, hosts, brains, plan, packet, signal, timeoutMs });
  } catch (error) {
    // In builtin mode there is no other writer to turn to, and a cancelled break needs none.
    if (signal?.aborted || writeModeFor(hosts, brains) === 'builtin') throw error;
    noteStandIn(standIn, 'brain', error);
    return { mode: 'builtin', lines: scriptedBreak(station, hosts, plan, packet) };
  }
}

/** Whatever the app did is told by the app, in the lead host's voice. */
function withActionLine(
  lines: readonly BreakLine[],
  { plan }: GatheredBreak,
  lead: Host,
): BreakLine[] {
  const { action } = plan;
  if (!action?.line) return [...lines];
  // The app's line goes last, after the hosts' hand-off, and lines that echo the action are
  // dropped first.
  return [...dropEchoes(lines, action), { hostId: lead.id, text: action.line, fromApp: true }];
}

/** What this break has read is worth more than this break. */
function afterwards(
  { station }: BreakRequest,
  packet: BreakPacket,
  inbox: InboxItem[],
  hosts: readonly Host[],
  brains: HostBrains,
): void {
  const agent = hosts.some((host) => isRealBrain(brainOfHost(host, brains)));
  // The original inbox is put back for research, so it includes the questions that were held back
  // from the hosts.
  const steps = [
    researchDesk.schedule(station, { ...packet, inbox }),
    agentPorts.refreshList(packet.asReceived ?? {}, Date.now()),
    takeAppNotes(inbox, station.id, { agent }),
  ];
  // Nobody waits for these steps, and a failure must not surface as an unhandled rejection or
  // spoil a finished break.
  for (const step of steps) step.catch(() => {});
}

async function buildBreak(
  request: BreakRequest,
  start: number,
  hosts: Host[],
  lead: Host,
  brains: HostBrains,
): Promise<PreparedBreak> {
  const { station, signal, deadline, onStage } = request;
  // The moment the break is written for; without a planned time the deadline stands in, then the
  // present.
  const airAt = request.airAt ?? deadline ?? Date.now();
  const gathered = await gatherBreak(request, hosts, brains, airAt);
  const { plan, packet, inbox } = gathered;

  onStage?.('writing');
  const writeStart = Date.now();
  const standIn: StandIn = {};
  const { mode, lines: written } = await writeLines(request, hosts, brains, gathered, standIn);
  checkWanted(signal);
  const next = plan.intro ? packet.songAfter : undefined;
  // Gives the announcement a line of its own to speak over the intro. This happens before the
  // app's line is added, so the split sees just the hosts' words.
  const own = next && station.talkOverIntro ? splitHandOff(written, next) : written;
  const told = tagLineItems(withActionLine(own, gathered, lead), packet.tracker);
  const writeMs = Date.now() - writeStart;

  onStage?.('voicing');
  const songs = [packet.songBefore, packet.songAfter, plan.request?.found];
  const finished = finishLines(told, {
    wantTime: !plan.action && plan.topics.includes('time'),
    next,
    names: [station.name, ...songs.flatMap(songNames)],
    isAnswer: plan.followUp !== undefined,
    airAt,
    packet,
    stationName: station.name,
  });
  const { lines, voiced, timeLine } = finished;
  // A fixed array, because its order links each safe text to its clip further down.
  const relative = [...finished.relative];
  // A line whose host is not in the studio is read by the lead.
  const hostOf = (index: number) => hosts.find(({ id }) => id === lines[index]?.hostId) ?? lead;

  const prepared: PreparedBreak = {
    station,
    hosts,
    plan,
    packet,
    lines,
    airAt,
    timeLine,
    clips: [],
    mode,
    songBefore: packet.songBefore,
    songAfter: packet.songAfter,
    tookMs: 0,
    writeMs,
    ...standIn,
  };
  // Later clips may still fail while the song plays out: they note it on the break itself.
  const clips = voiceLines(
    [
      ...voiced.map((text, i) => ({ host: hostOf(i), text })),
      ...relative.map(([i, { safe }]) => ({ host: hostOf(i), text: safe })),
    ],
    { stationId: station.id, signal, timeoutMs: voiceBudgetMs(deadline) },
    prepared,
  );
  prepared.clips = clips.slice(0, lines.length);
  const safeClips = clips.slice(lines.length);
  if (relative.length) {
    prepared.relative = new Map(
      relative.flatMap(([i, line], n) => {
        const safeClip = safeClips[n];
        return safeClip ? [[i, { ...line, safeClip }]] : [];
      }),
    );
  }
  // Waiting for the first clip alone lets the break start early, so the time taken below leaves
  // out later clips.
  await clips[0];
  checkWanted(signal);
  prepared.tookMs = Date.now() - start;
  // Placed after the last check, so a cancelled break starts none of this.
  afterwards(request, packet, inbox, hosts, brains);
  return prepared;
}

/** A finished, voiced break, ready to air the moment its first line can play. */
export async function prepareBreak(request: BreakRequest): Promise<PreparedBreak> {
  const start = Date.now();
  const hosts = await stationHosts(request.station);
  const [lead] = hosts;
  // Also reached when the station names hosts that no longer exist, since those are left out.
  if (!lead) throw new Error('This station has no hosts');
  const brains = await hostBrains(hosts);
  request.onStage?.('context');
  // Background work leaves the brains to the break.
  setStationBusy(true);
  try {
    return await buildBreak(request, start, hosts, lead, brains);
  } finally {
    // Runs on failure and cancellation too; otherwise the station would stay marked as busy.
    setStationBusy(false);
  }
}
