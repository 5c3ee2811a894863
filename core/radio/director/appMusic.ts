import { type AppMusicRequest, appSongRequest, handleFocusRequest } from '../music';
import { refreshQueue } from './queue';
import type { Show } from './show';

/** What the listener's AI app wants to hear, done before the break that tells of it. */
export async function appMusicRequest(show: Show): Promise<AppMusicRequest | undefined> {
  if (show.music !== 'own') return undefined;
  show.changesBeforeBreak = true;
  try {
    const request = await appSongRequest(show.current?.id, (words) =>
      handleFocusRequest(words, show.station, { from: 'app', intent: true }),
    );
    if (request?.focus) await refreshQueue(show).catch(() => {});
    return request;
  } finally {
    show.changesBeforeBreak = false;
  }
}
