/*
 * Puts a prepared break on air and tells what became of it. Breaks queue on the studio's lock, and
 * each is checked again when its turn comes, because the show, the song or the listener may have
 * moved on meanwhile. While one is spoken, callbacks from playback update what the show displays
 * and fill the break's record line by line. Afterwards the break is recorded, and however it ended
 * the show goes back to music.
 */
import { abortable, sleep, withFallback } from '@/core/flow';
import { errorMessage } from '@/core/text';
import { breakTopics } from '../plan/planBreak';
import { agentPorts } from '../ports';
import { standInNotice, unheardNotice } from '../prepare/notices';
import { rememberShowLine } from '../showMemory/memory';
import { isPublicTalk, mentionsListenerDetails } from '../showMemory/publicTalk';
import type { BreakLine, Notice, PreparedBreak } from '../types';
import { countBreak, coverBreak } from './counting';
import { BreakFit } from './fit';
import { addHeadsUpLines } from './headsUpLines';
import { isAllOutdated, playBreak } from './playBreak';
import { journalBreak, recordBreak } from './record';
import type { AiringBreak, Show } from './show';
import { type BreakSlot, slotNextStarted, slotStillCurrent } from './slot';
import type { AirMode } from './sound';
import { noNotice, silent } from './studio';

export const longestBreakMs = 5 * 60_000;
const windDownMs = 3000;
/** A break that comes later into the next song than this is not worth interrupting it. */
export const lateBreakMs = 20_000;

export interface AirOptions {
  signal?: AbortSignal;
  slot?: BreakSlot;
  chime?: boolean;
}

/**
 * "unnoted": heard, but on a full disk nothing of it is kept. "unheard": it was its time, but nothing
 * could be played.
 */
export type AirOutcome = 'aired' | 'unnoted' | 'dropped' | 'unheard';

/** Speaks a break as soon as nobody else is on air. Never fails. */
export function air(
  show: Show,
  ready: PreparedBreak,
  mode: AirMode,
  options: AirOptions = {},
): Promise<AirOutcome> {
  const { studio } = show;
  const turn = studio.airLock
    .then(() => takeTurn(show, ready, mode, options))
    .catch((error): AirOutcome => {
      console.warn('[tembrel] break failed', error);
      return 'dropped';
    });
  // The lock is replaced before anything is awaited, so calls made in a row air in that order.
  // Failures are already caught in `turn`; a rejected lock would make every later break fail too.
  studio.airLock = turn;
  return turn;
}

async function takeTurn(
  show: Show,
  ready: PreparedBreak,
  mode: AirMode,
  options: AirOptions,
): Promise<AirOutcome> {
  const { studio, player } = show;
  const { signal, slot } = options;
  const isAnswer = ready.plan.kind === 'callin';
  // Asked before and again after the heads-up lines are added: during that wait the listener can
  // skip, pause or start a call.
  const mayAir = () => {
    if (show.over || signal?.aborted || studio.inCall) return false;
    // The listener may have paused the music while others spoke.
    if (!slot) return mode !== 'over' || isAnswer || player.state.status !== 'paused';
    if (mode === 'hold') return slotStillCurrent(player, slot);
    // A break over the next song needs that song to have started, and recently: 20,000 ms in it
    // still airs, 20,001 ms in it is dropped.
    return slotNextStarted(player, slot) && Date.now() - show.startedAt <= lateBreakMs;
  };
  // After a break between songs the player turns the music up again; that comes first.
  if (mode === 'over') await sleep(0);
  if (mayAir()) await addHeadsUpLines(show, ready).catch(() => {});
  // The fit is built at the moment of asking, so it judges the player as it is after the waits
  // above.
  const isHeard = () => !isAllOutdated(ready, new BreakFit(player, mode, slot));
  if (mayAir() && isHeard()) return speak(show, ready, mode, options);
  // `speak` would have set the phase back to music; an answer dropped here has to do it itself, or
  // the show stays at "preparing".
  if (isAnswer && studio.state.phase === 'preparing') {
    show.set({ phase: 'music' });
  }
  return 'dropped';
}

function beginBreak(show: Show, ready: PreparedBreak): AiringBreak {
  const { plan, station, songBefore, songAfter } = ready;
  const now = Date.now();
  const record = {
    id: `on-air-${now}`,
    createdAt: now,
    updatedAt: now,
    at: now,
    stationId: station.id,
    lines: [],
    topics: breakTopics(plan),
    songBefore,
    songAfter,
  };
  const segments = plan.items.map(({ segment }) => segment);
  const airing: AiringBreak = { controller: new AbortController(), record, segments };
  show.airing = airing;
  show.set({ ...noNotice, phase: 'talking', script: [...ready.lines], lineIndex: undefined });
  // Counted at the start, so a break that is cut off midway has counted as well. A heads-up is
  // neither counted nor covered.
  if (plan.kind === 'callin') coverBreak(show, ready);
  else if (plan.kind !== 'headsup') countBreak(show, ready);
  return airing;
}

async function speak(
  show: Show,
  ready: PreparedBreak,
  mode: AirMode,
  { signal, slot, chime = true }: AirOptions,
): Promise<AirOutcome> {
  const { player, studio } = show;
  const { lines } = ready;
  const airing = beginBreak(show, ready);
  const { controller } = airing;
  // The caller's signal, the time limit and outdated lines all end the break through its one
  // controller. Keep everything from the last `mayAir` to the listener below free of awaits: a
  // signal that aborts in between would fire no event here.
  const abort = () => controller.abort(signal?.reason);
  signal?.addEventListener('abort', abort);
  const limit = setTimeout(
    () => controller.abort(new Error('The break ran too long')),
    longestBreakMs,
  );
  const isOn = () => !show.over && !controller.signal.aborted;
  let lastLineEnded = false;

  const playing = playBreak(player, ready, {
    mode,
    fit: new BreakFit(player, mode, slot),
    signal: controller.signal,
    chime,
    onStale: () => controller.abort(),
    onLine: (line, index) => {
      if (show.over) return;
      const { hostId, text } = line;
      show.set({
        speakingHostId: hostId,
        caption: text,
        lineIndex: index,
        script: [...lines],
      });
      studio.events.emit('line', line);
      if (index === 0) show.report(hostId);
      if (line.items?.length) agentPorts.showQuickCards(line).catch(() => {});
    },
    onConfirmed: (line, index) => {
      if (isOn()) confirmLine(airing, ready, line, index);
    },
    onLineEnd: (line, index) => {
      if (show.over) return;
      agentPorts.finishQuickCardLine(line);
      // Lets the end tell a break cut off in its middle from one aborted after its last words: of
      // three lines, only index 2 sets this.
      lastLineEnded = index === lines.length - 1;
    },
  });

  let outcome: AirOutcome = 'dropped';
  let failure: Notice = {};
  try {
    // An abort ends this wait at once, even if the playback itself needs longer to stop.
    await abortable(playing, controller.signal);
    if (isOn() && lines.some(({ text }) => text)) {
      // The queue changed while the hosts spoke, and another song follows than the one the slot
      // named, so the break lets go of it.
      if (slot && slotStillCurrent(player, slot) && player.followingTrack?.id !== slot.to?.id) {
        ready.songAfter = undefined;
      }
      // A failure to record is handled right here. In the outer catch it would count as "unheard"
      // and show a notice, although the listener heard the break.
      outcome = await recordBreak(show, ready).then(
        () => 'aired',
        (error) => {
          console.warn('[tembrel] break not recorded', error);
          return 'unnoted';
        },
      );
      await journalBreak(ready);
      if (ready.plan.kind !== 'headsup') {
        agentPorts.sendNotionRecap(show.station, Date.now()).catch(() => {});
      }
    }
  } catch (error) {
    // The lock is held until this returns, so the playback gets up to three seconds to wind down
    // before the next break may start.
    if (controller.signal.aborted)
      await withFallback(playing, windDownMs, undefined).catch(() => {});
    else {
      console.warn('[tembrel] break failed on air', error);
      outcome = 'unheard';
      failure = unheardNotice(errorMessage(error));
    }
  } finally {
    clearTimeout(limit);
    signal?.removeEventListener('abort', abort);
    if (show.airing === airing) show.airing = undefined;
    agentPorts.finishQuickCardBreak(controller.signal.aborted && !lastLineEnded);
    show.set({ ...silent, phase: 'music', ...standInNotice(ready), ...failure });
  }
  return outcome;
}

/** A line was heard: the break's record and the hosts' memory of the show have it. */
function confirmLine(
  { record }: AiringBreak,
  { hosts, plan, packet }: PreparedBreak,
  line: BreakLine,
  index: number,
): void {
  // Filled only as lines are confirmed, so the record of a break that is cut off holds just what
  // was heard.
  record.lines.push({ hostId: line.hostId, text: line.text });
  rememberShowLine({
    station: record.stationId,
    show: record.id,
    index,
    at: Date.now(),
    cast: hosts,
    line,
    publicTalk: isPublicTalk(plan) && !mentionsListenerDetails(line.text, packet),
    brief: packet.showBrief,
  }).catch(() => {});
}
