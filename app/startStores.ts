import { startSession } from './session';
import {
  startDesktopBridge,
  startProfile,
  startProviders,
  startSettings,
  startStations,
  watchHosts,
} from './stores';

const starters = [
  startProfile,
  startSettings,
  watchHosts,
  startStations,
  startProviders,
  startSession,
  startDesktopBridge,
];

let started = false;

/** Fills the stores, and keeps them filled for as long as the page lives. */
export function startStores(): void {
  if (started) return;
  started = true;
  for (const start of starters) void start();
}
