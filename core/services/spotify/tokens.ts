/*
 * Keeps Spotify's tokens in the key-value store and hands out an access token that is good for
 * more than a minute. spotifyAccessToken reads the record and, when the token is near its end,
 * goes through refreshSpotifyToken, which joins callers in one page into a single renewal and uses
 * a browser lock, where there is one, to take turns with other tabs. The renewal reads the record
 * again around its request, because another tab or a Disconnect may have changed it.
 */
import { changeKv, deleteKv, getKv, saveSettings } from '@/core/db';
import { parseJson } from '@/core/text';
import { SpotifyAuthError, tokenErrorText } from './errors';
import { askSpotify } from './request';

export const accountsUrl = 'https://accounts.spotify.com';
export const tokensKey = 'spotify:tokens';
export const pendingKey = 'spotify:pending';
/** A token that ends sooner is renewed before it is used. */
const marginMs = 60_000;
/**
 * A missing or smaller expires_in counts as 60 seconds. isFresh asks for more than that, so such a
 * token is renewed at its next use.
 */
const shortestLifeS = 60;

export interface SpotifyTokens {
  accessToken: string;
  refreshToken: string;
  expiresAt: number;
  /** The granted scopes, in one text. */
  scope: string;
  clientId: string;
}

export interface TokenAnswer {
  access_token: string;
  refresh_token?: string;
  expires_in?: number;
  scope?: string;
}

const notConnected = () => new SpotifyAuthError('Connect Spotify first.');

/**
 * The record is all there is: no copy in memory outlives a Disconnect, a sign-out or what another
 * tab did.
 */
export async function spotifyTokens(): Promise<SpotifyTokens | undefined> {
  const stored = (await getKv<SpotifyTokens | null>(tokensKey))?.value;
  // One of another version could not be renewed.
  return stored?.refreshToken ? stored : undefined;
}

export function tokensFrom(
  { access_token, refresh_token = '', expires_in = 0, scope = '' }: TokenAnswer,
  clientId: string,
): SpotifyTokens {
  return {
    accessToken: access_token,
    refreshToken: refresh_token,
    expiresAt: Date.now() + Math.max(shortestLifeS, expires_in) * 1000,
    scope,
    clientId,
  };
}

export const askForTokens = async (fields: Record<string, string>) => {
  const { answer, body } = await askSpotify(`${accountsUrl}/api/token`, {
    method: 'POST',
    headers: { 'Content-Type': 'application/x-www-form-urlencoded' },
    body: new URLSearchParams(fields).toString(),
  });
  if (!answer.ok) return { refused: answer.status, why: tokenErrorText(answer.status, body) };
  // A good status without an access token is reported as 502, which refresh() does not take for a
  // sign-out.
  const given = readTokens(body);
  return given ? { given } : { refused: 502, why: `Spotify answered ${answer.status}` };
};

function readTokens(body: string): TokenAnswer | undefined {
  const answer = parseJson<TokenAnswer>(body);
  return answer?.access_token ? answer : undefined;
}

const isFresh = ({ expiresAt }: SpotifyTokens) => expiresAt - Date.now() > marginMs;

export async function spotifyAccessToken(): Promise<string> {
  const tokens = await spotifyTokens();
  if (!tokens) throw notConnected();
  if (isFresh(tokens)) return tokens.accessToken;
  return (await refreshSpotifyToken(tokens.accessToken)).accessToken;
}

let refreshing: Promise<SpotifyTokens> | undefined;

/** Renews the token that no longer works; a refresh token may be used once only, by one tab. */
export function refreshSpotifyToken(spent: string): Promise<SpotifyTokens> {
  const work = () => refresh(spent);
  const locks = globalThis.navigator?.locks;
  // Callers that come while a renewal runs get the same promise, and their own spent token is not
  // looked at. It is cleared on success and failure alike, so the next call starts anew.
  refreshing ??= (async () =>
    locks ? await locks.request('tembrel:spotify-refresh', work) : await work())().finally(() => {
    refreshing = undefined;
  });
  return refreshing;
}

async function refresh(spent: string): Promise<SpotifyTokens> {
  const before = await spotifyTokens();
  if (!before) throw notConnected();
  // While this tab waited for the lock, another may have renewed already; its token is then used
  // without a request. If the stored token is still the spent one, it is renewed even when its
  // time is not up.
  if (before.accessToken !== spent && isFresh(before)) return before;

  const { refreshToken, clientId } = before;
  const { given, refused, why } = await askForTokens({
    grant_type: 'refresh_token',
    refresh_token: refreshToken,
    client_id: clientId,
  });
  if (given) {
    // The old refresh token comes first in the spread, so it stays unless the answer brings a new
    // one.
    const renewed = tokensFrom({ refresh_token: refreshToken, ...given }, clientId);
    // Writes only while the record holds the refresh token that was sent, so a Disconnect or a new
    // sign-in during the request is not overwritten.
    const kept = await changeKv<SpotifyTokens>(tokensKey, (stored) =>
      stored?.refreshToken === refreshToken ? renewed : undefined,
    );
    if (!kept) throw notConnected();
    return kept;
  }
  // Only 400 and 401 count as a refusal of the refresh token. After a 503, say, the record stays
  // and a later call can try again.
  if (refused !== 400 && refused !== 401) throw new SpotifyAuthError(why, 'exchange_failed');
  const now = await spotifyTokens();
  // Another tab may have spent the token first, which explains the refusal; its newer record is
  // used instead of signing out.
  if (now && now.refreshToken !== refreshToken) return now;
  await disconnectSpotify();
  throw new SpotifyAuthError(`Spotify signed you out (${why}). Connect again.`, 'expired');
}

/** Forgets the sign-in, also one that is on its way. */
export async function disconnectSpotify({ keepClientId = true } = {}): Promise<void> {
  // Both renewal and sign-in look for their record before storing tokens, so deleting the two
  // keeps either from bringing the connection back.
  await Promise.all([deleteKv(tokensKey), deleteKv(pendingKey)]);
  // The entry is built anew and not spread, so the display name goes too; only the client ID can
  // stay.
  await saveSettings(({ connections }) => {
    const clientId = keepClientId ? connections.spotify?.clientId : undefined;
    return {
      connections: { ...connections, spotify: { connected: false, ...(clientId && { clientId }) } },
    };
  });
}
