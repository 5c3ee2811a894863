export { appSongRequest } from './appRequest';
export { AwayWatch } from './awayWatch';
export { answerFocusOffer, handleFocusRequest } from './focusRequest';
export { playOrder } from './playOrder';
export { musicHooks, takeRequest } from './songRequests';
export { stationTracks } from './stationTracks';
export type { AppMusicRequest, RequestContext, StationTracks } from './types';
