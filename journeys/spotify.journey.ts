/*
 * Plays a Spotify session against a bench peer that answers in Spotify's place. `spotify` fills
 * the peer with songs and a playlist, `open` lets it into the browser context, and `connect` signs
 * in. From then on the test asks the peer what a device hears, so it checks the playback itself
 * and not only what the page shows. The steps build on each other: the first device exists before
 * the app opens, and the pause comes before the devices are swapped.
 */
import type { Page } from 'playwright-core';
import { expect, inject, onTestFinished, test } from 'vitest';
import { type SpotifyService, spotifySong, startSpotify } from '../bench/spotify';
import { openApp } from './open';

const clientId = 'AB'.repeat(16);
const lengthMs = 9000;

/** Spotify sends nobody back to "localhost". */
const origin = () => inject('site').replace('localhost', '127.0.0.1');

async function spotify(): Promise<SpotifyService> {
  const peer = await startSpotify();
  onTestFinished(() => peer.stop());
  const songs = Array.from({ length: 128 }, (_, n) =>
    spotifySong(n + 1, { duration_ms: lengthMs }),
  );
  for (const song of songs) peer.songs.set(song.uri, song);
  // An episode and a local file stand in the playlist but not among the peer's songs. The page
  // must count 128 songs, not 130.
  const others = [
    spotifySong(200, { uri: 'spotify:episode:e', type: 'episode' }),
    spotifySong(201, { uri: 'spotify:local:l', is_local: true }),
  ];
  peer.playlists.set('mix', { name: 'Night drive', ownerId: 'ada', songs: [...songs, ...others] });
  return peer;
}

/** Types the Client ID, agrees at Spotify and comes back. */
async function connect(page: Page): Promise<void> {
  await page.getByLabel('Client ID').fill(clientId);
  await page.getByRole('button', { name: 'Connect Spotify' }).click();
  await page.getByRole('link', { name: 'Agree' }).click();
  await page.getByText('Signed in as Ada').waitFor();
}

const open = async (peer: SpotifyService) =>
  openApp({
    origin: origin(),
    path: '/#/settings/music-services',
    before: (_, context) => peer.standIn(context),
  });

test('Spotify connects, and its songs play on the device of the listener', async () => {
  const peer = await spotify();
  peer.addDevice('Kitchen');
  const { page, errors } = await open(peer);
  await connect(page);
  expect(page.url()).toContain('#/settings/music-services');
  await page
    .getByLabel('Play Spotify on')
    .selectOption('My Spotify app or speaker (Spotify Connect)');
  await page.getByLabel('Device', { exact: true }).getByText('Kitchen (Speaker)').waitFor({
    state: 'attached',
  });

  await page.getByRole('button', { name: 'Browse Spotify' }).click();
  await page.getByRole('button', { name: /^Night drive/ }).click();
  await page.getByText('128 songs').waitFor();
  await page.getByRole('button', { name: 'Make a station' }).click();
  await page.getByText('Station ready').waitFor();
  await page.getByRole('button', { name: /^Song 2 / }).click();
  await expect.poll(() => peer.hears('Kitchen').uri).toBe('spotify:track:song2');
  // Nothing is pressed here: song 2 lasts 9 s and song 3 must follow by itself, well within the 20
  // s.
  await expect
    .poll(() => peer.hears('Kitchen').uri, { timeout: 20_000 })
    .toBe('spotify:track:song3');

  const bar = page.getByRole('contentinfo', { name: 'Player' });
  await bar.getByRole('button', { name: 'Pause (Space)' }).click();
  await expect.poll(() => peer.hears('Kitchen').playing).toBe(false);
  // Read only once the peer reports the pause, so the position no longer moves.
  const { positionMs } = peer.hears('Kitchen');
  // The paused device vanishes, so Play has to find the new one and carry the song over.
  peer.devices.clear();
  peer.addDevice('Study');
  await bar.getByRole('button', { name: 'Play (Space)' }).click();
  await expect
    .poll(() => peer.hears('Study'))
    .toMatchObject({ uri: 'spotify:track:song3', playing: true });
  // Allows 600 ms of slack: a pause at 4000 ms may resume at 3400 ms, but not at the start of the
  // song.
  expect(peer.hears('Study').positionMs).toBeGreaterThanOrEqual(positionMs - 600);
  expect(errors).toEqual([]);
});
