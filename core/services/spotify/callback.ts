import { isDesktop, isNative, onDeepLink, plugin } from '@/core/platform';

const link = /^[a-z][a-z\d+.-]*:\/\/spotify(?:[/?#]|$)/i;

/** The screen that finishes the sign-in, with what Spotify sent along. */
function returnRoute(search: string): string {
  const given = new URLSearchParams(search);
  const kept = new URLSearchParams();
  for (const name of ['code', 'state', 'error']) {
    const value = given.get(name);
    if (value) kept.set(name, value);
  }
  return `#/services/spotify/callback?${kept}`;
}

/** Spotify returns to a plain address, since it takes none with a "#". */
export function rewriteSpotifyCallback(): boolean {
  const prefix = /^(.*\/)spotify\/callback\/?$/.exec(location.pathname)?.[1];
  if (prefix === undefined) return false;
  history.replaceState(history.state, '', prefix + returnRoute(location.search));
  window.dispatchEvent(new HashChangeEvent('hashchange'));
  return true;
}

/** On the phone Spotify returns by a link of the app; on the desktop the browser hands it on so. */
export function listenSpotifyDeepLinks(): void {
  if (!isNative && !isDesktop) return;
  onDeepLink((address) => {
    if (!link.test(address)) return;
    plugin('Browser')
      ?.close()
      .catch(() => {});
    location.hash = returnRoute(/\?([^#]*)/.exec(address)?.[1] ?? '');
  });
}
