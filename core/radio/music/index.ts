export { appSongRequest } from './appRequest';
export { AwayWatch, type AwayWatchOptions } from './awayWatch';
export { answerFocusOffer, type FocusRequestOptions, handleFocusRequest } from './focusRequest';
export { playOrder } from './playOrder';
export { musicHooks, takeRequest } from './songRequests';
export { stationTracks } from './stationTracks';
export type {
  AppMusicRequest,
  BuildOptions,
  OrderOptions,
  Random,
  RequestContext,
  StationTracks,
} from './types';
