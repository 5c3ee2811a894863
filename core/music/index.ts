export {
  acceptFocusOffer,
  addPick,
  allowsFocus,
  clearFocus,
  currentFocusOffer,
  declineFocusOffer,
  type FocusChange,
  type FocusOffer,
  type FocusOfferEvent,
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
  focusWords,
  type StationFocus,
  samePick,
  trackArtists,
  trackMatchesFocus,
  trackMatchesPick,
  withoutPick,
  withPick,
} from './focus/match';
export { type PickResult, pickIndex, searchPicks } from './focus/search';
export {
  type Album,
  type Artist,
  albumArtistOf,
  albumId,
  artistId,
  groupAlbums,
  groupArtists,
  unknownAlbum,
  unknownArtist,
  variousArtists,
} from './library/albums';
export {
  hideCopies,
  type IsAvailable,
  isOwnTrack,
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
export { type SortKey, sortTracks, trackOrder } from './library/order';
export * from './library/remote';
export { filterTracks, matchesQuery } from './library/search';
export { durationsMatch, fileHash, type SongFacts, SongIndex } from './library/songIndex';
