/*
 * Fetches the account's device list and settles on one phase for this device, then publishes it
 * and starts or stops the hub and the songs to match. loadDevices runs the steps in a fixed order:
 * the list, a removal still owed, this device's own record, the comparison of keys, the phase.
 * They share the Membership and the one list object, which some steps change in place for those
 * that follow. A key other than the held one is never adopted here; it leads to the "reset" phase.
 */
import { errorMessage } from '@/core/text';
import type { DeviceList, DeviceRecord } from './devicesApi';
import { isStatus, type Membership } from './membership';
import { pairingProblemText } from './pairingTexts';
import { approveItself, askAgain, askAgainMs, rebind } from './registering';
import type { DevicesPhase } from './state';
import { readLeftDevice, storeLeftDevice } from './stored';
import { takeKey } from './takeKey';

const maxDevices = 100;

export interface LoadOptions {
  /** Asks for another load, after what this one had to put off. */
  againIn(ms: number): void;
}

/** Asks the server for the account's devices, and works out where this one stands among them. */
export async function loadDevices(device: Membership, options: LoadOptions): Promise<void> {
  const { userId, stay } = device;
  // Asked again after the waits, since the membership may have ended or begun to change meanwhile,
  // and an outdated load must not publish over that.
  const isStale = () => stay.signal.aborted || device.changing;
  if (!userId || isStale()) return;
  await device.readStored(userId);
  await device.songs.belongTo(userId);
  const list = await fetchList(device, stay.signal);
  if (!list || isStale()) return;
  await removeLeftDevice(device, userId, list);
  if (isStale()) return;

  const found = await findThisDevice(device, list, isStale);
  if (found === 'failed' || isStale()) return;
  device.tryAgain = false;
  // A record with another public key is not this device, even if the server says so. It counts as
  // not listed, and the phase becomes "off" or "join".
  const mine = found?.publicKey === device.identity?.publicKey ? found : undefined;
  if (mine && mine.id !== device.identity?.deviceId)
    await device.changeIdentity({ deviceId: mine.id });

  // The key in use goes before the remembered id. A device that has neither skips the comparison,
  // so a new one is not told of a reset.
  const heldKeyId = device.ring?.keyId ?? device.identity?.keyId;
  if (isStale()) return;
  if (heldKeyId && heldKeyId !== list.key?.id) {
    // This device began to start over, and didn't get as far as the new key.
    const isOwnDoing = mine && !list.key && list.reset?.by === mine.id;
    // A list without any key also counts as a reset, unless the server names this device as the
    // one that did it. In that case the old key is dropped, and decidePhase answers "off".
    if (!isOwnDoing) return showReset(device, list, mine);
    await device.dropKey();
  }

  const place = await decidePhase(device, list, mine, options);
  if (!place || isStale()) return;
  publishPlace(device, list, place);
  afterLoad(device);
}

/** What a sign-out could not tell the server is told now. */
async function removeLeftDevice(
  { options }: Membership,
  userId: string,
  list: DeviceList,
): Promise<void> {
  const left = await readLeftDevice(userId);
  if (!left) return;
  // If the server no longer lists the device, there is nothing to tell it and only the note is
  // cleared.
  if (list.devices.some(({ id }) => id === left)) {
    try {
      await options.client.remove(left);
      list.devices = list.devices.filter(({ id }) => id !== left);
    } catch (error) {
      // After any failure but a 404 the note stays, so the next load tries again. A 404 means that
      // the device is gone already.
      if (!isStatus(error, 404)) return;
    }
  }
  await storeLeftDevice(userId);
}

async function fetchList(device: Membership, signal: AbortSignal): Promise<DeviceList | undefined> {
  try {
    const list = await device.options.client.list();
    return { ...list, devices: mostImportant(list, device.identity?.deviceId) };
  } catch (error) {
    if (signal.aborted) return undefined;
    // What was offered until now is still there: a proxy answers so while its server starts anew.
    if (isStatus(error, 404) && !device.state.devices.length) {
      device.hub.stop();
      const text = 'This server does not offer Your devices yet';
      device.restart({ phase: 'unsupported', error: text });
      device.tryAgain = true;
    } else device.fail(errorMessage(error));
    return undefined;
  }
}

/** Anybody with the account's password can make thousands ask to join, which no page could show. */
function mostImportant({ me, devices }: DeviceList, ownId: string | undefined): DeviceRecord[] {
  if (devices.length <= maxDevices) return devices;
  // This device comes first, then approved ones, then the rest; the sort is stable, so each group
  // keeps the server's order. Of 150 devices with this one, 3 other approved and 146 pending, the
  // first 96 pending ones remain.
  const rank = ({ id, status }: DeviceRecord) =>
    id === me || id === ownId ? 0 : status === 'approved' ? 1 : 2;
  return devices.toSorted((a, b) => rank(a) - rank(b)).slice(0, maxDevices);
}

/** The list's own word for it, or what this device remembers of itself. */
async function findThisDevice(
  device: Membership,
  list: DeviceList,
  isStale: () => boolean,
): Promise<DeviceRecord | 'failed' | undefined> {
  const me = list.devices.find(({ id }) => id === list.me);
  const { identity } = device;
  // The server's word is enough. What follows is for a server that names no device, or one not in
  // the list, while this one remembers its id.
  if (me || !identity?.deviceId) return me;
  const listed = list.devices.find(({ id }) => id === identity.deviceId);
  if (!listed) {
    await device.forgetThisDevice();
    return undefined;
  }
  // That id belongs to another key pair.
  if (listed.publicKey !== identity.publicKey) return undefined;
  try {
    const bound = await rebind(device, listed);
    // The new record takes the old one's place in the list, so that later steps find the same
    // object in both.
    list.devices = list.devices.map((other) => (other === listed ? bound : other));
    return bound;
  } catch (error) {
    // The load is outdated, so it ends without publishing an error. "failed" makes loadDevices
    // stop, whereas undefined would let it go on as for an unlisted device.
    if (isStale()) return 'failed';
    if (isStatus(error, 404)) {
      await device.forgetThisDevice();
      return undefined;
    }
    if (isStatus(error, 409, 'device_key_mismatch')) return undefined;
    device.fail(`This device could not reconnect to Your devices. ${errorMessage(error)}`);
    return 'failed';
  }
}

interface Place {
  phase: DevicesPhase;
  me?: DeviceRecord;
}

/** Nothing when it can't be told now; the failure is published. */
async function decidePhase(
  device: Membership,
  { key, devices }: DeviceList,
  me: DeviceRecord | undefined,
  options: LoadOptions,
): Promise<Place | undefined> {
  // The order matters: without a key there is nothing to join or wait for, so even a pending
  // device gets "off".
  if (!key) return { phase: 'off', me };
  if (!me) return { phase: 'join' };
  if (me.status === 'pending') {
    if (!(await approveItself(device, me))) return { phase: 'pending', me };
    // Changes the record inside the list as well, since it is the same object, so the published
    // devices agree with the phase.
    return { phase: 'ready', me: Object.assign(me, { status: 'approved' }) };
  }
  // A device that already holds the key ring doesn't ask for the key again.
  const taken = device.ring ? 'ok' : await takeKey(device, me, key.id);
  if (taken === 'ok') return { phase: 'ready', me };
  if (taken === 'passing') return undefined;
  if (taken === 'unanswered') return { phase: 'pending', me };

  // From here on the server calls this device approved, but the key it offers did not pass the
  // check. It stays pending and asks to join anew, as long as it hasn't done so too recently.
  device.pairings.stop();
  device.pairNote = pairingProblemText('unchecked');
  const now = device.now();
  const wait = device.askAgainAt - now;
  let renewed: DeviceRecord | undefined;
  // If askAgainAt is still 20 seconds ahead, nothing is asked and another load is ordered for
  // then. The next time is set before the request, so that a load running meanwhile doesn't ask as
  // well.
  if (wait <= 0) {
    device.askAgainAt = now + askAgainMs;
    renewed = await askAgain(device, me);
  }
  // Nobody can approve a device that the server takes for approved.
  if (!renewed) options.againIn(wait > 0 ? wait : askAgainMs);
  else devices.splice(devices.indexOf(me), 1, renewed);
  return { phase: 'pending', me: renewed ?? me };
}

function publishPlace(device: Membership, list: DeviceList, { phase, me }: Place): void {
  const { pairings, options, clockNote, hub } = device;
  if (phase === 'ready') {
    // Closes the checks of devices that are no longer pending, be it that they were approved
    // elsewhere or have left the list.
    for (const id of pairings.approver.shown.keys())
      if (list.devices.find((other) => other.id === id)?.status !== 'pending')
        pairings.approver.done(id);
  } else if (phase !== 'pending') pairings.stop();
  const devices = device.withPresence(list.devices);
  device.publish({
    ...{ phase, devices, relay: list.relay, canServe: options.canServe() },
    me: devices.find(({ id }) => id === me?.id) ?? me,
    ...{ error: clockNote?.text, clockOffMinutes: clockNote?.minutes },
    ...{ connected: hub.connected, resetBy: undefined, resetAt: undefined },
  });
  device.publish(device.pairingView());
}

function afterLoad(device: Membership): void {
  const { state, hub, songs, ring } = device;
  if (state.me) {
    hub.start();
    // A hub that was refused gets another try after a new registration. The flag is cleared below,
    // so one registration gives one such try.
    if (hub.refused && device.registeredAnew) hub.wake();
    device.registeredAnew = false;
  } else hub.stop();
  if (state.phase === 'ready') {
    songs.start();
    // The load doesn't wait for the songs, and their failure leaves the phase as it is.
    device.inBackground('publish failed', songs.publish());
    device.inBackground('could not read the songs of other devices', songs.pull());
    return;
  }
  songs.stop();
  if (state.sharedSongs) device.publish({ sharedSongs: 0 });
  // While the key ring is held the songs are only stopped; without it they are removed too.
  if (!ring) device.inBackground('could not remove songs', songs.removeAll());
}

/** The account has another key than the one this device knows. */
function showReset(device: Membership, list: DeviceList, me: DeviceRecord | undefined): void {
  const { key, reset, devices } = list;
  // The first of this device's record and the key that has a reset time tells who did it and when.
  // The list's own note serves if neither has one.
  const { resetBy, resetAt } = [me, key].find((known) => known?.resetAt) ?? {
    resetBy: reset?.by,
    resetAt: reset?.at,
  };
  device.pairings.stop();
  device.hub.stop();
  device.songs.stop();
  // The name stays undefined when this device did the reset itself, or when the one that did is no
  // longer listed.
  device.publish({
    ...{ phase: 'reset', me, devices, relay: list.relay },
    resetBy: devices.find(({ id }) => id === resetBy && id !== me?.id)?.name,
    ...{ resetAt, connected: false, sharedSongs: 0, error: undefined, clockOffMinutes: undefined },
    ...device.pairingView('reset'),
  });
  device.inBackground('could not remove songs', device.songs.removeAll());
}
