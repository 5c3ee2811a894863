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
export { type SortKey, sortTracks, trackOrder } from './library/order';
