/*
 * Runs the Spotify modules against a local server that plays Spotify's part. The replaced fetch
 * notes each address and sends the request on to that server. Before each test the database is
 * emptied and a sign-in with an ended token is stored, so the first API call has to renew it. The
 * tests then cover renewals that race with each other, a Disconnect or another tab, playlist
 * import, the reading of playback states, and moving to another device.
 */
import { afterAll, beforeEach, expect, it, vi } from 'vitest';
import { spotifySong, startSpotify } from '@/bench/spotify';
import { db, getKv, getSettings, listTracks, putKv, saveSettings } from '@/core/db';
import { song } from '@/core/player/player.fixture';
import { spotifyApi } from './api';
import { SpotifyConnectPlayer } from './connectPlayer';
import { importSpotifyPlaylist, spotifyPlaylists, spotifyPlaylistTracks } from './library';
import { classifySpotifyState, type SpotifySnapshot } from './playState';
import { disconnectSpotify, type SpotifyTokens, spotifyTokens } from './tokens';

const peer = await startSpotify();
afterAll(() => peer.stop());

/**
 * Taken before fetch is replaced below. Calls through it reach the server without being noted in
 * asked.
 */
const send = globalThis.fetch;
const asked: string[] = [];
const clientId = 'c'.repeat(32);

/** Signed in through the stand-in, with a token that has ended. */
async function connect(): Promise<void> {
  const challenge = 'jZae727K08KaOmKSgOaGzww_XVqGr_PKEgIMkjrcbJI';
  const redirect = 'http://127.0.0.1/spotify/callback';
  const query = new URLSearchParams({
    client_id: clientId,
    redirect_uri: redirect,
    code_challenge: challenge,
  });
  // No browser is involved: the code is picked out of the page that the server returns.
  const page = await (await send(`${peer.url}/authorize?${query}`)).text();
  const body = new URLSearchParams({
    grant_type: 'authorization_code',
    code: /code=([^&"]+)/.exec(page)?.[1] ?? '',
    redirect_uri: redirect,
    client_id: clientId,
    code_verifier: '123456',
  });
  const answer = await (await send(`${peer.url}/api/token`, { method: 'POST', body })).json();
  const { access_token: accessToken, refresh_token: refreshToken, scope } = answer;
  // Ending now is within the one-minute margin, so the first call to spotifyApi has to renew the
  // token.
  const tokens = { accessToken, refreshToken, scope, clientId, expiresAt: Date.now() };
  await putKv<SpotifyTokens>('spotify:tokens', tokens);
  await saveSettings({ connections: { spotify: { connected: true, clientId } } });
}

// For good: what is still on its way after a test must not leave this computer.
vi.stubGlobal('fetch', (address: string, init?: RequestInit) => {
  asked.push(address);
  // Drops the host and keeps path and query, so every request lands on the local server, whatever
  // address it was meant for. The full address stays in asked for the tests to look at.
  const { pathname, search } = new URL(address);
  return send(peer.url + pathname + search, init);
});

beforeEach(async () => {
  await Promise.all(db.tables.map((table) => table.clear()));
  // Emptied before connect(), whose own token request is therefore the first call to POST
  // /api/token in every test.
  asked.length = peer.calls.length = 0;
  await connect();
});

it('renews the sign-in once for all who find it ended', async () => {
  await Promise.all([spotifyApi('/me'), spotifyApi('/me'), spotifyApi('/me/playlists')]);
  peer.expireTokens();
  await Promise.all([spotifyApi('/me'), spotifyApi('/me')]);
  // The slice drops the exchange made by connect(). Two renewals remain for five calls: one for
  // the first three together, one for the two after the tokens were ended.
  const refreshes = peer.callsTo('POST /api/token').slice(1);
  expect(refreshes).toHaveLength(2);
});

it('stays forgotten when a renewal was on its way', async () => {
  const lift = peer.order('POST /api/token', { delayMs: 100 });
  const call = spotifyApi('/me').catch(String);
  // The second token request is the renewal. Waiting for it makes sure that the old tokens were
  // read before the Disconnect removes them.
  await expect.poll(() => peer.callsTo('POST /api/token').length).toBe(2);
  await disconnectSpotify();
  lift();
  expect(await call).toContain('Connect Spotify first.');
  expect(await spotifyTokens()).toBeUndefined();
  // The client ID is still there because disconnectSpotify keeps it by default.
  expect((await getSettings()).connections.spotify).toEqual({ connected: false, clientId });
});

it('keeps what another tab renewed, and signs out only when Spotify says so', async () => {
  const before = (await getKv<SpotifyTokens>('spotify:tokens'))?.value as SpotifyTokens;
  // Holds the renewal for a second and then refuses it, which leaves time to act as the other tab
  // below.
  const lift = peer.order('POST /api/token', {
    delayMs: 1000,
    reply: { status: 400, json: { error: 'invalid_grant' } },
  });
  const call = spotifyApi('/me');
  await expect.poll(() => peer.callsTo('POST /api/token').length).toBe(2);
  lift();
  const body = new URLSearchParams({
    grant_type: 'refresh_token',
    refresh_token: before.refreshToken,
  });
  // Plays the other tab: it spends the same refresh token directly and stores the result while the
  // first renewal still waits.
  const renewed = await (await send(`${peer.url}/api/token`, { method: 'POST', body })).json();
  await putKv('spotify:tokens', {
    ...before,
    accessToken: renewed.access_token,
    refreshToken: renewed.refresh_token,
    expiresAt: Date.now() + 3_600_000,
  });
  // The refusal arrives, but the record holds a different refresh token by then, so that one is
  // used and nobody is signed out.
  expect(await call).toMatchObject({ id: 'ada' });

  // Puts the spent refresh token back. Now the refused token is also the stored one, and the
  // refusal does sign out.
  await putKv('spotify:tokens', before);
  await expect(spotifyApi('/me')).rejects.toThrow(
    'Spotify signed you out (Refresh token revoked). Connect again.',
  );
  expect(await spotifyTokens()).toBeUndefined();
});

it('sends the token to nobody else', async () => {
  peer.playlists.set('p', { name: 'P', ownerId: 'ada', songs: [] });
  // Begins with the real API's host name, so a check that compared only the start of the address
  // would let it through.
  const next = 'https://api.spotify.com.evil.example/v1/me/playlists';
  peer.order('GET /v1/me/playlists', { reply: { json: { items: [], next } }, times: 1 });
  await expect(spotifyPlaylists()).rejects.toThrow('Refusing a non-Spotify URL');
  // The error alone would not prove that nothing was sent; the noted addresses do.
  expect(asked.filter((address) => address.includes('evil'))).toEqual([]);
});

it('brings a playlist in without what is no song, and once only', async () => {
  const songs = Array.from({ length: 128 }, (_, i) => spotifySong(i));
  // The playlist has 130 entries. The episode and the local file must drop out, which leaves the
  // 128 songs.
  const others = [
    spotifySong(200, { uri: 'spotify:episode:e', type: 'episode' }),
    spotifySong(201, { uri: 'spotify:local:l', is_local: true }),
  ];
  peer.playlists.set('mix', { name: 'Mix', ownerId: 'ada', songs: [...others, ...songs] });
  const list = { id: 'mix', name: 'Mix', description: 'By <a href="x">me</a> &amp; you' };
  const first = await importSpotifyPlaylist(list);
  const again = await importSpotifyPlaylist(list);
  expect(first.tracks).toHaveLength(128);
  expect(again.playlist).toMatchObject({ id: first.playlist.id, description: 'By me & you' });
  // Still 128 after the second import: the songs were found again, not added twice.
  expect(await listTracks()).toHaveLength(128);

  peer.playlists.set('theirs', { name: 'Theirs', ownerId: 'ben', songs: [] });
  await expect(spotifyPlaylistTracks('theirs')).rejects.toThrow('Spotify only lets your');
});

const ours = { uri: 'ours', duration_ms: 200_000 };
const other = { uri: 'other', duration_ms: 200_000 };
// The columns are the name, what the device shows, the last known position, the milliseconds since
// the start, and the verdict. The song lasts 200 seconds: another song at 193 counts as the end,
// at 60 as the device having gone elsewhere, and 3 seconds after the start as not yet switched.
// Showing nothing is an end at 198 seconds but only a pause at 170.
it.each<[string, SpotifySnapshot | undefined, number, number, string]>([
  ['the song before, just after the start', { item: other, is_playing: true }, 0, 3000, 'paused'],
  ['another song in the middle', { item: other, is_playing: true }, 60_000, 60_000, 'away'],
  ['another song at the end', { item: other, is_playing: true }, 193_000, 193_000, 'ended'],
  ['nothing at the end', undefined, 198_000, 198_000, 'ended'],
  ['nothing before it', undefined, 170_000, 170_000, 'paused'],
  ['back at the start', { item: ours, progress_ms: 0 }, 197_000, 197_000, 'ended'],
  ['stopped in the middle', { item: ours, progress_ms: 9000 }, 9000, 9000, 'paused'],
])('a device that shows %s', (_, snapshot, lastProgressMs, sinceStart, verdict) => {
  const known = { uri: 'ours', durationMs: 200_000, lastProgressMs, startedAt: 0 };
  expect(classifySpotifyState(snapshot, known, sinceStart)).toBe(verdict);
});

it('goes on at the same place on another device when its own is gone', async () => {
  const phone = peer.addDevice('Phone');
  const player = new SpotifyConnectPlayer({ pollPlayingMs: 50, pollPausedMs: 50 });
  const track = song('a', { source: 'spotify', ref: 'spotify:track:a', durationMs: 200_000 });
  await player.load(track);
  // Volume and position are set before anything plays, so the player has to carry them to
  // whichever device it starts on.
  player.volume(0);
  player.seek(30_000);
  await player.play();
  expect(peer.hears('Phone')).toMatchObject({ uri: 'spotify:track:a', playing: true });
  await expect.poll(() => phone.volume).toBe(0);

  player.pause();
  await expect.poll(() => peer.hears('Phone').playing).toBe(false);
  // With no device left play() must fail, yet keep the position and the volume for the speaker
  // that appears next.
  peer.devices.clear();
  await expect(player.play()).rejects.toThrow('No Spotify device found.');
  const speaker = peer.addDevice('Speaker');
  await player.play();
  const { positionMs, playing } = peer.hears('Speaker');
  expect(playing).toBe(true);
  expect(positionMs).toBeGreaterThanOrEqual(30_000);
  // The two seconds above the 30 that were sought allow for the time played before the pause and
  // for the test's own waits.
  expect(positionMs).toBeLessThan(32_000);
  await expect.poll(() => speaker.volume).toBe(0);
  player.unload();
  await expect.poll(() => peer.hears('Speaker').playing).toBe(false);
});
