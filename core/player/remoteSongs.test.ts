/*
 * Checks how a ref splits into device and song, and how statuses, which sit in one module-wide map
 * that outlasts a test, expire, get pushed out and become words for the listener.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { aDevice, linkDevices } from '@/bench/devices';
import {
  deviceIdOfRef,
  remoteSongText,
  remoteStatus,
  setRemoteStatus,
  shortSongId,
} from './remoteSongs';

afterEach(() => {
  vi.useRealTimers();
  linkDevices();
});

test.each([
  ['abcdefghij/song/1', 'abcdefghij', 'abcdefgh/song/1'],
  ['/song', undefined, 'unknown'],
  ['song', undefined, 'unknown'],
])('the ref %s', (ref, device, short) => {
  expect([deviceIdOfRef(ref), shortSongId(ref)]).toEqual([device, short]);
});

test('what is said of a song follows its transfer for two minutes, then its device', () => {
  vi.useFakeTimers();
  expect(remoteSongText('lap/1')).toBe('Your other device is offline');
  linkDevices(undefined, aDevice('lap', { name: 'Laptop' }));
  setRemoteStatus('lap/1', 'failed', 'not_found');
  expect(remoteSongText('lap/1')).toBe('This song is not on Laptop any more');
  // One second past the 120 seconds a status counts, so the not_found code is ignored and the
  // words rest on the device being online.
  vi.advanceTimersByTime(121_000);
  expect(remoteSongText('lap/1')).toBe("Couldn't reach Laptop");
});

test('the 32 newest songs are known', () => {
  for (let n = 0; n < 32; n++) setRemoteStatus(`lap/${n}`, 'waiting');
  // Setting a status again moves its ref to the newest end, so the 33rd ref pushes out lap/1
  // instead of lap/0.
  setRemoteStatus('lap/0', 'streaming');
  setRemoteStatus('lap/new', 'waiting');
  expect(remoteStatus('lap/1')).toBeUndefined();
  expect(remoteStatus('lap/0')?.state).toBe('streaming');
});
