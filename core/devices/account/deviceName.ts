/*
 * Finds a first name for this device: from the desktop bridge, from the native plugin on Android,
 * or from the user agent in a browser. A general name stands in where the bridge or the plugin has
 * no answer.
 */
import {
  desktopBridge,
  desktopPlatformName,
  isDesktop,
  isNative,
  plugin,
  shellPlatform,
} from '@/core/platform';
import type { LinkedDevice } from '@/core/server';

export const devicesPlatform = (): LinkedDevice['platform'] =>
  isDesktop ? 'desktop' : shellPlatform;

/** What this device is called until the listener renames it. */
export async function defaultDeviceName(): Promise<string> {
  if (isDesktop) {
    const name = (await desktopBridge?.deviceName?.().catch(() => ''))?.trim();
    const system = desktopPlatformName();
    // A system that isn't in the table gets "PC" added, so "Windows" becomes "Windows PC".
    return name || { Mac: 'Mac', desktop: 'Computer' }[system] || `${system} PC`;
  }
  if (isNative && shellPlatform === 'ios') return 'iPhone';
  if (isNative) {
    const answer = await plugin('TembrelRemote')
      ?.deviceName?.()
      .catch(() => undefined);
    return answer?.name?.trim() || 'Android phone';
  }
  return browserDeviceName(navigator.userAgent);
}

/**
 * The first match wins. Edge and Opera also name Chrome, and Chrome names Safari, so the order
 * matters.
 */
const browsers: [string, RegExp][] = [
  ['Edge', /Edg\//],
  ['Opera', /OPR\/|Opera/],
  ['Firefox', /Firefox\/|FxiOS/],
  ['Chrome', /Chrome\/|CriOS/],
  ['Safari', /Safari\//],
];
/**
 * iPhones say "like Mac OS X" and Android says "Linux", so both come before those.
 */
const systems: [string, RegExp][] = [
  ['Windows', /Windows/],
  ['iPad', /iPad/],
  ['iPhone', /iPhone|iPod/],
  ['Android', /Android/],
  ['Chromebook', /CrOS/],
  ['Mac', /Mac OS X|Macintosh/],
  ['Linux', /Linux/],
];

export function browserDeviceName(userAgent: string): string {
  const nameIn = (list: [string, RegExp][]) => list.find(([, sign]) => sign.test(userAgent))?.[0];
  const system = nameIn(systems);
  return (nameIn(browsers) ?? 'Browser') + (system ? ` on ${system}` : '');
}
