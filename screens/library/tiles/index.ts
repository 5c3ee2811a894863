export { NewTile, Tile } from './tile';
export { TileGrid } from './tileGrid';
export { AlbumTile, ArtistTile, LikedTile, PlaylistTile } from './tiles';
