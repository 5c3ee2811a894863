import type { Station } from '@/core/db';
import { sleep } from '@/core/flow';
import { audioFocus } from '@/core/platform';
import type { PlayerEngine } from '@/core/player';
import { clamp } from '@/core/text';
import { type Clip, playVoiceClip, stationChime, stopDeviceSpeech } from '@/core/voice';

/** Between two songs, over the player's music, or over another app's. */
export type AirMode = 'hold' | 'over' | 'anyapp';

const duckMs = 500;
const unduckMs = 900;
const chimeLeadMs = 450;
const nativeChimeLeadMs = 120;
const nativeChimeVolume = 0.8;
/** The player ends a break that gives no sign of life, and can't hear the device's own voice. */
const keepAliveMs = 2000;

export const chimeLead = (mode: AirMode) => (mode === 'anyapp' ? nativeChimeLeadMs : chimeLeadMs);

/** How loud the music is under the hosts. */
export const duckLevel = ({ duckLevel }: Pick<Station, 'duckLevel'>) =>
  clamp(duckLevel ?? 0.18, 0, 1);

/** Makes room for the hosts, and gives the music back. */
export async function lowerMusic(
  player: PlayerEngine,
  mode: AirMode,
  station: Pick<Station, 'duckLevel'>,
): Promise<void> {
  if (mode === 'over') player.duck(duckLevel(station), duckMs);
  if (mode === 'anyapp') await audioFocus.duck();
}

/** Someone turned the music up under the hosts. */
export const isTooLoud = (
  player: PlayerEngine,
  mode: AirMode,
  station: Pick<Station, 'duckLevel'>,
): boolean => mode === 'over' && !player.state.ducked && duckLevel(station) < 1;

export async function raiseMusic(player: PlayerEngine, mode: AirMode): Promise<void> {
  if (mode === 'over') player.unduck(unduckMs);
  if (mode === 'anyapp') await audioFocus.release();
}

/** Its first making takes a moment, which would be silence after the song. */
export const chimeOf = ({ id, frequency }: Pick<Station, 'id' | 'frequency'>): Blob =>
  stationChime(`${id}:${frequency}`);

/** Resolves when the hosts may speak. */
export async function playChime(
  player: PlayerEngine,
  mode: AirMode,
  station: Pick<Station, 'id' | 'frequency'>,
  signal: AbortSignal,
): Promise<void> {
  const chime = chimeOf(station);
  const options = { volume: nativeChimeVolume };
  if (mode === 'anyapp' && (await audioFocus.playClip(chime, options).catch(() => false))) {
    // The phone plays one clip at a time: the chime has ended.
    return sleep(nativeChimeLeadMs, signal);
  }
  if (signal.aborted) return;
  player.playSting(chime).catch(() => {});
  await sleep(chimeLeadMs, signal);
}

/** Resolves when the clip was played or stopped; true: it was heard to its end. */
export async function playLine(
  player: PlayerEngine,
  mode: AirMode,
  clip: Clip,
  language = 'en-US',
): Promise<boolean> {
  let completed = false;
  const onCompleted = () => {
    completed = true;
  };
  if (clip.kind === 'audio' && mode === 'anyapp') {
    const played = await audioFocus.playClip(clip.blob, { onCompleted }).catch(() => false);
    if (played) return completed;
  }
  const keepAlive =
    clip.kind === 'device' ? setInterval(() => player.markActivity(), keepAliveMs) : undefined;
  try {
    await playVoiceClip(clip, language, onCompleted);
  } finally {
    clearInterval(keepAlive);
  }
  return completed;
}

export function silence(player: PlayerEngine, mode: AirMode): void {
  player.stopVoice();
  stopDeviceSpeech();
  if (mode === 'anyapp') void audioFocus.stopClip();
}
