/*
 * Stands in for YouTube on two sides: routes that answer for the listener's playlists and videos,
 * and a script that takes the place of the iframe API in the browser. The routes read the shared
 * `BenchYouTube` at each request, so a change made in place shows in the next answer. Whichever
 * playlist is asked for, the same videos come back.
 */
import type { BrowserContext } from 'playwright-core';
import type { YouTubePage, YouTubePlaylist, YouTubeVideo } from '@/core/server';
import { installYouTube, type YouTubeOptions } from './page/youTube';
import { type Routes, refusal } from './peer';
import { type BenchUser, scopesOf, type Users } from './users';

/** What the listener has on YouTube; a test changes it in place. */
export class BenchYouTube {
  playlists: YouTubePlaylist[] = [{ id: 'PL1', title: 'Night drive', count: 3 }];
  videos: YouTubeVideo[] = [
    video('vid-a', 'Dusk - Harbor Lights (Official Video)', 'DuskVEVO'),
    video('vid-b', 'Foghorn [Lyrics]', 'Dusk - Topic'),
    video('vid-c', 'Dusk – Low Tide', 'Dusk'),
  ];
  left: YouTubePage['left'];
}

/**
 * The fifth character of the id picks the thumbnail's hue, so ids need at least five: `vid-a`
 * gives 97 * 50 % 360 = 170, `vid-b` 220.
 */
const video = (videoId: string, title: string, channel: string): YouTubeVideo => ({
  videoId,
  title,
  channel,
  durationMs: 40_000,
  thumbnail: `data:image/svg+xml,${encodeURIComponent(`<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 16 9"><rect width="16" height="9" fill="hsl(${(videoId.charCodeAt(4) * 50) % 360} 50% 40%)"/></svg>`)}`,
});

/** The account server's way to YouTube, for who is signed in. */
export function youTubeRoutes(users: Users, youTube: BenchYouTube): Routes {
  // Takes a function, not a value, so the data is read when the request comes. Being signed in
  // without the `youtube` scope gives 403; not being signed in gives 401 from `users.only`.
  const allowed = (json: () => object) => (_: unknown, user: BenchUser) =>
    scopesOf(user).includes('youtube')
      ? { json: json() }
      : refusal(403, 'youtube_not_connected', 'YouTube is not connected');
  return users.only({
    'GET /api/google/status': (_, user) => {
      // Not wrapped in `allowed`, so a user without any scope gets `connected: false` instead of a
      // refusal.
      const scopes = scopesOf(user);
      const names = scopes.map((scope) => `https://www.googleapis.com/auth/${scope}.readonly`);
      return { json: { connected: scopes.length > 0, email: user.email, scopes: names } };
    },
    'GET /api/google/youtube/playlists': allowed(() => ({ playlists: youTube.playlists })),
    'GET /api/google/youtube/playlist/:id': allowed(() => ({
      items: youTube.videos,
      total: youTube.videos.length,
      left: youTube.left,
    })),
    'GET /api/google/youtube/search': allowed(() => ({ items: youTube.videos.slice(0, 1) })),
  });
}

/** Answers for YouTube's own script: `before: (_, context) => withYouTube(context)`. */
export async function withYouTube(
  context: BrowserContext,
  { seconds = 40, errors = {} }: Partial<YouTubeOptions> = {},
): Promise<void> {
  const script = `(${installYouTube})(${JSON.stringify({ seconds, errors })});`;
  await context.route('https://www.youtube.com/iframe_api', (route) =>
    route.fulfill({ contentType: 'text/javascript', body: script }),
  );
}
