export { type RadioCriteria, RadioDirectoryClient, radioDirectory } from './radio/directory';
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
