/*
 * Creates the app's one devices manager and ties it to the platform, the server client and the
 * account. Options that are functions are asked when needed, so a later sign-in or server address
 * is picked up. The manager's events flow outwards from here: state changes fill the directory and
 * announce the music key, and hub events nudge the account sync. Loading this module is enough to
 * set all that up.
 */
import { accountSync, musicKeyChanged, setMusicKeyProvider } from '@/core/account';
import { scannerPlatform } from '@/core/folders';
import { isDesktop, isNative, logInShell, onAppWake, shellPlatform } from '@/core/platform';
import { serverClient } from '@/core/server';
import { cryptoAvailable } from '@/core/text';
import { SongCatalog } from '../catalog/songCatalog';
import { defaultDeviceName, devicesPlatform } from './deviceName';
import { createDevicesApi } from './devicesApi';
import { fillDirectory } from './directory';
import { DevicesManager } from './manager';
import { tabTurn } from './tabTurn';

/** Lets a browser share its music as an app does, for trying things out with two of them. */
const sharesForced = (() => {
  // Reading the storage can throw where the browser blocks it, and this runs while the module
  // loads.
  try {
    return localStorage.getItem('tembrel.serveDevices') === '1';
  } catch {
    return false;
  }
})();

const isApp = isDesktop || (isNative && shellPlatform === 'android');

export const devicesManager = new DevicesManager({
  client: createDevicesApi(),
  userId: () => serverClient.session?.user.id,
  supported: () =>
    cryptoAvailable() && 'RTCPeerConnection' in globalThis && 'WebSocket' in globalThis,
  // A browser that is made to share also presents itself as a desktop.
  platform: () => (sharesForced && !isApp ? 'desktop' : devicesPlatform()),
  canServe: () => isApp || sharesForced,
  defaultName: defaultDeviceName,
  baseUrl: () => serverClient.baseUrl,
  onWake(handler) {
    const offWake = onAppWake(handler);
    globalThis.addEventListener?.('online', handler);
    return () => {
      offWake();
      globalThis.removeEventListener?.('online', handler);
    };
  },
  onReachable: (handler) => serverClient.on('probe', () => serverClient.available && handler()),
  singleWindow: isNative || isDesktop,
  tabs: (next) => (isNative || isDesktop ? undefined : tabTurn('tembrel:hub', next)),
  // Without a document the state is undefined, which counts as visible.
  visible: () => globalThis.document?.visibilityState !== 'hidden',
  log(text) {
    console.warn(`[tembrel] devices: ${text}`);
    logInShell('warn', `devices: ${text}`);
  },
  songs: (device) =>
    new SongCatalog({
      client: device.options.client,
      context: () => device.catalogContext(),
      platform: scannerPlatform,
      isOnline: device.hub.online,
      onShared: (count, rev) => device.songsShared(count, rev),
    }),
});

devicesManager.on('change', fillDirectory);
serverClient.on('unauthorized', () => void devicesManager.sessionEnded());
devicesManager.hub.on('sync', () => accountSync.nudged());
// While the line was gone nobody told this device what the others changed.
devicesManager.hub.on('close', () => {
  // Takes itself off at the first opening, so one lost line leads to one nudge.
  const off = devicesManager.hub.on('open', () => {
    off();
    accountSync.nudged();
  });
});

setMusicKeyProvider(devicesManager.syncKey);
let wasReady = false;
devicesManager.on('change', ({ phase }) => {
  // Goes on only when the phase enters or leaves "ready": from "loading" to "error" nothing is
  // announced, from "loading" to "ready" it is.
  if ((phase === 'ready') === wasReady) return;
  wasReady = !wasReady;
  musicKeyChanged();
});

if (typeof window !== 'undefined') {
  // For a look inside from the browser's console.
  window.__tembrel = { ...window.__tembrel, devices: { manager: devicesManager } };
  // Loaded apart from the rest, so a failure here leaves the manager working without links.
  import('../wireLinks').then(
    ({ wireLinks }) => wireLinks(devicesManager),
    (error) => console.warn('[tembrel] devices: could not load the links', error),
  );
}
