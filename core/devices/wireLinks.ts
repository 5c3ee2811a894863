/*
 * Starts, updates and stops the links as the account changes, and fills the ports through which
 * the music and brains code reach other devices. An account change runs `follow`, which stops
 * serving outside phase "ready", starts it on the first ready state and afterwards tells the links
 * what changed. The ports are set once and read the shared `serving` variable when called, so they
 * work with whatever links exist at that moment.
 */
import {
  brainsPorts,
  checkPlacedElsewhere,
  getProvider,
  modelShare,
  recheckDevice,
} from '@/core/brains';
import { withFallback } from '@/core/flow';
import { musicPorts } from '@/core/music';
import { helperFetch, isDesktop, isNative } from '@/core/platform';
import { deviceIdOfRef, player } from '@/core/player';
import { linkedDeviceName, platformFetch } from '@/core/server';
import { fillDirectory, openLinks } from './account/directory';
import { waitUntilOnline } from './links/waitUntilOnline';
import { fetchRemoteModel } from './models/fetchRemoteModel';
import type { PlanChat } from './models/modelRequest';
import { ModelServer } from './models/modelServer';
import { devicesPorts } from './ports';
import { type Serving, startServing } from './serving';
import { watchOfflineDevices } from './songs/offlineDevices';
import { remoteSongUrl } from './songs/remoteSongUrl';
import type { DeviceAccount, ListedDevice } from './types';

/** So that what starts with the links does not compete with the first song. */
const firstCheckMs = 4000;
const placeWaitMs = 10_000;

/**
 * Sorted, so that the same devices in another order don't count as a change: phone and kitchen
 * give "kitchen,phone" either way.
 */
const idsOf = (devices: readonly ListedDevice[]) =>
  devices
    .map(({ id }) => id)
    .sort()
    .join();

/** Runs the links of this device while it is linked, and gives the other rooms the use of them. */
export function wireLinks(account: DeviceAccount): () => void {
  const { hub } = account;
  let serving: Serving | undefined;
  let last = { approved: '', keyId: account.keyId };
  let online: readonly string[] | undefined;

  const me = () => (account.state.phase === 'ready' ? account.state.me : undefined);
  const approvedDevices = () => account.state.devices.filter(({ status }) => status === 'approved');
  const others = () => {
    const own = me();
    return own ? approvedDevices().filter(({ id }) => id !== own.id) : [];
  };
  const isApproved = (id: string) => approvedDevices().some((device) => device.id === id);
  const isThere = (id: string) => hub.online(id) || openLinks.to(id);
  const sharing = () => !!me()?.serves && account.canServe();

  const models = new ModelServer({
    me: () => me()?.id,
    enabled: () => modelShare.state.enabled,
    approved: isApproved,
    provider: getProvider,
    fetch: platformFetch,
    onActive: (count) => modelShare.setActive(count),
    ...(isDesktop && { planChat }),
  });

  const recheckOnline = () => {
    const now = others().filter((device) => device.online);
    const ids = now.map(({ id }) => id);
    const before = online;
    online = ids;
    // The first look after linking only sets the starting point; undefined means there is nothing
    // to compare with, unlike an empty list.
    if (!before) return;
    // With a and b online before and b and c now, c and a are rechecked and b is not. A changed id
    // is in just one of the two lists, so it doesn't come twice.
    const changed = [...ids, ...before].filter((id) => ids.includes(id) !== before.includes(id));
    for (const id of changed) recheckDevice(id).catch(() => {});
  };

  const start = (own: ListedDevice) => {
    const started = startServing({
      account,
      sharing,
      approved: isApproved,
      models: () => modelShare.serving(),
      fetchRespond: models.respond,
      onChange: () => fillDirectory(account.state),
    });
    serving = started;
    account.setArtFetcher(started.songs.fetchCover);
    setTimeout(() => {
      // By then these links may have stopped or given way to new ones, and the check belongs to
      // this start only.
      if (serving === started) checkPlacedElsewhere(own.id).catch(() => {});
    }, firstCheckMs);
  };

  const follow = () => {
    const own = me();
    if (!own) {
      modelShare.stop();
      online = undefined;
      const stopped = serving;
      // Cleared before the stop, so that whatever runs during it already finds no links.
      serving = undefined;
      if (stopped) account.setArtFetcher();
      stopped?.stop();
      return;
    }
    modelShare.start(own.id, account.canServe() || isDesktop || isNative, isDesktop);
    recheckOnline();
    const before = last;
    // Set before `start` as well, so that the next change is compared with the state the links
    // began with.
    last = { approved: idsOf(approvedDevices()), keyId: account.keyId };
    if (!serving) return start(own);
    const { links } = serving;
    // Who has only the old key is no device of the account any more, whatever the server says.
    if (last.keyId !== before.keyId) links.closeAll('not-approved');
    if (last.approved !== before.approved) links.peersChanged();
    // Told on every change while serving, since sharing can turn on or off while the approved
    // devices stay the same.
    links.sharingChanged();
  };

  openLinks.to = (id) => !!serving?.links.hasLink(id);
  musicPorts.songUrls.remote = async (track) => {
    // Comes before `serving` is read, so that links started during the wait are used for this
    // song.
    await placeKnown(account);
    return remoteSongUrl(track, serving && { hub, links: serving.links, songs: serving.songs });
  };
  brainsPorts.deviceLinks = {
    waitOnline: (id, signal) => waitUntilOnline(hub, () => isThere(id), { signal }),
    wake: () => hub.wake(),
    async fetch(...asked) {
      if (!serving) throw new Error('No device is linked');
      return fetchRemoteModel(serving.links, ...asked);
    },
  };
  const stops = [
    account.on('change', follow),
    modelShare.on(() => serving?.links.sharingChanged()),
    watchOfflineDevices({
      hub,
      hasLink: (id) => openLinks.to(id),
      devices: () => others().map(({ id }) => id),
      leaveOut(id) {
        const reason = `${linkedDeviceName(id) || 'Your other device'} is offline`;
        player.leaveOut(
          ({ source, ref }) => source === 'remote' && deviceIdOfRef(ref) === id,
          reason,
        );
      },
      back: () => void devicesPorts.songsBack().catch(() => {}),
    }),
  ];
  // For a look inside from the browser's console.
  if (typeof window !== 'undefined') {
    const { __tembrel: hooks } = window;
    const links = () => serving?.links.list() ?? [];
    // Hooks that are already there stay; `Object` turns a missing `devices` entry into an empty
    // object to spread.
    window.__tembrel = { ...hooks, devices: { ...Object(hooks?.devices), links } };
  }
  // The account may be ready already, and then no change need come to start the links.
  follow();
  return () => {
    for (const stop of stops) stop();
    modelShare.stop();
    serving?.stop();
    // The ports stay set: without `serving`, `openLinks.to` gives false, the model `fetch` rejects
    // and a first check still waiting does nothing.
    serving = undefined;
  };
}

/** A song may be pressed before the account's server has told what this device is. */
async function placeKnown(account: DeviceAccount): Promise<void> {
  const isKnown = () => account.state.phase !== 'loading';
  if (isKnown()) return;
  let off = () => {};
  // The promise runs its function at once, so `off` is the real unsubscriber before the wait
  // begins.
  const known = new Promise<void>((resolve) => {
    off = account.on('change', () => isKnown() && resolve());
  });
  // After ten seconds in "loading" the song goes on all the same, and `remoteSongUrl` is called
  // without links if none have started.
  await withFallback(known, placeWaitMs, undefined);
  off();
}

/** The helper runs the listener's ChatGPT plan on this computer. */
const planChat = (chat: PlanChat, signal: AbortSignal): Promise<Response> =>
  helperFetch('/api/ai/chat', {
    method: 'POST',
    headers: { 'content-type': 'application/json', accept: 'application/json' },
    body: JSON.stringify(chat),
    signal,
  });
