/*
 * Plays a rendered clip either on air or as a preview beside it. Device clips go to
 * `speakOnDevice` both ways; audio clips go to the player on air and to an audio element of their
 * own in a preview. `preview` holds that element so that it can be stopped, and each new preview
 * first stops the one before.
 */
import type { Host } from '@/core/db';
import { player } from '@/core/player';
import type { Clip } from '../types';
import { speakOnDevice, stopDeviceSpeech } from './deviceSpeech';
import { renderClip } from './renderClip';

const previewLines = [
  (name: string) =>
    `Hey, it's ${name}. You're listening to Tembrel, and this is what I sound like on air.`,
  (name: string) => `${name} here. Stick around, the next one is a good one.`,
  (name: string) => `This is ${name}. Thanks for tuning in, let's keep the music going.`,
];

/** On air: at the player's volume. `onCompleted` hears only of a clip that played to its end. */
export function playVoiceClip(
  clip: Clip,
  language: string,
  onCompleted?: () => void,
): Promise<void> {
  if (clip.kind === 'audio') return player.playVoice(clip.blob, onCompleted);
  // Read once as the line starts: a muted player gives a device line volume 0.
  const { volume, muted } = player.state;
  return speakOnDevice({ ...clip, lang: language, volume: muted ? 0 : volume, onCompleted });
}

let preview: HTMLAudioElement | undefined;

/** One at a time, beside whatever plays. Resolves when it ends or is stopped. */
export async function playVoicePreview(clip: Clip, language: string): Promise<void> {
  stopVoicePreview();
  if (clip.kind === 'device') return speakOnDevice({ ...clip, lang: language });
  const address = URL.createObjectURL(clip.blob);
  const element = new Audio(address);
  preview = element;
  try {
    await new Promise<void>((resolve, reject) => {
      // A stopped preview fires `pause` and not `ended`; without this the promise would stay open
      // and the address would not be revoked.
      element.onended = element.onpause = () => resolve();
      element.onerror = () => reject(new Error('This device could not play the voice'));
      element.play().catch(reject);
    });
  } finally {
    URL.revokeObjectURL(address);
    // A newer preview may already hold the variable, and clearing it then would leave that one
    // impossible to stop.
    if (preview === element) preview = undefined;
  }
}

export function stopVoicePreview(): void {
  preview?.pause();
  preview = undefined;
  stopDeviceSpeech();
}

export async function previewHostVoice(
  host: Host,
  text?: string,
  stationId?: string,
  signal?: AbortSignal,
): Promise<void> {
  const line = previewLines[Math.floor(Math.random() * previewLines.length)];
  const clip = await renderClip(host, text || (line?.(host.name) ?? ''), {
    ...(stationId && { stationId }),
    ...(signal && { signal }),
  });
  // The signal may abort while the clip renders; the preview then ends without sound or error.
  if (!signal?.aborted) await playVoicePreview(clip, host.language);
}
