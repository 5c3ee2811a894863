/*
 * Sends one request to the Spotify Web API with the current access token and returns the parsed
 * answer. The address is built and checked once; then a loop of at most four requests gets past an
 * expired token and rate limits, while other refusals are thrown as a SpotifyApiError.
 */
import { sleep } from '@/core/flow';
import { parseJson } from '@/core/text';
import { SpotifyApiError, toSpotifyApiError } from './errors';
import { askSpotify } from './request';
import { refreshSpotifyToken, spotifyAccessToken } from './tokens';

const apiUrl = 'https://api.spotify.com/v1';
const maxRequests = 4;
const longestWaitS = 10;

export interface SpotifyRequest {
  method?: string;
  query?: Record<string, string | number | boolean | undefined>;
  body?: unknown;
}

export type SpotifyApi = <Answer>(
  path: string,
  request?: SpotifyRequest,
) => Promise<Answer | undefined>;

/** One call of the Web API: by its path, or by a whole address that the API gave. */
export const spotifyApi: SpotifyApi = async <Answer>(
  path: string,
  { method = 'GET', query = {}, body }: SpotifyRequest = {},
) => {
  const address = addressOf(path, query);
  let token = await spotifyAccessToken();
  let renewed = false;
  for (let sent = 0; sent < maxRequests; sent++) {
    const { answer, body: text } = await askSpotify(address, {
      method,
      headers: {
        Authorization: `Bearer ${token}`,
        ...(body !== undefined && { 'Content-Type': 'application/json' }),
      },
      ...(body !== undefined && { body: JSON.stringify(body) }),
    });
    const { status, headers } = answer;
    // The refresh uses up one of the four requests. A second 401 falls through to the error
    // branch, so a token that stays refused cannot loop.
    if (status === 401 && !renewed) {
      renewed = true;
      token = (await refreshSpotifyToken(token)).accessToken;
    } else if (status === 429) {
      // After the last request there is no wait, since nothing would be sent after it.
      if (sent < maxRequests - 1) await sleep(waitMs(headers.get('Retry-After')));
    } else if (!answer.ok) {
      throw toSpotifyApiError(status, text);
    } else {
      return status === 202 || status === 204 ? undefined : (parseJson<Answer>(text) ?? undefined);
    }
  }
  throw new SpotifyApiError('Spotify is busy right now. Try again in a minute.', 429);
};

function addressOf(path: string, query: SpotifyRequest['query']): string {
  const isWhole = URL.canParse(path);
  const url = new URL(isWhole ? path : apiUrl + path);
  // A page's "next" comes from outside, and the token goes along.
  if (url.origin !== new URL(apiUrl).origin) throw new Error('Refusing a non-Spotify URL');
  for (const [name, value] of Object.entries(query ?? {}))
    if (value !== undefined) url.searchParams.set(name, String(value));
  return url.href;
}

/**
 * "3" gives 3000 ms and "60" is held to 10000. A missing header counts as 0 and a date as NaN, so
 * both give 1000.
 */
const waitMs = (retryAfter: string | null) =>
  Math.min(longestWaitS, Number(retryAfter) > 0 ? Number(retryAfter) : 1) * 1000;
