/*
 * Checks playList against a stubbed address and a spied player, both put back after each test. An
 * empty list has to reject before the player is called.
 */
import { afterEach, expect, it, vi } from 'vitest';
import type { Track } from '@/core/db';
import { player } from '@/core/player';
import { playList } from './play';

afterEach(() => {
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

it('plays from the row that was pressed, and leaves the queue alone where nothing plays', async () => {
  vi.stubGlobal('location', { hash: '#/services/subsonic?album=a' });
  const play = vi.spyOn(player, 'playQueue').mockResolvedValue();
  await expect(playList(async () => [])).rejects.toThrow('Nothing playable here.');
  expect(play).not.toHaveBeenCalled();

  const songs = ['a', 'b'].map((id) => ({ id, source: 'subsonic' }) as Track);
  // Some songs of the list were not brought in.
  await playList(async () => songs, 5);
  // Index 5 in a list of two falls back to 1, and the address loses its "#".
  const source = { from: 'Your music server', to: '/services/subsonic?album=a' };
  expect(play).toHaveBeenCalledWith(songs, 1, { source });
});
