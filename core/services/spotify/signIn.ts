/*
 * Signs the listener in to Spotify by the authorization code flow with PKCE, and keeps the client
 * ID and display name in the settings. startSpotifySignIn stores a pending record and leaves for
 * Spotify; finishSpotifySignIn, which may run in a newly loaded page, checks what came back
 * against that record and trades the code for tokens. The record is all that joins the two halves,
 * so deleting it calls off a sign-in that is under way.
 */
import { db, deleteKv, getKv, getSettings, putKv, saveSettings } from '@/core/db';
import { isDesktop, isNative, openForSignIn } from '@/core/platform';
import { makePkce, serverClient } from '@/core/server';
import { base64urlEncode, randomBytes } from '@/core/text';
import { SpotifyAuthError } from './errors';
import {
  accountsUrl,
  askForTokens,
  pendingKey,
  type SpotifyTokens,
  spotifyTokens,
  tokensFrom,
  tokensKey,
} from './tokens';

/**
 * Compared with a difference of Date.now() values, so the listener has 15 minutes to come back.
 */
const pendingMs = 900_000;

const scopes = [
  'user-read-private',
  'user-read-email',
  'playlist-read-private',
  'playlist-read-collaborative',
  'user-library-read',
  'streaming',
  'user-read-playback-state',
  'user-modify-playback-state',
  'user-read-currently-playing',
] as const;

/**
 * The token request must repeat the redirect address and client ID of the first request. They are
 * kept here because the settings may change in between.
 */
interface PendingSignIn {
  verifier: string;
  state: string;
  redirectUri: string;
  clientId: string;
  startedAt: number;
}

export interface SpotifyCallbackQuery {
  code?: string;
  state?: string;
  error?: string;
}

/** The listener's own, or the one the account server offers. */
async function resolveSpotifyClientId(): Promise<string | undefined> {
  const { connections } = await getSettings();
  // Uses || and not ??, so an ID that is blank after trimming also gives way to the server's.
  return (
    connections.spotify?.clientId?.trim() ||
    serverClient.config?.spotifyClientId?.trim() ||
    undefined
  );
}

export async function setSpotifyClientId(text: string): Promise<void> {
  const clientId = text.trim();
  // Empty text passes the check and removes the listener's own ID, after which the server's
  // applies.
  if (clientId && !/^[0-9a-f]{32}$/i.test(clientId))
    throw new Error('A Spotify Client ID is 32 letters and numbers (0-9, a-f).');
  await saveSettings(({ connections }) => {
    // The old ID is taken out before the rest is spread; otherwise clearing the field would leave
    // it in place.
    const { clientId: _, ...spotify } = connections.spotify ?? { connected: false };
    return {
      connections: { ...connections, spotify: { ...spotify, ...(clientId && { clientId }) } },
    };
  });
}

export const setSpotifyDisplayName = (displayName: string) =>
  saveSettings(({ connections }) => ({
    connections: {
      ...connections,
      spotify: { ...(connections.spotify ?? { connected: true }), displayName },
    },
  }));

const appAddress = () => `${serverClient.config?.appScheme ?? 'tembrel'}://spotify`;

/** Where Spotify sends the listener back to. */
export function spotifyRedirectUri(): string {
  if (isNative) return appAddress();
  return `${globalThis.location?.origin ?? 'http://127.0.0.1'}/spotify/callback`;
}

/** Why Spotify will not send anyone back there. */
export function spotifyRedirectProblem(address = spotifyRedirectUri()): string | undefined {
  if (!URL.canParse(address)) return 'The redirect address is not valid.';
  const { protocol, hostname } = new URL(address);
  // Only plain http is limited, so https and the app's own scheme pass. URL keeps the brackets in
  // an IPv6 hostname, hence '[::1]'.
  if (protocol !== 'http:' || hostname === '127.0.0.1' || hostname === '[::1]') return undefined;
  return hostname === 'localhost'
    ? 'Spotify does not accept "localhost". Open Tembrel at http://127.0.0.1 instead.'
    : 'Spotify only accepts https addresses (or 127.0.0.1). Open Tembrel over https to connect Spotify.';
}

/**
 * Empty text means that the grant is unknown, and reports nothing as missing. With 'streaming'
 * alone granted, the other eight are returned.
 */
export const missingSpotifyScopes = (granted: string): string[] =>
  granted ? scopes.filter((scope) => !granted.split(' ').includes(scope)) : [];

/** Leaves the page for Spotify's own, which comes back to the redirect address. */
export async function startSpotifySignIn({ showDialog = false } = {}): Promise<void> {
  const clientId = await resolveSpotifyClientId();
  if (!clientId) throw new SpotifyAuthError('Add your Spotify Client ID first.', 'no_client_id');
  const redirectUri = spotifyRedirectUri();
  const problem = spotifyRedirectProblem(redirectUri);
  if (problem) throw new SpotifyAuthError(problem, 'exchange_failed');

  const { verifier, challenge } = await makePkce();
  const state = base64urlEncode(randomBytes(16));
  const startedAt = Date.now();
  // Has to be stored before the page is left. A second start replaces the first record, and an
  // answer to the first then fails the state check.
  await putKv<PendingSignIn>(pendingKey, { verifier, state, redirectUri, clientId, startedAt });
  const query = new URLSearchParams({
    client_id: clientId,
    response_type: 'code',
    redirect_uri: redirectUri,
    code_challenge_method: 'S256',
    code_challenge: challenge,
    state,
    scope: scopes.join(' '),
    ...(showDialog && { show_dialog: 'true' }),
  });
  await openForSignIn(`${accountsUrl}/authorize?${query}`);
}

/** Turns what Spotify sent along into tokens. */
export async function finishSpotifySignIn({
  code,
  state,
  error,
}: SpotifyCallbackQuery): Promise<SpotifyTokens> {
  const pending = (await getKv<PendingSignIn>(pendingKey))?.value;
  if (error) {
    await deleteKv(pendingKey);
    throw new SpotifyAuthError(
      error === 'access_denied' ? 'Spotify sign-in was cancelled.' : `Spotify said: ${error}`,
      'denied',
    );
  }
  // Comes before the state check because spotifyAppLink reads 'expired' as a hint that no sign-in
  // began here.
  if (!pending || Date.now() - pending.startedAt > pendingMs) throw expired();
  // The record stays in place, so a stray or old link does not end the sign-in that is really
  // under way.
  if (state !== pending.state)
    throw new SpotifyAuthError(
      'Spotify sign-in did not match this device. Please try again.',
      'state_mismatch',
    );
  if (!code) throw new SpotifyAuthError('Spotify did not send a sign-in code.', 'exchange_failed');

  const { clientId, redirectUri, verifier } = pending;
  const { given, why = '' } = await askForTokens({
    grant_type: 'authorization_code',
    code,
    redirect_uri: redirectUri,
    client_id: clientId,
    code_verifier: verifier,
  });
  const tokens = given?.refresh_token ? tokensFrom(given, clientId) : undefined;
  // The exchange took time, so the record is checked once more, in one transaction with the
  // writing: a Disconnect cannot slip in between and be undone. The record goes even when no
  // tokens came, since a code works only once.
  const isWanted = await db.transaction('rw', db.kv, async () => {
    if ((await getKv<PendingSignIn>(pendingKey))?.value.state !== state) return false;
    await deleteKv(pendingKey);
    if (tokens) await putKv(tokensKey, tokens);
    return true;
  });
  // Disconnected or signed out meanwhile: what came back belongs to nobody.
  if (!isWanted) throw expired();
  if (!tokens)
    throw new SpotifyAuthError(
      given ? 'Spotify did not return a refresh token.' : why,
      'exchange_failed',
    );
  // The order of the spread matters: a client ID already in the settings wins over the one used
  // here, while connected is always set to true.
  await saveSettings(({ connections }) => ({
    connections: {
      ...connections,
      spotify: { clientId, ...connections.spotify, connected: true },
    },
  }));
  return tokens;
}

/**
 * The desktop app signs in through the listener's browser, and that one is where Spotify returns to.
 * Where no sign-in began, this link takes what Spotify sent along to the app.
 */
export async function spotifyAppLink(
  { code, state }: SpotifyCallbackQuery,
  failure: unknown,
): Promise<string | undefined> {
  if (isNative || isDesktop || !code || !state) return undefined;
  // One that Spotify refused had begun here.
  if (!(failure instanceof SpotifyAuthError && failure.code === 'expired')) return undefined;
  // With a sign-in pending or tokens stored, this browser has a connection of its own, and the
  // answer is not passed on to the app.
  if ((await getKv(pendingKey)) || (await spotifyTokens())) return undefined;
  return `${appAddress()}?${new URLSearchParams({ code, state })}`;
}

const expired = () =>
  new SpotifyAuthError('This Spotify sign-in expired. Please try again.', 'expired');
