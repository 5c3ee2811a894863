import type { Host } from '@/core/db';
import { player } from '@/core/player';
import type { Clip } from './clip';
import { type DeviceLine, speakOnDevice, stopDeviceSpeech } from './deviceSpeech';
import { renderClip } from './renderClip';

const previewLines = [
  (name: string) =>
    `Hey, it's ${name}. You're listening to Tembrel, and this is what I sound like on air.`,
  (name: string) => `${name} here. Stick around, the next one is a good one.`,
  (name: string) => `This is ${name}. Thanks for tuning in, let's keep the music going.`,
];

/** On air: at the player's volume. `onCompleted` hears only of a clip that played to its end. */
export async function playVoiceClip(
  clip: Clip,
  language: string,
  onCompleted?: () => void,
): Promise<void> {
  if (clip.kind === 'audio') return player.playVoice(clip.blob, onCompleted);
  const loudness = () => (player.state.muted ? 0 : player.state.volume);
  const volume = loudness();
  // A device can't turn down what it is saying.
  const unwatch = player.on('state', () => {
    if (volume > 0 && loudness() === 0) stopDeviceSpeech();
  });
  try {
    await speakFor('air', { ...clip, lang: language, volume, onCompleted });
  } finally {
    unwatch();
  }
}

/** Whose line the device speaks. It has one voice, which belongs to the air first. */
let speaking: { by: 'air' | 'preview' } | undefined;

async function speakFor(by: 'air' | 'preview', line: DeviceLine): Promise<void> {
  const own = { by };
  speaking = own;
  try {
    await speakOnDevice(line);
  } finally {
    if (speaking === own) speaking = undefined;
  }
}

let preview: HTMLAudioElement | undefined;

/** One at a time, beside whatever plays. Resolves when it ends or is stopped. */
export async function playVoicePreview(clip: Clip, language: string): Promise<void> {
  stopVoicePreview();
  if (clip.kind === 'device') {
    if (speaking?.by === 'air')
      throw new Error('Your hosts are on the mic with this voice. Try again when the music plays.');
    return speakFor('preview', { ...clip, lang: language });
  }
  const address = URL.createObjectURL(clip.blob);
  const element = new Audio(address);
  preview = element;
  try {
    await new Promise<void>((resolve, reject) => {
      element.onended = element.onpause = () => resolve();
      element.onerror = () => reject(new Error('This device could not play the voice'));
      element.play().catch(reject);
    });
  } finally {
    URL.revokeObjectURL(address);
    if (preview === element) preview = undefined;
  }
}

export function stopVoicePreview(): void {
  preview?.pause();
  preview = undefined;
  if (speaking?.by === 'preview') stopDeviceSpeech();
}

export async function previewHostVoice(
  host: Host,
  text?: string,
  stationId?: string,
  signal?: AbortSignal,
): Promise<void> {
  const line = previewLines[Math.floor(Math.random() * previewLines.length)];
  const clip = await renderClip(host, text || (line?.(host.name) ?? ''), { stationId, signal });
  if (!signal?.aborted) await playVoicePreview(clip, host.language);
}
