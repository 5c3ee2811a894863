import type { PlayerAdapter } from '@/core/player';
import { ensureScoutHost, ensureVideoHost, setVideoHostActive } from './videoHost';
import { needsScreenByDefault } from './videoWindow';

/** What plays YouTube's songs, with their video where the listener sees it. */
export async function youTubeAdapter(): Promise<PlayerAdapter> {
  const { YouTubeAdapter } = await import('@/core/services/youtube/adapter');
  return new YouTubeAdapter({
    mount: ensureVideoHost,
    scoutMount: ensureScoutHost,
    setActive: setVideoHostActive,
    controls: needsScreenByDefault,
  });
}
