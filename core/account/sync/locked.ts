/** Of songs and playlists that came sealed with a key this device hasn't got. */
export const lockedText =
  'Locked: connect this device to Your devices to see these songs and playlists';
