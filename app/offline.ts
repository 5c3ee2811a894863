import { isFetchingAhead } from '@/components';

type Page = Window & Pick<typeof globalThis, 'fetch'>;

/** When the page last reloaded for an update. */
const reloadedKey = 'tembrel:reloaded-for-update';
const reloadPauseMs = 60_000;

/**
 * After an update on the server, the parts of the old version are gone: a screen that was never
 * opened can't load. One reload brings the new version; a server that keeps failing gets no second.
 */
export function reloadOnChunkError(page: Page = window, now: () => number = Date.now): void {
  page.addEventListener('vite:preloadError', (event) => {
    // A reload stops the music. What was only fetched ahead is not worth that.
    if (isFetchingAhead()) return;
    // Without a network there is nothing newer, and perhaps not even this page.
    if (!page.navigator.onLine) return;
    const reload = () => page.location.reload();
    // Nothing keeps this page for a visit while its server is away, and the music would be gone too.
    if (!page.navigator.serviceWorker?.controller) {
      void serverAnswers(page).then((answers) => answers && mayReload() && reload());
      return;
    }
    if (!mayReload()) return;
    event.preventDefault();
    reload();
  });

  function mayReload(): boolean {
    try {
      const reloadedAt = Number(page.sessionStorage.getItem(reloadedKey));
      if (now() - reloadedAt < reloadPauseMs) return false;
      page.sessionStorage.setItem(reloadedKey, String(now()));
    } catch {
      // Without the store the pause can't be kept over a reload.
    }
    return true;
  }
}

const serverAnswers = ({ fetch, location }: Page): Promise<boolean> =>
  fetch(location.pathname, { method: 'HEAD', cache: 'no-store' }).then(
    ({ ok }) => ok,
    () => false,
  );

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
