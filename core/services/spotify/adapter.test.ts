/*
 * Checks how the adapter chooses between the page's player and the listener's devices, and which
 * failures become `ServiceAwayError`. The cases that play a song use fake outputs with faults set
 * by song id. Two others use the real script loader and an adapter without options, which must
 * fail here.
 */
import { beforeEach, expect, it } from 'vitest';
import { db } from '@/core/db';
import { ServiceAwayError } from '@/core/player';
import { FakeOutput, song } from '@/core/player/player.fixture';
import { SpotifyAdapter } from './adapter';
import { SpotifyApiError, SpotifySdkError } from './errors';
import { setSpotifyPrefs } from './prefs';
import { loadSpotifySdk } from './sdk';

const track = song('a', { source: 'spotify', ref: 'spotify:track:a' });
const noPremium = new SpotifySdkError('Needs Premium.', 'premium');

// The preferences are stored in this table, and the mode set by one case would otherwise reach the
// next.
beforeEach(() => db.kv.clear());

const players = () => {
  const sdk = new FakeOutput('spotify-sdk', ['spotify']);
  const connect = new FakeOutput('spotify-connect', ['spotify']);
  const signedIn = async () => {};
  const adapter = new SpotifyAdapter({ sdk, connect, signedIn, supported: () => true });
  return { sdk, connect, adapter };
};

it("goes on at the same place and level on the listener's device where the page can't play", async () => {
  const { sdk, connect, adapter } = players();
  sdk.playFaults.set('a', noPremium);
  await adapter.load(track);
  // Level 0 differs from the adapter's starting level of 1, so a level lost in the move would
  // show.
  adapter.volume(0);
  adapter.seek(30_000);
  await adapter.play();
  expect(connect).toMatchObject({ playing: true, position: 30_000, level: 0 });
  expect(sdk.track).toBeUndefined();
});

it('takes a player whose script is blocked for one that does not work here', async () => {
  await expect(loadSpotifySdk()).rejects.toThrow(SpotifySdkError);
});

it('stays with a song that only failed to play, and with the player that was chosen', async () => {
  const { sdk, connect, adapter } = players();
  await adapter.load(track);
  // A fault of kind 'playback' concerns one song, so it comes through unchanged and nothing moves.
  sdk.playFaults.set('a', new SpotifySdkError('Not here.', 'playback'));
  await expect(adapter.play()).rejects.toThrow('Not here.');
  sdk.playFaults.set('a', noPremium);
  // The mode changes after `load`, which shows that `play` reads it again before it moves.
  await setSpotifyPrefs({ mode: 'browser' });
  await expect(adapter.play()).rejects.toThrow(ServiceAwayError);
  expect(connect.loads).toEqual([]);
});

it('gives way to other songs where Spotify takes every question and answers none', async () => {
  const sdk = new FakeOutput('spotify-sdk', ['spotify']);
  // This start never settles, so only the question to Spotify can end the wait.
  sdk.play = () => new Promise(() => {});
  const ask = async () => {
    throw new SpotifyApiError('Not reached.', 0);
  };
  const adapter = new SpotifyAdapter({ sdk, ask, signedIn: async () => {}, supported: () => true });
  await adapter.load(track);
  await expect(adapter.play()).rejects.toThrow(new ServiceAwayError('Not reached.'));
  expect(sdk.track).toBeUndefined();
});

it('says that the service is away when nobody is signed in', async () => {
  await expect(new SpotifyAdapter().load(track)).rejects.toThrow(
    new ServiceAwayError('Connect Spotify first.'),
  );
});
