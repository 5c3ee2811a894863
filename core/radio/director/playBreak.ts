import { readyNow, sleep, withFallback } from '@/core/flow';
import type { PlayerEngine } from '@/core/player';
import { type Clip, renderClip, withDeviceVoice } from '@/core/voice';
import { noteStandIn } from '../prepare/voiceLines';
import type { BreakLine, PreparedBreak } from '../types';
import type { BreakFit } from './fit';
import { gapAfter, lineForNow, type RetimedLines, retimeLines, speakerOf } from './retime';
import {
  type AirMode,
  chimeLead,
  isTooLoud,
  lowerMusic,
  playChime,
  playLine,
  raiseMusic,
  silence,
} from './sound';

const lateClipMs = 4000;
const restAfterHoldMs = 250;
const restMs = 120;
/** Their players take a moment of their own to start. */
const slowStarters = ['youtube', 'spotify'];

export interface PlayBreakOptions {
  mode: AirMode;
  fit: BreakFit;
  signal: AbortSignal;
  chime: boolean;
  /** The listener or the queue moved on. */
  onStale: () => void;
  /** Just before a line is heard. */
  onLine: (line: BreakLine, index: number) => void;
  /** A line was heard to its end. */
  onConfirmed: (line: BreakLine, index: number) => void;
  onLineEnd: (line: BreakLine, index: number) => void;
}

/** The hosts' last line leads into the next song; what the app says after it never does. */
const handOffOf = (lines: readonly BreakLine[]) => lines.findLastIndex(({ fromApp }) => !fromApp);

/** A break that only announces a song which plays already, or which will not come. */
export function isAllOutdated({ lines }: Pick<PreparedBreak, 'lines'>, fit: BreakFit): boolean {
  const handOff = handOffOf(lines);
  return lines.every((line, i) => !line.text || fit.isOutdated(line, i === handOff));
}

/**
 * Speaks a prepared break. Lines that are left out or worded anew change in `ready.lines`.
 * Fails when not one of the lines could be played.
 */
export async function playBreak(
  player: PlayerEngine,
  ready: PreparedBreak,
  options: PlayBreakOptions,
): Promise<void> {
  const { mode, fit, signal, chime, onStale } = options;
  const { station, plan, lines } = ready;
  if (signal.aborted) return;
  if (!fit.holds) return onStale();

  const handOff = handOffOf(lines);
  const introAt = mode === 'hold' && station.talkOverIntro && plan.intro ? handOff : -1;
  const stop = () => silence(player, mode);
  signal.addEventListener('abort', stop, { once: true });
  const unwatch = player.on('state', () => {
    if (!fit.holds) onStale();
    // The player waited for another break in vain, and turns the next song up.
    else if (!signal.aborted && isTooLoud(player, mode, station))
      void lowerMusic(player, mode, station);
  });
  const retiming = retimeLines(ready, Date.now(), chime ? chimeLead(mode) : 0).catch(
    (): RetimedLines => new Map(),
  );
  let heard = 0;
  let failure: unknown;

  try {
    await lowerMusic(player, mode, station);
    if (chime) await playChime(player, mode, station, signal);
    for (let i = 0; i < lines.length; i++) {
      const isIntro = i === introAt && !isOutdated(i);
      if (isIntro) fit.startNext(station);
      const clip = isIntro || !isOutdated(i) ? await clipFor(i, isIntro) : undefined;
      if (signal.aborted) return;
      if (!fit.holds) return onStale();
      const line = lines[i];
      if (!line || !clip) {
        if (line) lines[i] = { ...line, text: '' };
        continue;
      }
      fit.speak(line, i === handOff);
      options.onLine(line, i);
      try {
        const completed = await say(clip, i);
        heard++;
        if (completed && !signal.aborted) options.onConfirmed(line, i);
      } catch (error) {
        // One line that can't be played is not worth the rest of the break.
        failure = error;
      }
      fit.spoken();
      options.onLineEnd(line, i);
      if (i < lines.length - 1) await sleep(gapAfter(ready, i), signal);
    }
    if (!heard && failure) throw failure;
    await sleep(rest(), signal);
  } finally {
    unwatch();
    signal.removeEventListener('abort', stop);
    await raiseMusic(player, mode).catch(() => {});
  }

  async function say(clip: Clip, index: number): Promise<boolean> {
    const play = (sound: Clip) => playLine(player, mode, sound, speakerOf(ready, index)?.language);
    try {
      return await play(clip);
    } catch (error) {
      if (clip.kind === 'device' || signal.aborted) throw error;
      // Some voice servers answer with what is no sound.
      noteStandIn(ready, 'voice', error);
      return play(await readByDevice(ready, index));
    }
  }

  function isOutdated(index: number): boolean {
    const line = lines[index];
    return !line?.text || fit.isOutdated(line, index === handOff);
  }

  /** What a line says now, voiced; nothing when it has nothing to say any more. */
  async function clipFor(index: number, isIntro: boolean): Promise<Clip | undefined> {
    const now = await lineForNow(ready, index, await retiming);
    const line = lines[index];
    if (!line || now === 'drop') return undefined;
    if (now) lines[index] = { ...line, text: now.text };
    const clip = now?.clip ?? ready.clips[index];
    // The music is there already: it does not wait for words.
    if (!clip || (isIntro && !(await readyNow(clip)))) return undefined;
    const sound = await inTime(ready, index, clip);
    if (isIntro) await fit.nextPlays(signal);
    return isIntro || !isOutdated(index) ? sound : undefined;
  }

  function rest(): number {
    if (mode !== 'hold' || introAt >= 0) return restMs;
    const next = player.state.queue[player.state.index + 1];
    return next && slowStarters.includes(next.source) ? 0 : restAfterHoldMs;
  }
}

/** A clip that keeps everyone waiting is read by the device. */
async function inTime(ready: PreparedBreak, index: number, clip: Promise<Clip>): Promise<Clip> {
  const sound = await withFallback(clip, lateClipMs, undefined);
  if (sound) return sound;
  noteStandIn(ready, 'voice', new Error('The voice took too long, so this device read a line'));
  return readByDevice(ready, index);
}

async function readByDevice(ready: PreparedBreak, index: number): Promise<Clip> {
  const text = ready.lines[index]?.text ?? '';
  const host = speakerOf(ready, index);
  return host
    ? renderClip(withDeviceVoice(host), text)
    : { kind: 'device', text, voiceId: '', rate: 1, pitch: 1 };
}
