import { onDeepLink, readAppLink } from '@/core/platform';

let listening = false;

/**
 * Ends a connect that comes back by an app link. `wait` runs before the code is sent: at a start by
 * link the session is still being restored.
 */
export function listenNotionLinks(wait: () => Promise<unknown>): void {
  if (listening) return;
  listening = true;
  onDeepLink((link) => {
    if (readAppLink(link)?.target !== 'notion') return;
    // Hardly any start comes by such a link: the client isn't part of the first load.
    import('./notion')
      .then(({ finishNotionLink }) => finishNotionLink(link, wait))
      .catch((error) => console.warn('[tembrel] notion link', error));
  });
}
