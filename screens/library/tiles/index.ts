export { NewTile } from './tile';
export { TileGrid } from './tileGrid';
export { AlbumTile, ArtistTile, LikedTile, PlaylistTile } from './tiles';
