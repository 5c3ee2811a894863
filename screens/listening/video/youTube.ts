import { YouTubeAdapter } from '@/core/services/youtube/adapter';
import { ensureScoutHost, ensureVideoHost, setVideoHostActive } from './videoHost';
import { needsScreenByDefault } from './videoWindow';

/** Plays YouTube's songs, with their video where the listener sees it. */
export const youTube = new YouTubeAdapter({
  mount: ensureVideoHost,
  scoutMount: ensureScoutHost,
  setActive: setVideoHostActive,
  controls: needsScreenByDefault,
});
