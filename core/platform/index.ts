export type * from './desktop';
export type * from './phone';
export {
  appPlugin,
  audioPlugin,
  desktopBridge,
  desktopPlatformName,
  hasPlugin,
  isDesktop,
  isNative,
  isWeb,
  phoneShell,
  plugin,
  shellPlatform,
  speechPlugin,
} from './shell';
