import { isDeviceOnline, linkedDeviceName } from '@/core/server';

/**
 * What every playback path knows of songs on the listener's other devices, whose refs read
 * "<deviceId>/<songId>": how each song is doing, and the words for it.
 */

export type RemoteSongState = 'waiting' | 'streaming' | 'slow' | 'retrying' | 'failed';

export interface RemoteSongStatus {
  state: RemoteSongState;
  at: number;
  /** Why it is tried again, or failed. */
  code?: string;
}

type StatusListener = (ref: string, status: RemoteSongStatus) => void;

const maxStatuses = 32;
const statusAgeMs = 120_000;

let writeLog: ((text: string) => void) | undefined;
const statuses = new Map<string, RemoteSongStatus>();
const listeners = new Set<StatusListener>();

export function setDevicesLogger(log?: (text: string) => void): void {
  writeLog = log;
}

export function logDevices(text: string): void {
  try {
    if (writeLog) writeLog(text);
    else console.warn(`[tembrel] devices: ${text}`);
  } catch {
    // A log that fails must not stop the music.
  }
}

export function deviceIdOfRef(ref: string): string | undefined {
  const slash = ref.indexOf('/');
  return slash > 0 ? ref.slice(0, slash) : undefined;
}

export function shortSongId(ref: string): string {
  const deviceId = deviceIdOfRef(ref);
  return deviceId ? `${deviceId.slice(0, 8)}${ref.slice(deviceId.length)}` : 'unknown';
}

export function isRemoteDeviceAvailable(ref: string): boolean {
  const deviceId = deviceIdOfRef(ref);
  return deviceId !== undefined && isDeviceOnline(deviceId);
}

export const deviceNameOfRef = (ref: string): string =>
  linkedDeviceName(deviceIdOfRef(ref) ?? '') || 'Your other device';

export const deviceOfflineText = (ref: string): string => `${deviceNameOfRef(ref)} is offline`;

export const songOnOfflineDeviceText = (deviceName: string): string =>
  `That one is on ${deviceName}, which is offline right now.`;

export const unreachableText = (ref: string): string => `Couldn't reach ${deviceNameOfRef(ref)}`;

const slowReadText = (ref: string): string =>
  `${deviceNameOfRef(ref)} took too long to read this song from its music folder`;

export function remoteErrorText(ref: string, code?: string): string {
  const device = deviceNameOfRef(ref);
  switch (code) {
    case 'offline':
      return deviceOfflineText(ref);
    case 'not_found':
      return `This song is not on ${device} any more`;
    case 'not_sharing':
      return `${device} is not sharing its music right now`;
    case 'busy':
      return `${device} is sending too many songs at once right now`;
    case 'slow_read':
    case 'read_timeout':
      return slowReadText(ref);
    case 'read_failed':
    case 'bad_range':
      return `${device} could not read this song`;
    default:
      return isRemoteDeviceAvailable(ref) ? unreachableText(ref) : deviceOfflineText(ref);
  }
}

/** What to say of a remote song that does not play, from how its transfer went. */
export function remoteSongText(ref: string): string {
  const status = remoteStatus(ref);
  if (status?.state === 'slow') return slowReadText(ref);
  return remoteErrorText(ref, status?.state === 'failed' ? status.code : undefined);
}

export function setRemoteStatus(ref: string, state: RemoteSongState, code?: string): void {
  const status = { state, at: Date.now(), ...(code !== undefined && { code }) };
  statuses.delete(ref);
  statuses.set(ref, status);
  for (const oldest of statuses.keys()) {
    if (statuses.size <= maxStatuses) break;
    statuses.delete(oldest);
  }
  for (const listener of [...listeners]) {
    try {
      listener(ref, status);
    } catch {
      // One listener's fault is not the transfer's.
    }
  }
}

export function remoteStatus(ref: string): RemoteSongStatus | undefined {
  const status = statuses.get(ref);
  return status && Date.now() - status.at <= statusAgeMs ? status : undefined;
}

/** Failures that all songs of a device share. */
const lostCodes = ['offline', 'no_hub', 'unreachable', 'no_answer', 'link_lost', 'not_sharing'];

/** The devices of which the last song that was asked for could not be had. */
export function lostDevices(): Set<string> {
  const lost = new Set<string>();
  for (const [ref, { code = '', at }] of statuses) {
    const device = deviceIdOfRef(ref) ?? '';
    if (lostCodes.includes(code) && Date.now() - at <= statusAgeMs) lost.add(device);
    else lost.delete(device);
  }
  return lost;
}

export function clearRemoteStatus(ref: string): void {
  statuses.delete(ref);
}

export function onRemoteStatus(listener: StatusListener): () => void {
  listeners.add(listener);
  return () => {
    listeners.delete(listener);
  };
}

/** The other device is at work, so waiting makes sense. */
export const isRemoteBusy = (status?: RemoteSongStatus): boolean =>
  status?.state === 'slow' || status?.state === 'streaming';
