import type { Host } from '@/core/db';
import { readyNow, withFallback } from '@/core/flow';
import { spokenClock } from '@/core/text';
import { type Clip, withDeviceVoice } from '@/core/voice';
import { clipLengthMs, estimateSpeechMs } from '../plan/clipLength';
import { relativeTextAt } from '../plan/relativeTimes';
import { fillTime } from '../plan/timeLine';
import { voiceTimeMs } from '../plan/voiceTimes';
import { voiceLines } from '../prepare/voiceLines';
import type { PreparedBreak, TimeLine } from '../types';

/** Words such as "in ten minutes" still hold when the break airs this far from its planned time. */
const latenessMs = 60_000;
const staysValidMs = 30_000;
/** A voice this quick says the time at the moment it speaks. */
const fastVoiceMs = 600;
/** A voice this slow has no first line ready in time. */
const slowVoiceMs = 2500;
const sameHostGapMs = 150;
const otherHostGapMs = 260;

export interface RetimedLine {
  /** When it will be heard, as far as one can tell. */
  at: number;
  text: string;
  clip: Promise<Clip>;
}
export type RetimedLines = ReadonlyMap<number, RetimedLine>;

/** What a line says on air: nothing here means as prepared. */
export interface LineOnAir {
  text: string;
  clip?: Promise<Clip>;
}

/** The voice a line is spoken in; once the host's own failed in a break, the device stays on. */
export function speakerOf(
  { hosts, lines, standInFor }: Pick<PreparedBreak, 'hosts' | 'lines' | 'standInFor'>,
  index: number,
): Host | undefined {
  const host = hosts.find(({ id }) => id === lines[index]?.hostId) ?? hosts[0];
  return host && standInFor?.voice ? withDeviceVoice(host) : host;
}

export function gapAfter({ lines }: Pick<PreparedBreak, 'lines'>, index: number): number {
  return lines[index]?.hostId === lines[index + 1]?.hostId ? sameHostGapMs : otherHostGapMs;
}

const timeText = ({ template, rel }: TimeLine, at: number) =>
  fillTime(relativeTextAt(template, rel, at), at);

function revoice(
  ready: PreparedBreak,
  index: number,
  text: string,
  timeoutMs: number,
): Promise<Clip> | undefined {
  const host = speakerOf(ready, index);
  // A stand-in here is no news: the line was spoken ahead already.
  return host && voiceLines([{ host, text }], { stationId: ready.station.id, timeoutMs }, {})[0];
}

/** How long a line takes, from its clip when there is one. */
async function lineLength(ready: PreparedBreak, index: number): Promise<number> {
  const text = ready.lines[index]?.text ?? '';
  const speed = speakerOf(ready, index)?.voice.speed;
  const clip = await readyNow(ready.clips[index] ?? Promise.resolve(undefined));
  return clip ? clipLengthMs(clip, text, speed) : estimateSpeechMs(text, speed);
}

/** Voices the lines anew that tell the time, or that would be wrong by now. */
export async function retimeLines(
  ready: PreparedBreak,
  start: number,
  leadMs: number,
): Promise<RetimedLines> {
  const retimed = new Map<number, RetimedLine>();
  const { timeLine, lines } = ready;
  const isLate = Math.abs(start - ready.airAt) >= latenessMs;
  const relative = isLate ? ready.relative : undefined;
  const last = Math.max(timeLine?.index ?? -1, ...(relative?.keys() ?? []));
  let at = start + leadMs;
  for (let i = 0; i <= last; i++) {
    const { text: written = '' } = lines[i] ?? {};
    const isTime = timeLine?.index === i;
    const rel = relative?.get(i)?.rel;
    const text = isTime ? timeText(timeLine, at) : rel ? relativeTextAt(written, rel, at) : written;
    const host = speakerOf(ready, i);
    const isTooSlow = isTime && i === 0 && host && (voiceTimeMs(host) ?? 0) > slowVoiceMs;
    if ((isTime || text !== written) && !isTooSlow) {
      const clip = revoice(ready, i, text, Math.max(3000, at - Date.now() + 2000));
      if (clip) retimed.set(i, { at, text, clip });
    }
    at += (await lineLength(ready, i)) + gapAfter(ready, i);
  }
  return retimed;
}

/** Picks what a line says now that its moment has come; "drop" when nothing true is left of it. */
export async function lineForNow(
  ready: PreparedBreak,
  index: number,
  retimed: RetimedLines,
): Promise<LineOnAir | 'drop' | undefined> {
  const { timeLine, lines } = ready;
  const isTime = timeLine?.index === index;
  const host = speakerOf(ready, index);
  const voiceMs = host && voiceTimeMs(host);
  const isFast = isTime && voiceMs !== undefined && voiceMs <= fastVoiceMs;

  const planned = retimed.get(index);
  if (planned) {
    const patience = index > 0 ? 300 : isTime && lines.length === 1 ? 2050 : 800;
    const clip = await withFallback(planned.clip, patience, undefined);
    const now = Date.now();
    const isClose = !isFast && Math.abs(planned.at - now) <= staysValidMs;
    const isTrue = isTime && spokenClock(planned.at) === spokenClock(now);
    if (clip && (isClose || isTrue)) return { text: planned.text, clip: planned.clip };
  }
  if (isTime) {
    if (isFast) {
      const text = timeText(timeLine, Date.now() + voiceMs);
      const clip = revoice(ready, index, text, 1200);
      if (clip && (await withFallback(clip, 700, undefined))) return { text, clip };
    }
    console.info('[tembrel] time line said without the time', {
      offsetMs: Date.now() - ready.airAt,
      isFast,
      voiceMs,
      fellBack: ready.standInFor?.voice === true,
    });
    return timeLine.plain ? { text: timeLine.plain } : 'drop';
  }
  const safe = planned && ready.relative?.get(index);
  return safe && { text: safe.safe, clip: safe.safeClip };
}
