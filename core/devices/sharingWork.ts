/*
 * Names the functions that `sharingDesk` and its worker share.
 */
import { listOwnSongs, sealOwnSongs } from './catalog/ownSongs';
import { smallCover } from './songs/smallCover';

export const sharingWork = { listOwnSongs, sealOwnSongs, smallCover };
