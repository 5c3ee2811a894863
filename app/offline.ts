import { isFetchingAhead } from '@/components';

/** When the page last reloaded for an update. */
const reloadedKey = 'tembrel:reloaded-for-update';
const reloadPauseMs = 60_000;

/**
 * After an update on the server, the parts of the old version are gone: a screen that was never
 * opened can't load. One reload brings the new version; a server that keeps failing gets no second.
 */
export function reloadOnChunkError(page: Window = window, now: () => number = Date.now): void {
  page.addEventListener('vite:preloadError', (event) => {
    // A reload stops the music. What was only fetched ahead is not worth that.
    if (isFetchingAhead()) return;
    // Without a network there is nothing newer, and perhaps not even this page.
    if (!page.navigator.onLine) return;
    try {
      const reloadedAt = Number(page.sessionStorage.getItem(reloadedKey));
      if (now() - reloadedAt < reloadPauseMs) return;
      page.sessionStorage.setItem(reloadedKey, String(now()));
    } catch {
      // Without the store the pause can't be kept over a reload.
    }
    event.preventDefault();
    page.location.reload();
  });
}

/** Registers the worker that keeps the app for visits without a network. */
export function registerShellWorker(): void {
  // While developing, a worker would answer with yesterday's files.
  if (!import.meta.env.PROD || !('serviceWorker' in navigator)) return;
  window.addEventListener('load', () => {
    // Else a new version's list of files could come from the browser's cache.
    navigator.serviceWorker
      .register('/sw.js', { updateViaCache: 'none' })
      .catch((error) => console.warn('[tembrel] sw', error));
  });
}
