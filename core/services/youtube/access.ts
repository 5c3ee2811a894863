/*
 * Gets a listener's YouTube playlists, videos and search results through the account server. These
 * requests pass through asked(), which first checks that a server and its Google sign-in are
 * there, and refuses the answer when the signed-in user changed meanwhile. What goes wrong on the
 * way becomes a YouTubeAccessError with a kind and a sentence. youTubeStatus returns that as a
 * state, while the functions that fetch throw it.
 */
import { auth } from '@/core/account';
import {
  ApiError,
  googleApi,
  googleYouTubeApi,
  isOfflineError,
  serverClient,
  type YouTubeItem,
  type YouTubePlaylist,
  type YouTubeVideo,
} from '@/core/server';
import { errorMessage } from '@/core/text';

/**
 * What the listener can do about it differs by kind, so screens should decide by this and not by
 * the message.
 */
export type YouTubeProblem =
  'no-server' | 'google-off' | 'signed-out' | 'not-connected' | 'rate-limited' | 'error';

/** Its message is a finished sentence for the listener. */
class YouTubeAccessError extends Error {
  override name = 'YouTubeAccessError';

  constructor(
    readonly problem: YouTubeProblem,
    message: string,
  ) {
    super(message);
  }
}

export type YouTubeStatus =
  { state: 'ready'; email?: string } | { state: YouTubeProblem; message: string };

/** YouTube's name for the videos that a listener liked. */
export const likedVideosId = 'LL';
const youTubePageSize = 500;

/**
 * Compared with the end of each granted scope, since Google writes scopes as full addresses.
 */
const readScope = 'youtube.readonly';
const allowText = 'Allow Tembrel to read your YouTube playlists.';
const googleOffText = 'Google sign-in is not set up on this server.';

const signInText = 'Sign in to your Tembrel server to use YouTube.';
const signedOut = () => new YouTubeAccessError('signed-out', signInText);

/** By the server's own code, or by the answer's status. */
const problems: Record<string, [YouTubeProblem, string]> = {
  401: ['signed-out', signInText],
  429: ['rate-limited', 'YouTube says to slow down. Try again in a few minutes.'],
  youtube_not_connected: ['not-connected', allowText],
  google_not_connected: ['not-connected', allowText],
  scope_missing: ['not-connected', allowText],
  google_disabled: ['google-off', googleOffText],
  provider_disabled: ['google-off', googleOffText],
};
/**
 * Other names for the same two problems: not_signed_in is looked up as 401, upstream_rate_limited
 * as 429.
 */
const sameAs: Record<string, string> = { not_signed_in: '401', upstream_rate_limited: '429' };

/**
 * An error that was already translated passes unchanged, so youTubeStatus can run it on what
 * asked() threw.
 */
function toYouTubeAccessError(error: unknown): YouTubeAccessError {
  if (error instanceof YouTubeAccessError) return error;
  if (isOfflineError(error)) {
    return new YouTubeAccessError('no-server', 'Your Tembrel server is not reachable.');
  }
  if (!(error instanceof ApiError)) return new YouTubeAccessError('error', errorMessage(error));
  // The server's code is tried before the HTTP status, as it says more. An unknown code with
  // status 429 still ends as rate-limited, and one with status 500 falls to the general error
  // below.
  const known = problems[sameAs[error.code] ?? error.code] ?? problems[error.status];
  const [problem, text] = known ?? [
    'error',
    error.message || 'YouTube is not answering right now.',
  ];
  return new YouTubeAccessError(problem, text);
}

function needGoogle(noServerText: string): void {
  if (!serverClient.available) throw new YouTubeAccessError('no-server', noServerText);
  // Only a clear false stops here. While the configuration is not known the request goes ahead,
  // and the server's answer decides.
  if (serverClient.config?.signIn?.google === false) {
    throw new YouTubeAccessError('google-off', googleOffText);
  }
}

/** YouTube is asked by the account server, which keeps the Google sign-in. */
async function asked<T>(request: () => Promise<T>): Promise<T> {
  needGoogle(
    'YouTube needs your Tembrel server (it keeps the Google sign-in). Connect one in Settings > Account.',
  );
  // Remembered before the wait, to be compared with who is signed in once the answer is there.
  const userId = serverClient.session?.user.id;
  let answer: T;
  try {
    answer = await request();
  } catch (error) {
    throw toYouTubeAccessError(error);
  }
  // It was for who is signed out by now.
  if (userId && serverClient.session?.user.id !== userId) throw signedOut();
  return answer;
}

/**
 * Failures come back as a state with its message, so a caller has no error to catch. Being
 * connected is not enough: without the right to read, the state is still not-connected.
 */
export async function youTubeStatus(): Promise<YouTubeStatus> {
  try {
    const { connected, scopes = [], email } = await asked(() => googleApi.googleStatus());
    if (!connected) {
      return { state: 'not-connected', message: 'Sign in with Google and allow YouTube.' };
    }
    const mayRead = scopes.some((scope) => scope.endsWith(readScope));
    return mayRead ? { state: 'ready', email } : { state: 'not-connected', message: allowText };
  } catch (error) {
    const { problem, message } = toYouTubeAccessError(error);
    return { state: problem, message };
  }
}

/** Sends the listener to Google, who comes back to the given page. */
export async function connectYouTube(returnPath = '/settings/music-services'): Promise<void> {
  needGoogle('YouTube needs your Tembrel server. Connect one in Settings > Account.');
  await auth.connectGoogle(['youtube'], returnPath);
}

const isVideo = (item: YouTubeItem): item is YouTubeVideo => Boolean(item.videoId);

/** The liked videos first. */
export async function youTubePlaylists(): Promise<YouTubePlaylist[]> {
  const { playlists = [] } = await asked(() => googleYouTubeApi.playlists());
  // When the server's list lacks the liked videos, an entry for them is put in front. Its count of
  // 0 is a placeholder and not a number from YouTube.
  if (playlists.some(({ id }) => id === likedVideosId)) return playlists;
  return [{ id: likedVideosId, title: 'Liked videos', count: 0, liked: true }, ...playlists];
}

export async function youTubePlaylistPage(id: string, pageToken?: string) {
  const page = await asked(() => googleYouTubeApi.playlist(id, youTubePageSize, pageToken));
  // Entries without a video id are dropped after the fetch, so a page can hold fewer items than
  // were asked for and still have a next one.
  return { ...page, items: (page.items ?? []).filter(isVideo) };
}

export async function searchYouTube(query: string, max = 20): Promise<YouTubeVideo[]> {
  const q = query.trim();
  // Blank text finds nothing and sends nothing, so it brings no sign-in error either.
  if (!q) return [];
  const { items = [] } = await asked(() => googleYouTubeApi.search(q, max));
  return items.filter(isVideo);
}

/** YouTube's own small picture of a video. */
export const youTubeThumbnail = (videoId: string): string =>
  `https://i.ytimg.com/vi/${encodeURIComponent(videoId)}/mqdefault.jpg`;
