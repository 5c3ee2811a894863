/*
 * Fills the SharedSongs interface with methods that do nothing, so Membership can call them
 * without a check.
 */
import type { SharedSongs } from './sharedSongs';

const nothing = async () => undefined;

/** Until song lists are shared. */
export const noSongs: SharedSongs = {
  start() {},
  stop() {},
  setCoverFetcher() {},
  publish: nothing,
  pull: nothing,
  forgetPublished: nothing,
  removeAll: nothing,
  retryCovers: nothing,
  localSong: nothing,
  localArt: nothing,
};
