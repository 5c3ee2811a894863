export { radioDirectory } from './radio/directory';
export {
  loadSavedStations,
  radioTrack,
  removeRadioStation,
  savedRadioStations,
  saveRadioStation,
  stationFromRadio,
} from './radio/saved';
export {
  canPlayStreamHere,
  type RadioStation,
  radioGenres,
  radioSubtitle,
  regionName,
} from './radio/stations';
export { listenSpotifyDeepLinks, rewriteSpotifyCallback } from './spotify/callback';
export { type SpotifyDevice, spotifyDevices } from './spotify/devices';
export {
  type ImportedPlaylist,
  importSpotifyLiked,
  importSpotifyPlaylist,
  importSpotifyTracks,
  notOwnPlaylistText,
  pickImage,
  type SpotifyPlaylist,
  type SpotifyTrack,
  searchSpotify,
  spotifyLikedTracks,
  spotifyPlaylistSize,
  spotifyPlaylists,
  spotifyPlaylistTracks,
  spotifyProfile,
} from './spotify/library';
export { type SpotifyPrefs, setSpotifyPrefs, spotifyPrefs } from './spotify/prefs';
export { spotifySdkSupported } from './spotify/sdk';
export {
  finishSpotifySignIn,
  missingSpotifyScopes,
  setSpotifyClientId,
  spotifyAppLink,
  spotifyRedirectProblem,
  spotifyRedirectUri,
  startSpotifySignIn,
} from './spotify/signIn';
export { disconnectSpotify, spotifyTokens } from './spotify/tokens';
export type {
  SubsonicAlbum,
  SubsonicArtist,
  SubsonicClient,
  SubsonicPlaylist,
  SubsonicSong,
} from './subsonic/client';
export {
  connectSubsonic,
  disconnectSubsonic,
  subsonicClient,
  subsonicStatus,
} from './subsonic/connection';
export {
  importSubsonicAlbum,
  importSubsonicPlaylist,
  importSubsonicSongs,
  importSubsonicStarred,
  playableSongs,
} from './subsonic/imports';
export {
  connectYouTube,
  likedVideosId,
  searchYouTube,
  type YouTubeStatus,
  youTubePlaylistPage,
  youTubePlaylists,
  youTubeStatus,
  youTubeThumbnail,
} from './youtube/access';
export {
  importYouTubePlaylist,
  importYouTubeVideos,
  type YouTubeImport,
  youTubeImportSummary,
} from './youtube/imports';
