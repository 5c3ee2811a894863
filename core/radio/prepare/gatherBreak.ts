/*
 * Builds the knowledge for one break and decides what the hosts will speak of. A packet comes
 * first, then dossiers, a chat note, held questions and quieter segments are fetched together and
 * put into it. A caller's answer follows, since it reads that packet, and then the plan is made.
 * Show memory, remembered facts and the list wait for the plan, because they depend on its items
 * or kind.
 */
import { getSettings, type Host, type SongSummary, type Track } from '@/core/db';
import type { InboxItem } from '@/core/headsup';
import { buildPacket, listPacket, memoryPacket, quieterSegments, songSummary } from '@/core/memory';
import { answerQuestion, dossiersForPacket, holdQuestions } from '@/core/research';
import { planBreak } from '../plan/planBreak';
import { agentPorts } from '../ports';
import { buildShowBrief } from '../showMemory/brief';
import { readShowMemory } from '../showMemory/memory';
import { isPublicTalk } from '../showMemory/publicTalk';
import type { BreakPacket, BreakPlan, BreakRequest } from '../types';
import type { HostBrains } from '../write/writeModes';
import { chatNoteForAir } from './chatNote';

const answerBudgetMs = 20_000;

const summary = (song: Track | SongSummary | undefined) => song && songSummary(song);

/** A source that fails adds nothing; the break goes on without it. */
const orNothing = <T>(work: Promise<T>) => work.catch(() => undefined);

/** The answer to a caller's question, unless what they said was dealt with already. */
async function answerCaller(
  request: BreakRequest,
  packet: BreakPacket,
  hosts: readonly Host[],
  brains: HostBrains,
) {
  const { kind, callIn, answer, signal, onLookup } = request;
  // One of these outcomes is enough to skip the research; an answer already on the request is
  // handed back as it is.
  const settled = request.request ?? request.focus ?? request.notion ?? request.action;
  if (answer || kind !== 'callin' || !callIn || settled) return answer;
  try {
    const settings = await getSettings();
    const deadline = Date.now() + answerBudgetMs;
    return await answerQuestion({
      said: callIn,
      packet,
      hosts,
      brains,
      settings,
      deadline,
      signal,
      onLookup,
    });
  } catch (error) {
    // A cancelled break must stop here, while another failure just leaves the plan without a
    // follow-up.
    if (signal?.aborted) throw error;
    return undefined;
  }
}

function briefTopic({ songBefore, songAfter }: BreakPacket, station: string): string {
  // With no song before, "Paper Boats" by Nia Oak next and a station called Harbor, the topic is
  // "Paper Boats Nia Oak Harbor".
  const songs = [songBefore, songAfter].flatMap((song) => (song ? [song.title, song.artist] : []));
  return [...songs, station].join(' ');
}

export interface GatheredBreak {
  plan: BreakPlan;
  packet: BreakPacket;
  /** The AI app's notes before questions were held back. */
  inbox: InboxItem[];
}

/** What the hosts know at the moment the break airs, and what of it they will speak of. */
export async function gatherBreak(
  request: BreakRequest,
  hosts: readonly Host[],
  brains: HostBrains,
  at: number,
): Promise<GatheredBreak> {
  const { station, kind, callIn, airing } = request;
  const { songBefore, songAfter, upcoming: upcomingSongs } = request;
  const packet: BreakPacket = {
    ...(await buildPacket(station, { upcomingSongs }, { now: at })),
    songBefore: summary(songBefore),
    songAfter: summary(songAfter),
  };
  // The break on air is not stored yet, and must not be told again.
  if (airing && !packet.recentBreaks.some(({ id }) => id === airing.id)) {
    packet.recentBreaks = [airing, ...packet.recentBreaks];
  }
  // Taken before the held questions replace the packet's inbox, so that later work still gets the
  // full notes.
  const inbox = packet.inbox ?? [];
  // Reading the chat note marks it as aired, so other kinds of break must not fetch it, or the
  // message would be used up unheard.
  const [dossiers, chatNote, held, quieter = []] = await Promise.all([
    orNothing(dossiersForPacket(packet, at)),
    kind === 'regular' || kind === 'opening' ? orNothing(chatNoteForAir(at)) : undefined,
    orNothing(holdQuestions(packet.inbox)),
    orNothing(quieterSegments(at)),
  ]);
  packet.dossiers = dossiers;
  if (chatNote) packet.notes = [...(packet.notes ?? []), chatNote];
  if (held) Object.assign(packet, { inbox: held.inbox, inboxAnswers: held.answers });
  const followUp = await answerCaller(request, packet, hosts, brains);
  // The plan is given the quieter segments now; the facts need the plan's item keys and come
  // later. If that later read fails, this stays in the packet.
  packet.memory = { facts: [], recently: [], ids: [], quieter };

  const plan = planBreak(station, packet, packet.recentBreaks, {
    kind,
    callIn,
    hostCount: hosts.length,
    request: request.request,
    focus: request.focus,
    notion: request.notion,
    memory: request.memory,
    action: request.action,
    followUp,
    now: at,
  });

  const hostIds = hosts.map(({ id }) => id);
  // Local time: 11:59 still counts as morning, 12:00 does not.
  const morning = !!plan.rundown && new Date(at).getHours() < 12;
  const readList = async () => {
    const { connections } = await getSettings();
    if (plan.kind === 'headsup' || connections.tracker?.enabled === false) return {};
    const listAnswers = agentPorts.quickAnswerFacts(at);
    return {
      tracker: await listPacket({ now: at, morning, callIn: kind === 'callin' }),
      ...(listAnswers.lines.length && { listAnswers }),
    };
  };
  // Failed show memory still gives a brief, built from no entries; undefined means the talk is not
  // public and gets none.
  const [entries, memory, list] = await Promise.all([
    isPublicTalk(plan) ? readShowMemory(station.id).catch(() => []) : undefined,
    orNothing(
      memoryPacket(packet, {
        keys: plan.items.map(({ key }) => key),
        callIn,
        opening: plan.kind === 'opening',
        now: at,
      }),
    ),
    orNothing(readList()),
  ]);
  if (entries) {
    packet.showBrief = buildShowBrief(entries, hostIds, at, briefTopic(packet, station.name));
  }
  return { plan, packet: { ...packet, ...(memory && { memory }), ...list }, inbox };
}
