import { saveSettings } from '@/core/db';
import { desktopBridge, isNative } from '@/core/platform';
import { askServer, type ServerConfig, serverClient } from '@/core/server';
import { sessionStore, whenSessionReady } from './session';
import { flushChanges, signOutHere } from './signOut';

/** Where the phone app finds the online service: the build sets it. */
const onlineService: string = import.meta.env.VITE_ONLINE_SERVICE ?? '';

/** The empty text is the page's own origin. */
export function defaultServerUrl(): string {
  if (desktopBridge) return desktopBridge.defaultServer ?? '';
  return isNative ? onlineService : '';
}

const digits = /^\d+\.\d+\.\d+\.\d+$/;
const ownNetworkNames = /(\.local|\.lan|\.home\.arpa|\.internal|\.ts\.net)$/;

/** Whether a host is on the listener's own network, where plain http is fine. */
export function isPrivateHost(host: string): boolean {
  const name = host.toLowerCase().replace(/^\[|\]$/g, '');
  if (name.includes(':')) return name === '::1' || /^(fc|fd|fe80:)/.test(name);
  if (!digits.test(name)) return !name.includes('.') || ownNetworkNames.test(name);
  const [a = 0, b = 0] = name.split('.').map(Number);
  return (
    a === 10 ||
    a === 127 ||
    (a === 192 && b === 168) ||
    (a === 172 && b >= 16 && b <= 31) ||
    (a === 100 && b >= 64 && b <= 127) ||
    (a === 169 && b === 254)
  );
}

/** A typed address as it is stored. Its errors are shown to the listener. */
export function normalizeServerUrl(text: string): string {
  const typed = text.trim();
  if (!typed) return '';
  const local = /^(localhost|127\.|10\.|192\.168\.|\d+\.\d+\.\d+\.\d+)/i.test(typed);
  const scheme = /^https?:\/\//i.test(typed) ? '' : local ? 'http://' : 'https://';
  if (!URL.canParse(scheme + typed)) throw new Error('That does not look like a server address.');
  const { protocol, host, hostname, pathname } = new URL(scheme + typed);
  if (protocol === 'http:' && !isPrivateHost(hostname)) {
    throw new Error(
      'Use https:// for a server on the internet. Plain http:// is only for a server on your own network.',
    );
  }
  return `${protocol}//${host}${pathname.replace(/\/+$/, '')}`;
}

/** Signing out would remove what the account has not got yet. */
export class UnsyncedChanges extends Error {
  override name = 'UnsyncedChanges';
}

/**
 * Switches to another server; the result is nothing when none answers there. It means signing out,
 * which removes the account's records from this device: only for a server that is there, and with
 * `loseChanges` also when the account has not got all of them.
 */
export async function connectServer(
  text: string,
  { loseChanges = false } = {},
): Promise<ServerConfig | undefined> {
  const address = normalizeServerUrl(text) || defaultServerUrl();
  if (address !== serverClient.baseUrl) {
    // A session that is still being restored would go along to the new server.
    await whenSessionReady();
    if (sessionStore.getState().session) {
      if (!(await askServer(address))) return undefined;
      if (!loseChanges && !(await flushChanges())) {
        throw new UnsyncedChanges(
          'Some changes on this device are not in your account yet. Sign out first, or try again when your server answers.',
        );
      }
      await signOutHere();
    }
    serverClient.configure({ baseUrl: address });
    await saveSettings({ serverUrl: address || undefined });
  }
  return serverClient.probe();
}

/** The server's host for display. */
export const serverHost = (): string =>
  serverClient.baseUrl.replace(/^https?:\/\//, '') || globalThis.location?.host || '';
