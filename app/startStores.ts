import { watchLibrary } from '@/core/music';
import { findRoute } from './routes';
import { startSession } from './session';
import {
  startDesktopBridge,
  startPlayer,
  startProfile,
  startProviders,
  startSettings,
  startStations,
  watchHosts,
  watchStationFocus,
} from './stores';

const starters = [
  startProfile,
  startSettings,
  watchHosts,
  startStations,
  watchLibrary,
  startProviders,
  startPlayer,
  () => startSession({ welcomes: findRoute('/welcome').def.preload !== undefined }),
  startDesktopBridge,
  watchStationFocus,
];

let started = false;

/** Fills the stores, and keeps them filled for as long as the page lives. */
export function startStores(): void {
  if (started) return;
  started = true;
  for (const start of starters) void start();
}
