/** What stands where a file names no album or artist. */
export const unknownAlbum = 'Unknown album';
export const unknownArtist = 'Unknown artist';
