import { PlayerEngine } from './engine';

/** The app's one player. */
export const player = new PlayerEngine();

declare global {
  interface Window {
    /** For a look inside from the browser's console, and for tests. */
    __tembrel?: Record<string, unknown>;
  }
}

if (typeof window !== 'undefined') {
  window.__tembrel = { ...window.__tembrel, player };
}
