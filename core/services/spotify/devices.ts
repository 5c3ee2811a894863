/*
 * Lists the Spotify devices that accept commands and picks the one to play on, asking Spotify
 * afresh for each choice.
 */
import { type SpotifyApi, spotifyApi } from './api';
import { SpotifyApiError } from './errors';

export interface SpotifyDevice {
  id: string;
  name: string;
  type?: string;
  is_active?: boolean;
  is_restricted?: boolean;
  supports_volume?: boolean;
}

interface DevicesAnswer {
  devices?: (Omit<SpotifyDevice, 'id'> & { id?: string | null })[];
}

/** The listener's devices that can be told what to play. */
export async function spotifyDevices(api: SpotifyApi = spotifyApi): Promise<SpotifyDevice[]> {
  const answer = await api<DevicesAnswer>('/me/player/devices');
  return (answer?.devices ?? []).filter(
    (device): device is SpotifyDevice => Boolean(device.id) && !device.is_restricted,
  );
}

export async function chooseSpotifyDevice(
  api: SpotifyApi,
  preferredId?: string,
): Promise<SpotifyDevice> {
  const devices = await spotifyDevices(api);
  // A preferred device that is switched off or restricted is not in the list, so the choice falls
  // to the active one, then to the first.
  const device =
    devices.find(({ id }) => id === preferredId) ??
    devices.find(({ is_active }) => is_active) ??
    devices[0];
  if (device) return device;
  // The status matches that of a vanished device, so callers that retry on 404 must tell the two
  // apart.
  throw new SpotifyApiError(
    'No Spotify device found. Open Spotify on your phone or computer, then press play.',
    404,
    'NO_ACTIVE_DEVICE',
  );
}
