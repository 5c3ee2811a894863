import type { Track } from '@/core/db';
import { PlaybackError } from './errors';
import {
  isRemoteBusy,
  logDevices,
  onRemoteStatus,
  remoteSongText,
  remoteStatus,
  shortSongId,
} from './remoteSongs';

const metadataMs = 20_000;
/** A song that another device is reading may take longer, up to this. */
const remoteMetadataMs = 45_000;

export function createAudioElement(): HTMLAudioElement {
  const element = new Audio();
  element.preload = 'auto';
  element.setAttribute('playsinline', '');
  return element;
}

/** Without an address the browser lets go of the sound's data and its connection. */
export function releaseElement(element: HTMLMediaElement | undefined): void {
  if (!element) return;
  element.pause();
  if (!element.hasAttribute('src')) return;
  element.removeAttribute('src');
  element.load();
}

const stationAnswersMs = 8000;

/** Resolves when a station sends sound. Only a player may ask any station: pages may not read them. */
export async function findStation(address: string): Promise<void> {
  const element = createAudioElement();
  try {
    await new Promise((resolve, reject) => {
      element.onloadedmetadata = resolve;
      element.onerror = reject;
      setTimeout(reject, stationAnswersMs);
      element.src = address;
    });
  } finally {
    releaseElement(element);
  }
}

/** Resolves when the browser can play a file that is here. */
export async function openFile(address: string, track: Track): Promise<void> {
  const element = createAudioElement();
  element.preload = 'metadata';
  try {
    element.src = address;
    await waitForMetadata(element, track, new AbortController().signal);
  } finally {
    releaseElement(element);
  }
}

const faults: Record<number, string> = {
  2: 'could not be loaded (network error)',
  3: 'could not be decoded',
  4: 'is in a format this browser cannot play',
};

export const stationLostText = ({ title }: Track): string => `"${title}" could not be reached`;

export function mediaErrorText(
  error: Pick<MediaError, 'code' | 'message'> | null,
  track?: Track,
): string {
  const { code, message = '' } = error ?? {};
  if (track?.source === 'remote' && code !== 3) return remoteSongText(track.ref);
  // An address that nobody answers at has an unknown format too; only then nothing was decoded.
  if (track?.source === 'stream' && !/DEMUXER|DECODER/.test(message)) return stationLostText(track);
  const song = track ? `"${track.title}"` : 'This song';
  return `${song} ${faults[code ?? 0] ?? 'could not be played'}`;
}

/** Resolves when the element knows what it plays; ends early, with the signal's reason. */
export function waitForMetadata(
  element: Pick<
    HTMLMediaElement,
    'readyState' | 'error' | 'addEventListener' | 'removeEventListener'
  >,
  track: Track,
  signal: AbortSignal,
): Promise<void> {
  if (signal.aborted) return Promise.reject(signal.reason);
  if (element.readyState >= 1) return Promise.resolve();
  const remote = track.source === 'remote' ? track : undefined;
  const start = Date.now();

  return new Promise((resolve, reject) => {
    let timer: ReturnType<typeof setTimeout> | undefined;
    const finish = (error?: unknown) => {
      clearTimeout(timer);
      stopFollowing?.();
      element.removeEventListener('loadedmetadata', loaded);
      element.removeEventListener('error', failed);
      signal.removeEventListener('abort', replaced);
      if (error === undefined) resolve();
      else reject(error);
    };
    const loaded = () => finish();
    const failed = () => {
      const text = mediaErrorText(element.error, track.source === 'stream' ? track : remote);
      const code = element.error?.code;
      // The file is here, so no later try will find the browser of another mind.
      const refused = track.source === 'local' && (code === 3 || code === 4);
      finish(refused ? new PlaybackError(text, 'unplayable', code) : new Error(text));
    };
    const replaced = () => finish(signal.reason);
    const giveUp = () => {
      // A station may play without ever telling what it sends.
      if (track.source === 'stream') finish();
      else if (!remote) finish(new Error('The song took too long to load'));
      else {
        const status = remoteStatus(remote.ref);
        const words = status
          ? [status.state, status.code].filter(Boolean).join(' ')
          : 'no answer yet';
        logDevices(
          `remote song ${shortSongId(remote.ref)} gave up at the player after ${Date.now() - start} ms (${words})`,
        );
        finish(new Error(remoteSongText(remote.ref)));
      }
    };
    const wait = (ms: number) => {
      clearTimeout(timer);
      timer = setTimeout(giveUp, Math.max(0, ms));
    };

    const stopFollowing =
      remote &&
      onRemoteStatus((ref, status) => {
        if (ref !== remote.ref || !isRemoteBusy(status)) return;
        wait(Math.min(metadataMs, start + remoteMetadataMs - Date.now()));
      });
    element.addEventListener('loadedmetadata', loaded);
    element.addEventListener('error', failed);
    signal.addEventListener('abort', replaced);
    wait(metadataMs);
  });
}
