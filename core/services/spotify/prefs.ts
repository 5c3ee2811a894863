/*
 * Keeps the Spotify preferences under one key of the app's store, with "auto" as the mode until
 * something is saved.
 */
import { changeKv, getKv } from '@/core/db';

export interface SpotifyPrefs {
  mode: 'auto' | 'browser' | 'connect';
  /** The preferred device, and its name for the settings page. */
  deviceId?: string;
  deviceName?: string;
}

const prefsKey = 'spotify:prefs';
const defaults: SpotifyPrefs = { mode: 'auto' };

export const spotifyPrefs = async (): Promise<SpotifyPrefs> =>
  (await getKv<SpotifyPrefs>(prefsKey))?.value ?? defaults;

/**
 * Fields missing from the patch keep their stored value; one given as undefined overwrites it.
 */
export const setSpotifyPrefs = (patch: Partial<SpotifyPrefs>): Promise<SpotifyPrefs> =>
  changeKv<SpotifyPrefs>(prefsKey, (stored = defaults) => ({ ...stored, ...patch }));
