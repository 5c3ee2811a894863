import { base64Encode } from './base64';
import { audioPlugin } from './shell';

const clipExtensions: Record<string, string> = {
  'audio/wav': 'wav',
  'audio/x-wav': 'wav',
  'audio/wave': 'wav',
  'audio/ogg': 'ogg',
  'audio/opus': 'opus',
  'audio/aac': 'aac',
  'audio/mp4': 'm4a',
  'audio/x-m4a': 'm4a',
  'audio/webm': 'webm',
  'audio/flac': 'flac',
};

const clipExtension = (mime: string) =>
  clipExtensions[mime.toLowerCase().split(';')[0]?.trim() ?? ''] ?? 'mp3';

/** Raised by every clip started or stopped: an older clip no longer reports its end. */
let latestClip = 0;

const focusResult = async (asked?: Promise<{ result: string }>): Promise<string> => {
  if (!asked) return 'unsupported';
  return asked.then(
    ({ result }) => result,
    () => 'failed',
  );
};

/** The phone's say in who may play: other apps lower their sound, or pause for a call. */
export const audioFocus = {
  duck: () => focusResult(audioPlugin?.duck()),
  hold: () => focusResult(audioPlugin?.holdCallFocus()),

  async releaseHold(): Promise<void> {
    await audioPlugin?.releaseCallFocus().catch(() => {});
  },

  async release(): Promise<void> {
    await audioPlugin?.releaseFocus().catch(() => {});
  },

  /** False where the phone has no player of its own for clips. */
  async playClip(
    audio: Blob,
    options: { volume?: number; onCompleted?: () => void } = {},
  ): Promise<boolean> {
    if (!audioPlugin) return false;
    const own = ++latestClip;
    const base64 = base64Encode(new Uint8Array(await audio.arrayBuffer()));
    if (own !== latestClip) return true;
    await audioPlugin.playClip({
      base64,
      ext: clipExtension(audio.type),
      volume: options.volume ?? 1,
    });
    if (own === latestClip) options.onCompleted?.();
    return true;
  },

  async stopClip(): Promise<void> {
    latestClip++;
    await audioPlugin?.stopClip().catch(() => {});
  },
};
