/*
 * Checks who owns the device's single voice, with the speaking itself mocked. Lines on air and
 * previews share it, so the tests start one, try to interrupt it and count the calls that reach
 * the device.
 */
import { expect, test, vi } from 'vitest';
import { player } from '@/core/player';
import { speakOnDevice, stopDeviceSpeech } from './deviceSpeech';
import { playVoiceClip, playVoicePreview, stopVoicePreview } from './playClip';

// A line stays unfinished until stopDeviceSpeech is called, so each test decides when it ends.
// Every new line replaces finish, so a stop ends the latest one.
vi.mock('./deviceSpeech', () => {
  let finish = () => {};
  return {
    speakOnDevice: vi.fn(() => new Promise<void>((resolve) => (finish = resolve))),
    stopDeviceSpeech: vi.fn(() => finish()),
  };
});

const clip = { kind: 'device', text: 'Hello', voiceId: '', rate: 1, pitch: 1 } as const;

test('no preview takes the device’s voice from who is on air', async () => {
  const line = playVoiceClip(clip, 'en');
  await expect(playVoicePreview(clip, 'en')).rejects.toThrow('on the mic');
  stopVoicePreview();
  // The line belongs to the air, so stopping previews must leave it alone.
  expect(stopDeviceSpeech).not.toHaveBeenCalled();

  stopDeviceSpeech();
  await line;
  const preview = playVoicePreview(clip, 'en');
  stopVoicePreview();
  await preview;
  // The line on air and the second preview; the refused one never got to the device.
  expect(speakOnDevice).toHaveBeenCalledTimes(2);
});

test('a mute is heard at once, also by the device’s voice', async () => {
  const line = playVoiceClip(clip, 'en');
  vi.mocked(stopDeviceSpeech).mockClear();
  player.setMuted(true);
  expect(stopDeviceSpeech).toHaveBeenCalledTimes(1);
  await line;
  // What is said unheard meanwhile takes its time.
  const unheard = playVoiceClip(clip, 'en');
  // Still muted, so this line began at loudness 0 and there is nothing left to silence: the count
  // stays at one.
  player.setVolume(0);
  expect(stopDeviceSpeech).toHaveBeenCalledTimes(1);
  stopDeviceSpeech();
  await unheard;
});
