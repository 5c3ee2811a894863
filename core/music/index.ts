export { artworkUrl, releaseBlobUrl, songUrl } from './addresses';
export {
  acceptFocusOffer,
  addPick,
  allowsFocus,
  clearFocus,
  currentFocusOffer,
  declineFocusOffer,
  getFocus,
  offerFocus,
  onFocusChange,
  onFocusOffer,
  removePick,
  setFocus,
} from './focus/focus';
export {
  type FocusPick,
  focusLabel,
  focusTest,
  focusWords,
  pickTest,
  type StationFocus,
  samePick,
  trackArtists,
  withPicks,
} from './focus/match';
export { type PickResult, searchPicks } from './focus/search';
export { importPlaylistFile } from './intake/importFile';
export { type ImportState, importQueue } from './intake/importQueue';
export { id3Bytes, mp3FrameLength } from './intake/mpegLength';
export * from './intake/pickedFiles';
export { importResult } from './intake/result';
export {
  hasServerLibrary,
  serverTrackRecord,
  syncServerLibrary,
  syncServerLibraryIfStale,
} from './intake/serverLibrary';
export { readTagsFromBytes, readTagsFromFile, type SongTags } from './intake/tags';
export {
  type Album,
  type Artist,
  albumId,
  artistId,
  groupAlbums,
  groupArtists,
  variousArtists,
} from './library/albums';
export {
  hideCopies,
  isOwnTrack,
  ownCopy,
  playableCopy,
  type WithoutCopies,
} from './library/copies';
export { groupBy } from './library/groups';
export { libraryStore, libraryTracks, tracksById, watchLibrary } from './library/library';
export { oncePerName } from './library/nameKey';
export { oncePer } from './library/once';
export { type SortKey, sortTracks } from './library/order';
export * from './library/remote';
export { filterTracks, matchesQuery } from './library/search';
export { durationsMatch, SongIndex } from './library/songIndex';
export { newestFirst } from './library/songTable';
export {
  addCover,
  deleteTracks,
  type ServiceSong,
  storageInfo,
  storeWithCovers,
  toggleLike,
  upsertTracks,
} from './library/stored';
export { storedIds, storedSongs } from './library/storedFiles';
export { unknownAlbum, unknownArtist } from './library/unknown';
export { playlistFileName } from './playlists/files';
export { type PickerRow, playlistPickerRows } from './playlists/pickerRows';
export * from './playlists/playlists';
export { musicPorts } from './ports';
export { type ServiceStationOptions, stationForSource } from './serviceStation';
export { isServing, msSinceServing, setServingCount, whenNotServing } from './serving';
export { addStream } from './streams/add';
