/*
 * Turns the reference of a remote track into an address to play from. The reference is parsed
 * first, then the link to its device is made sure of, and after that an address is asked for.
 * Where no streaming address exists, the whole song is downloaded and the download's address is
 * used. A device that can't be reached or a download that fails ends in a DeviceOfflineError or in
 * a PlaybackError of kind 'failed', with a text for the listener.
 */
import type { Track } from '@/core/db';
import { parseRemoteRef } from '@/core/music';
import {
  DeviceOfflineError,
  deviceNameOfRef,
  deviceOfflineText,
  logDevices,
  PlaybackError,
  remoteErrorText,
  setRemoteStatus,
  shortSongId,
  unreachableText,
} from '@/core/player';
import type { LinkOpener } from '../links/deviceLinks';
import { LinkError } from '../links/linkError';
import type { LinkHub } from '../links/types';
import { waitUntilOnline } from '../links/waitUntilOnline';
import type { RemoteSongs } from './remoteSongs';
import { remoteSongAddress } from './songAddress';
import { maxWholeSongBytes, WholeSongError } from './wholeSongs';

export interface SongRoads {
  hub: LinkHub;
  links: LinkOpener;
  songs: RemoteSongs;
}

const failed = (message: string) => new PlaybackError(message, 'failed');

/** The address a song of another device plays from; without roads, this device is not linked. */
export async function remoteSongUrl(
  { ref, title }: Pick<Track, 'ref' | 'title'>,
  roads: SongRoads | undefined,
): Promise<string> {
  const song = parseRemoteRef(ref);
  if (!song) throw failed(`"${title}" is not on one of your devices`);
  const device = deviceNameOfRef(ref);
  if (!roads) {
    throw failed(`Connect this device in Settings, Your devices, to play music from ${device}`);
  }
  await reach(ref, song.deviceId, roads);
  const address = await remoteSongAddress(song);
  // An undefined address leads to the download; a rejection of remoteSongAddress passes to the
  // caller as it is.
  return address ?? roads.songs.whole.download(ref).catch((error) => throwWholeSongError(error));

  function throwWholeSongError(error: unknown): never {
    // An error of another class has no code and falls to the default case.
    const code = error instanceof WholeSongError ? error.code : undefined;
    switch (code) {
      case 'offline':
        throw new DeviceOfflineError(deviceOfflineText(ref));
      case 'aborted':
        throw failed(`"${title}" stopped loading`);
      case 'too_big': {
        // Counts in units of 1,048,576 bytes and rounds, so a limit of 1,572,864 bytes would read
        // as 2 MB.
        const limit = Math.round(maxWholeSongBytes / 1_048_576);
        throw failed(
          `"${title}" is too big to play in this browser (over ${limit} MB). The Tembrel app plays it, or open Tembrel at its https address.`,
        );
      }
      case 'not_found':
        throw failed(`"${title}" is not on ${device} any more`);
      default:
        throw failed(remoteErrorText(ref, code));
    }
  }
}

/** Makes sure of the link before the player asks for the song, so that a failure has its reason. */
async function reach(ref: string, deviceId: string, { hub, links }: SongRoads): Promise<void> {
  const askedAt = Date.now();
  // Sets the song's status and logs the time since reach began, before the error is thrown.
  const note = (code: string, more: (ms: number) => string) => {
    setRemoteStatus(ref, 'failed', code);
    logDevices(`remote song ${shortSongId(ref)} failed: ${code} (${more(Date.now() - askedAt)})`);
  };
  // A link that already stands is enough, even while the hub does not show the device as online.
  if (!(await waitUntilOnline(hub, () => hub.online(deviceId) || links.hasLink(deviceId)))) {
    const state = hub.connected ? 'connected' : 'not connected';
    note('offline', (ms) => `hub ${state}, waited ${ms} ms`);
    // It may be this device that is cut off; then the songs stay in the queue for their next turn.
    if (!hub.connected) throw failed(unreachableText(ref));
    throw new DeviceOfflineError(deviceOfflineText(ref));
  }
  try {
    await links.ensure(deviceId);
  } catch (error) {
    const code = error instanceof LinkError ? error.code : 'unreachable';
    note(code, (ms) => `no link after ${ms} ms`);
    if (code === 'offline') throw new DeviceOfflineError(deviceOfflineText(ref));
    // A device that does not share keeps its own text; the other codes left here read as
    // unreachable.
    throw failed(code === 'not_sharing' ? remoteErrorText(ref, code) : unreachableText(ref));
  }
}
