export { artworkUrl, releaseBlobUrl, serverArtPrefix, serverStreamUrl, songUrl } from './addresses';
export {
  acceptFocusOffer,
  addPick,
  allowsFocus,
  clearFocus,
  currentFocusOffer,
  declineFocusOffer,
  type FocusOffer,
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
  trackMatchesFocus,
  trackMatchesPick,
  withPick,
} from './focus/match';
export { type PickResult, pickIndex, searchPicks } from './focus/search';
export { importAudioFile, importPlaylistFile } from './intake/importFile';
export { ImportQueue, type ImportState, importQueue } from './intake/importQueue';
export { id3Bytes, mp3FrameLength } from './intake/mpegLength';
export * from './intake/pickedFiles';
export { importMimeTypes } from './intake/pickedFiles';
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
  albumArtistOf,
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
export {
  type LibraryState,
  libraryStore,
  libraryTracks,
  tracksById,
  watchLibrary,
} from './library/library';
export { oncePerName } from './library/nameKey';
export { oncePer } from './library/once';
export { type SortKey, sortTracks, trackOrder } from './library/order';
export * from './library/remote';
export { filterTracks, matchesQuery } from './library/search';
export { durationsMatch, fileHash, SongIndex } from './library/songIndex';
export {
  addCover,
  deleteTracks,
  type ServiceSong,
  storageInfo,
  toggleLike,
  upsertTracks,
} from './library/stored';
export { unknownAlbum, unknownArtist } from './library/unknown';
export {
  isRemoteLocation,
  type PlaylistEntry,
  type PlaylistFile,
  playlistFileName,
  readPlaylistFile,
  writeM3u,
} from './playlists/files';
export { type EntryMatch, matchPlaylistEntries } from './playlists/match';
export { type PickerRow, playlistPickerRows } from './playlists/pickerRows';
export * from './playlists/playlists';
export { musicPorts } from './ports';
export {
  createStationFromService,
  findStationForSource,
  type ServiceStationOptions,
} from './serviceStation';
export { isServing, msSinceServing, setServingCount, whenNotServing } from './serving';
export { addStream, addStreams } from './streams/add';
export { normalizeStreamUrl } from './streams/address';
export { fetchPlaylistLink, firstStreamLocation, resolveStreamLink } from './streams/links';
