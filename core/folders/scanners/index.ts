/*
 * Picks the one scanner that fits this device and imports its module only when somebody asks for
 * it. scannerPlatform tests the native shell first, then the desktop, then the browser.
 * loadScanner goes on only if the wanted platform is that same one, and deviceSongUrl uses this to
 * turn a track's ref into an address, or into an error that names the song.
 */
import type { Track } from '@/core/db';
import { desktopBridge, hasPlugin, isDesktop, isNative, shellPlatform } from '@/core/platform';
import { refPlatform } from '../refs';
import type { MusicScanner, ScannerPlatform } from '../types';

/** Browsers hand out folders to secure pages only, and not to pages inside others. */
function webFoldersAvailable(): boolean {
  try {
    return (
      'showDirectoryPicker' in window &&
      window.isSecureContext &&
      window.top === window.self &&
      typeof FileSystemDirectoryHandle !== 'undefined'
    );
  } catch {
    return false;
  }
}

/** Whose scanner this device has. */
export function scannerPlatform(): ScannerPlatform | undefined {
  if (isNative)
    return shellPlatform === 'android' && hasPlugin('TembrelDeviceMusic') ? 'android' : undefined;
  if (isDesktop) return desktopBridge?.music ? 'desktop' : undefined;
  return typeof window !== 'undefined' && webFoldersAvailable() ? 'web' : undefined;
}

/**
 * Each import sits inside a function, so nothing is loaded until loadScanner calls the one it
 * needs.
 */
const scanners: Record<ScannerPlatform, () => Promise<MusicScanner>> = {
  android: async () => (await import('./android')).androidScanner,
  desktop: async () => (await import('./desktop')).desktopScanner,
  web: async () => (await import('./web')).webScanner,
};

/** No device loads another's. */
export async function loadScanner(
  platform: string | undefined = scannerPlatform(),
): Promise<MusicScanner | undefined> {
  const own = scannerPlatform();
  // On a desktop a ref of the platform 'web' gives undefined here, even though a scanner for it
  // exists.
  return own && own === platform ? scanners[own]() : undefined;
}

export async function deviceSongUrl({ ref, title }: Track): Promise<string> {
  const scanner = await loadScanner(refPlatform(ref));
  if (!scanner) throw new Error(`"${title}" is a file on another device`);
  return scanner.url(ref);
}
