import type { Clip } from '@/core/voice';

const lineMs = 3000;

/** The hosts' voice in a test: every line takes three seconds. */
export const speech = {
  said: [] as string[],
  /** The device refuses to speak. */
  broken: false,
  /** What the hosts' voices sent is no sound. */
  noRecordings: false,
  stop: () => {},
};

export const silentVoice = {
  async playVoiceClip(clip: Clip, _language: string, onCompleted?: () => void): Promise<void> {
    if (speech.broken) throw new Error('This device could not speak (synthesis-failed)');
    if (speech.noRecordings && clip.kind === 'audio') throw new Error('No sound');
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
