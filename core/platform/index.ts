export { onAppResume, onAppWake } from './appEvents';
export { audioFocus } from './audioFocus';
export { base64Decode, base64Encode } from './base64';
export { onDeepLink, readAppLink } from './deepLinks';
export type * from './desktop';
export { deviceStatus, openAppSettings, requestNotifications } from './deviceSettings';
export {
  type FetchOptions,
  helperFetch,
  isHttpUrl,
  nativeFetch,
  proxyErrorHeader,
  proxyFetch,
} from './http';
export { loopbackListener } from './loopback';
export { nowPlayingNotification } from './nowPlaying';
export { type AnyAppAction, type AnyAppTrack, otherAppsNowPlaying } from './otherApps';
export { openForSignIn, openLink } from './pages';
export type * from './phone';
export { requestSpeechPermission, speechPermission, speechRecognitionKind } from './recognition';
export {
  appPlugin,
  audioPlugin,
  desktopBridge,
  desktopPlatformName,
  desktopRemote,
  hasPlugin,
  isDesktop,
  isNative,
  logInShell,
  phoneShell,
  plugin,
  remotePath,
  shellPlatform,
  speechPlugin,
} from './shell';

export { nativeSpeech } from './speech';
export { startApp } from './startApp';
export { storageEstimate } from './storage';
export { appVersion } from './version';
