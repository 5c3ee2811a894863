import type { Clip } from '../types';

const lineMs = 3000;

/** The hosts' voice in a test: every line takes three seconds. */
export const speech = {
  said: [] as string[],
  /** The device refuses to speak. */
  broken: false,
  stop: () => {},
};

export const silentVoice = {
  async playVoiceClip(clip: Clip, _language: string, onCompleted?: () => void): Promise<void> {
    if (speech.broken) throw new Error('This device could not speak (synthesis-failed)');
    speech.said.push(clip.kind === 'device' ? clip.text : await clip.blob.text());
    await new Promise<void>((resolve) => {
      const timer = setTimeout(() => {
        onCompleted?.();
        resolve();
      }, lineMs);
      speech.stop = () => {
        clearTimeout(timer);
        resolve();
      };
    });
  },
  stopDeviceSpeech: () => speech.stop(),
};
