import { saveSettings } from '@/core/db';
import { desktopBridge, isNative } from '@/core/platform';
import { type ServerConfig, serverClient } from '@/core/server';
import { account, sessionStore } from '@/stores';
import { clearAir } from './air';
import { leaveAccount, whenSessionReady } from './session';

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
  const { protocol, host, hostname, pathname } = new URL(scheme + typed);
  if (protocol === 'http:' && !isPrivateHost(hostname)) {
    throw new Error(
      'Use https:// for a server on the internet. Plain http:// is only for a server on your own network.',
    );
  }
  return `${protocol}//${host}${pathname.replace(/\/+$/, '')}`;
}

/** Switches to another server; the result is nothing when it does not answer. */
export async function connectServer(text: string): Promise<ServerConfig | undefined> {
  const address = normalizeServerUrl(text) || defaultServerUrl();
  if (address !== serverClient.baseUrl) {
    // A session that is still being restored would go along to the new server.
    await whenSessionReady();
    if (sessionStore.getState().session) await leaveSafely();
    serverClient.configure({ baseUrl: address });
    await saveSettings({ serverUrl: address || undefined });
  }
  return serverClient.probe();
}

/**
 * Signing out removes the account's records from this device. What the old server has not got yet
 * would be gone, and that server is often the one that can't be reached any more.
 */
async function leaveSafely(): Promise<void> {
  if (!(await account.sync.flush())) {
    throw new Error(
      'Some changes on this device are not in your account yet. Sign out first, or try again when your server answers.',
    );
  }
  await clearAir();
  await leaveAccount();
}

/** The server's host for display. */
export const serverHost = (): string =>
  serverClient.baseUrl.replace(/^https?:\/\//, '') || globalThis.location?.host || '';
