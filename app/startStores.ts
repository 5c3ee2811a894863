/*
 * Runs a fixed list of start functions in order, once per page load, without waiting for one
 * before calling the next.
 */
import { watchLibrary } from '@/core/music';
import { listenSpotifyDeepLinks } from '@/core/services';
import {
  playInOneTab,
  startDesktopBridge,
  startMusicFolders,
  startPlayer,
  startProfile,
  startProviders,
  startSettings,
  startStations,
  startYourList,
  watchHosts,
  watchStationFocus,
} from '@/stores';
import { startSession } from './session';

const starters = [
  startProfile,
  startSettings,
  watchHosts,
  startStations,
  watchLibrary,
  startProviders,
  startPlayer,
  playInOneTab,
  startSession,
  listenSpotifyDeepLinks,
  startDesktopBridge,
  startMusicFolders,
  startYourList,
  watchStationFocus,
];

/**
 * Set before the loop runs, so a second call, even from inside a starter, does nothing.
 */
let started = false;

/** Fills the stores, and keeps them filled for as long as the page lives. */
export function startStores(): void {
  if (started) return;
  started = true;
  for (const start of starters) void start();
}
