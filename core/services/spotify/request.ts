import { platformFetch } from '@/core/server';
import { SpotifyApiError } from './errors';

/** Whoever waits for a song should not wait for a service that doesn't answer. */
const answerMs = 10_000;

/** The answer and its body; one that breaks off counts as none. */
export async function askSpotify(
  url: string,
  init: RequestInit,
): Promise<{ answer: Response; body: string }> {
  try {
    const answer = await platformFetch(url, {
      ...init,
      credentials: 'omit',
      signal: AbortSignal.timeout(answerMs),
    });
    return { answer, body: await answer.text() };
  } catch (cause) {
    const away = new SpotifyApiError('Spotify could not be reached. Check your connection.', 0);
    throw Object.assign(away, { cause });
  }
}
