/*
 * Turns the lines of a break into clips, a limited number at a time, and hands back one promise
 * per line so that a caller can use the first before the rest are done. When a host's own voice
 * fails, the reason goes into the caller's StandIn object, which is changed in place, and the line
 * is rendered again with the device voice.
 */
import { deviceVoiceId, type Host } from '@/core/db';
import { runLimited } from '@/core/flow';
import { type Clip, renderClip, withDeviceVoice } from '@/core/voice';
import { recordVoiceTime } from '../plan/voiceTimes';
import type { PreparedBreak } from '../types';

const atOnce = 3;

const silentClip: Clip = { kind: 'device', text: '', voiceId: '', rate: 1, pitch: 1 };

export type StandIn = Pick<PreparedBreak, 'standIn' | 'standInFor' | 'standInCode'>;

/** Keeps the first reason of all that went wrong, and every part that was replaced. */
export function noteStandIn(on: StandIn, part: 'brain' | 'voice', error: unknown): void {
  const { message, code } =
    error instanceof Error ? (error as Error & { code?: unknown }) : { message: String(error) };
  // The message and the code are each set once; if the first error had no code, a later one can
  // still supply it.
  on.standIn ??= message;
  on.standInFor = { ...on.standInFor, [part]: true };
  if (typeof code === 'string') on.standInCode ??= code;
}

export interface LineToVoice {
  host: Host;
  text: string;
}

interface VoiceOptions {
  stationId: string;
  signal?: AbortSignal;
  timeoutMs: number;
}

/** Has each line voiced by its host; a line whose voice fails is read by the device. */
export function voiceLines(
  lines: readonly LineToVoice[],
  options: VoiceOptions,
  standIn: StandIn,
): Promise<Clip>[] {
  const voice = async ({ host, text }: LineToVoice): Promise<Clip> => {
    // An empty line needs no render and leaves no voice time behind.
    if (!text) return silentClip;
    const start = Date.now();
    try {
      const clip = await renderClip(host, text, options);
      recordVoiceTime(host, Date.now() - start);
      return clip;
    } catch (error) {
      const { voiceProviderId } = host.voice;
      const usesDevice = !voiceProviderId || voiceProviderId === deviceVoiceId;
      // An abort is no voice failure, and a host already on the device voice has nothing replaced,
      // so neither is noted.
      if (!options.signal?.aborted && !usesDevice) noteStandIn(standIn, 'voice', error);
      // The second try gets empty options, so neither the signal nor the timeout applies to it; if
      // it fails too, the line becomes silence instead of a rejected promise.
      return renderClip(withDeviceVoice(host), text, {}).catch(() => silentClip);
    }
  };
  return runLimited(lines, atOnce, voice);
}
