/*
 * Loads Spotify's browser player script on demand and returns its constructor, next to types for
 * the part of that player's interface used here. loadSpotifySdk looks for the global class, loads
 * the script only when the class is absent, then looks again, so a refused load and a script that
 * leaves no class both end in an 'unsupported' error. spotifySdkSupported judges the page and
 * browser without loading anything.
 */
import { isNative } from '@/core/platform';
import { errorMessage } from '@/core/text';
import { loadScript } from '../shared/outsidePlayer';
import { SpotifySdkError } from './errors';

const sdkUrl = 'https://sdk.scdn.co/spotify-player.js';
const loadMs = 20_000;

export interface SdkTrack {
  uri: string;
  /**
   * Set when Spotify plays a substitute for the track that was asked for; its uri is then the
   * requested one.
   */
  linked_from?: { uri?: string | null } | null;
}

export interface SdkState {
  paused: boolean;
  position: number;
  duration: number;
  track_window: { current_track?: SdkTrack | null; previous_tracks?: SdkTrack[] };
}

export interface SdkEvents {
  ready: { device_id: string };
  not_ready: { device_id: string };
  account_error: { message: string };
  initialization_error: { message: string };
  authentication_error: { message: string };
  playback_error: { message: string };
  player_state_changed: SdkState | null;
}

/** What is used of Spotify's own player. */
export interface SdkPlayer {
  addListener<E extends keyof SdkEvents>(event: E, handler: (news: SdkEvents[E]) => void): unknown;
  connect(): Promise<boolean>;
  disconnect?(): void;
  activateElement?(): Promise<void>;
  resume(): Promise<void>;
  pause(): Promise<void>;
  seek(ms: number): Promise<void>;
  setVolume(level: number): Promise<void>;
  getCurrentState(): Promise<SdkState | null>;
}

export type SdkPlayerClass = new (options: {
  name: string;
  volume: number;
  getOAuthToken(use: (token: string) => void): void;
}) => SdkPlayer;

/**
 * Reads the global afresh on each call, because the script sets it only once it has run.
 */
const sdkClass = () => (globalThis as { Spotify?: { Player?: SdkPlayerClass } }).Spotify?.Player;

export async function loadSpotifySdk(): Promise<SdkPlayerClass> {
  if (!sdkClass()) {
    // Content blockers refuse it, and the listener's devices play all the same.
    await loadScript(sdkUrl, loadMs, 'onSpotifyWebPlaybackSDKReady').catch((error) => {
      throw new SpotifySdkError(errorMessage(error), 'unsupported');
    });
  }
  const Player = sdkClass();
  if (!Player) throw new SpotifySdkError('Spotify player did not load.', 'unsupported');
  return Player;
}

/** Whether this page can play Spotify itself. */
export const spotifySdkSupported = (): boolean =>
  !isNative &&
  globalThis.isSecureContext &&
  !/Android|iPhone|iPad|iPod|Mobile/i.test(navigator.userAgent) &&
  'requestMediaKeySystemAccess' in navigator;
