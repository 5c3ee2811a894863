import type { DesktopBridge } from './desktop';
import type { PhonePlugins, PhoneShell } from './phone';

declare global {
  var tembrelPhone: PhoneShell | undefined;
  var tembrelDesktop: DesktopBridge | undefined;
}

// Both shells put their object on the window before the app loads, so these are facts for good.
export const phoneShell = globalThis.tembrelPhone;
export const desktopBridge = globalThis.tembrelDesktop;
export const isNative = phoneShell !== undefined;
export const isDesktop = desktopBridge !== undefined;
export const shellPlatform = phoneShell?.platform ?? 'web';

export const plugin = <N extends keyof PhonePlugins>(name: N): PhonePlugins[N] | undefined =>
  phoneShell?.plugin(name);

export const hasPlugin = (name: keyof PhonePlugins): boolean => plugin(name) !== undefined;

export const audioPlugin = plugin('TembrelAudio');
export const speechPlugin = plugin('SpeechRecognition');
export const appPlugin = plugin('App');

export const desktopPlatformName = (platform = desktopBridge?.platform): string =>
  ({ win32: 'Windows', darwin: 'Mac', linux: 'Linux' })[platform ?? ''] ?? 'desktop';

export const desktopRemote = desktopBridge?.remote;

/** Where the desktop shell serves songs of the listener's other devices. */
export const remotePath = '/_remote/';

/** A line in the desktop shell's log. */
export async function logInShell(level: 'info' | 'warn', text: string): Promise<void> {
  try {
    await desktopBridge?.log?.(level, text);
  } catch {
    // A log that fails stops nothing.
  }
}
