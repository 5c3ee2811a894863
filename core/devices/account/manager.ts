/*
 * Keeps this device's membership in step with the account's server, and makes, takes, hands on or
 * replaces the account key. A stay begins with start(), which sets the user and runs the first
 * load, and ends with stop(), whose aborted signal tells running loads that their result no longer
 * counts. Actions such as approving or renaming go through one queue, work on the shared
 * Membership and end with a reload, and subscribers of its store hear the new state. Joining,
 * recovery and resets also hold back the list while they run.
 */
import {
  accountKeyId,
  deriveSubkey,
  newAccountKey,
  newRecoveryKeyBytes,
  openWithRecoveryKey,
  type SyncKey,
  sealWithRecoveryKey,
  wrapAccountKeySigned,
} from '@/core/account';
import { serial, withFallback } from '@/core/flow';
import { ApiError, isOfflineError } from '@/core/server';
import { errorMessage } from '@/core/text';
import { waitUntilOnline } from '../links/waitUntilOnline';
import type { CoverFetcher, DeviceAccount } from '../types';
import type { DeviceRecord } from './devicesApi';
import type { DeviceHub } from './hub';
import { loadDevices } from './load';
import { isStatus, Membership, type MembershipOptions } from './membership';
import { pairMacKey } from './pairCode';
import { recoveryKeyBytes, recoveryKeyText } from './recoveryKey';
import { approveItself, ensureRegistered, rebind, sendOwnKey } from './registering';
import type { DevicesState } from './state';
import { deleteAccountKey, storeLeftDevice, storePairingRecords } from './stored';
import { type Watched, watchDevices } from './watch';

const leaveLimitMs = 5000;
const startWaitMs = 10_000;
const retryMs = 30_000;
const maxName = 60;

/** This device's place among the account's, and all that the listener can do about it. */
export class DevicesManager implements DeviceAccount {
  readonly #device: Membership;
  readonly hub: DeviceHub;
  /**
   * Work in this queue must not await another queued method, or it would wait for itself. That is
   * why #createKey and #removeListed are plain helpers.
   */
  readonly #inTurn = serial();
  #refreshing?: Promise<void>;
  #again = false;
  #started: Promise<void> = Promise.resolve();
  #watched?: Watched;
  /**
   * Kept without the device id, because the derived key depends on the account key alone.
   */
  #syncKey?: Omit<SyncKey, 'deviceId'>;

  constructor(options: MembershipOptions) {
    this.#device = new Membership(options);
    this.hub = this.#device.hub;
    this.#device.refused = () => void this.refresh();
  }

  get state(): DevicesState {
    return this.#device.state;
  }

  /** For screens. */
  get store() {
    return this.#device.store;
  }

  get keyId(): string | undefined {
    return this.#device.ring?.keyId;
  }

  on = (_: 'change', handler: (state: DevicesState) => void): (() => void) =>
    this.#device.store.subscribe(handler);

  canServe = (): boolean => this.#device.options.canServe();

  start(): Promise<void> {
    const device = this.#device;
    const userId = device.options.userId();
    // A second start for the same user gets the first load's promise and resets nothing.
    if (userId && userId === device.userId) return this.#started;
    this.stop();
    if (!userId) return Promise.resolve();
    if (!device.options.supported()) {
      device.restart({ phase: 'unsupported' });
      return Promise.resolve();
    }
    // The user id has to be set before refresh(), which does nothing without one.
    device.userId = userId;
    device.restart({ phase: 'loading' });
    // The watcher exists before the first load, so that this load can already ask for a later one
    // through againIn.
    this.#watched = watchDevices(device, () => this.refresh());
    this.#started = this.refresh();
    return this.#started;
  }

  stop(): void {
    const device = this.#device;
    // Work that took the old signal sees it aborted, while whatever starts next gets a fresh one.
    device.stay.abort();
    device.stay = new AbortController();
    device.userId = device.identity = device.ring = device.pairNote = device.clockNote = undefined;
    device.tryAgain = device.changing = false;
    // Without this, the next user's first refresh would join the load of the one before.
    this.#refreshing = undefined;
    this.#watched?.stop();
    device.hub.stop();
    device.songs.stop();
    device.pairings.stop();
    // Subscribers hear nothing when the state is already signed out and lists no devices.
    if (device.state.phase !== 'signed-out' || device.state.devices.length) device.restart();
  }

  /** Who asks while a load runs gets the one after it. */
  refresh = (): Promise<void> => {
    const device = this.#device;
    if (!device.userId) return Promise.resolve();
    // Three calls during one load lead to a single further load, and all of them share the promise
    // that settles after it.
    if (this.#refreshing) {
      this.#again = true;
      return this.#refreshing;
    }
    const { signal } = device.stay;
    const againIn = (ms: number) => this.#watched?.refreshIn(ms);
    const run = async () => {
      do {
        // Cleared before the load, so that a call made while it runs sets it again and is not
        // lost.
        this.#again = false;
        await loadDevices(device, { againIn }).catch((error) => {
          // A failure from a stay that has ended must not show up in the next one.
          if (!signal.aborted) device.fail(errorMessage(error));
        });
      } while (this.#again && !signal.aborted);
      // Nobody may look at this device for days, whose songs the others want.
      if (device.tryAgain && !signal.aborted) againIn(retryMs);
      // The await in the loop has given control back by now, so running is assigned. The
      // comparison keeps a run left over from an earlier stay from clearing a newer one.
      if (this.#refreshing === running) this.#refreshing = undefined;
    };
    const running: Promise<void> = run();
    this.#refreshing = running;
    return running;
  };

  /** The songs of the other devices stop coming in until the next look at the list. */
  restSongs = (): void => this.#device.songs.rest();

  /** Before a sign-out, or before this device is emptied. */
  async leave(): Promise<void> {
    const device = this.#device;
    // The user and the id are read before stop(), which clears both.
    const { userId } = device;
    const id = device.state.me?.id ?? device.identity?.deviceId;
    this.stop();
    const limit = { timeoutMs: leaveLimitMs };
    // True if there was nothing to remove, the removal went through, or the server answered 404. A
    // timeout or other error gives false, and then the id is stored under the user after the local
    // data is cleared.
    const heard =
      !id ||
      (await device.options.client.remove('me', limit).then(
        () => true,
        (error) => isStatus(error, 404),
      ));
    if (userId) await this.forgetHere();
    // Else its songs would stand in the others' libraries twice once it is back.
    if (userId && !heard) await storeLeftDevice(userId, id).catch(() => {});
  }

  /** The account is gone, and this device's place with it. */
  async forgetHere(): Promise<void> {
    this.stop();
    // A failure is only logged, so that leave() can still go on to its last step.
    await this.#device.forgetThisDevice().catch((error) => {
      const text = '[tembrel] devices: could not forget this device';
      console.warn(text, errorMessage(error));
    });
  }

  /** The server no longer takes the sign-in. Who signs in again is the same device. */
  async sessionEnded(): Promise<void> {
    const { userId, songs } = this.#device;
    this.stop();
    try {
      // The key, the pairing records and the songs go, but forgetThisDevice() is not called, so
      // the stored identity is left for the next sign-in.
      await deleteAccountKey();
      if (userId) await storePairingRecords(userId, []);
      await songs.removeAll();
    } catch (error) {
      const text = '[tembrel] devices: could not clear after the session ended';
      console.warn(text, errorMessage(error));
    }
  }

  /** Makes the account's key here; its recovery key is shown once. */
  setup = (): Promise<{ recoveryKey: string }> =>
    this.#change(async () => {
      try {
        return { recoveryKey: await this.#createKey() };
      } catch (error) {
        // Another device made the key first. Only this case gets the text that says what to do;
        // other errors pass through.
        if (!isStatus(error, 409, 'key_exists')) throw error;
        throw new ApiError(
          409,
          'key_exists',
          'Your account already has a key. Approve this device on one of your other devices, or use your recovery key.',
        );
      }
    });

  async #createKey(): Promise<string> {
    const device = this.#device;
    const key = newAccountKey();
    const keyId = await accountKeyId(key);
    const recoveryKey = newRecoveryKeyBytes();
    const recovery = await sealWithRecoveryKey(key, keyId, recoveryKey);
    await this.#keepRecovery(recovery, () =>
      sendOwnKey(device, { key, keyId }, (wrappedKey) =>
        device.options.client.createKey({ keyId, recovery, wrappedKey }),
      ),
    );
    // Taken only once the server has accepted it, so a refused key, as with a 409, is never stored
    // here.
    await device.takeKey(key, keyId);
    return recoveryKeyText(recoveryKey);
  }

  /** The key to it is shown only now: where no answer came, the account may have it all the same. */
  async #keepRecovery(recovery: string, send: () => Promise<unknown>): Promise<void> {
    try {
      await send();
    } catch (error) {
      // After an offline error the request may still have arrived. If the server now holds exactly
      // this sealed text, only the answer was lost and the call counts as done; otherwise the
      // first error stands.
      const kept =
        isOfflineError(error) &&
        (await this.#device.options.client.getKey().catch(() => undefined));
      if (!kept || kept.recovery !== recovery) throw error;
    }
  }

  /** Asks the other devices for the account key. */
  join = (): Promise<void> =>
    this.#change(async () => {
      const device = this.#device;
      const { client } = device.options;
      const { phase, me: before } = device.state;
      if (phase === 'ready') return;
      if (phase === 'reset') {
        // The replaced key has to go before this device asks for the new one.
        await device.dropKey();
        device.publish({ resetBy: undefined, resetAt: undefined });
      }
      if (before?.status === 'approved' && !device.ring) {
        // Only a device that asks anew can be approved.
        device.hub.stop();
        // A failed removal doesn't stop the join, which goes on as if this device were not listed.
        await client.remove(before.id).catch(() => {});
        device.publish({ me: undefined });
      }
      if (!device.state.me) await this.#reclaim();
      const me = await ensureRegistered(device);
      if (me.status === 'pending') await approveItself(device, me);
    });

  /** The server may still know this device from an earlier sign-in. */
  async #reclaim(): Promise<void> {
    const device = this.#device;
    const { deviceId, publicKey } = device.identity ?? {};
    if (!deviceId) return;
    const { devices } = await device.options.client.list();
    const listed = devices.find(({ id }) => id === deviceId);
    // The same id with another public key is not this device's key pair, so it is left alone and
    // join() goes on to ensureRegistered().
    if (listed?.publicKey !== publicKey || !listed) return;
    try {
      device.publish({ me: await rebind(device, listed) });
    } catch (error) {
      // In both cases the old entry can't be used, and me stays unset. Other errors end the join.
      const isGone = isStatus(error, 404) || isStatus(error, 409, 'device_key_mismatch');
      if (!isGone) throw error;
    }
  }

  recover = async (typed: string): Promise<void> => {
    // Read before queueing, so that text which can't be parsed fails at once, without a request or
    // a reload.
    const recoveryKey = recoveryKeyBytes(typed);
    return this.#change(async () => {
      const { client } = this.#device.options;
      const { keyId, recovery } = await client.getKey().catch((error) => {
        if (!isStatus(error, 404)) throw error;
        const text = 'Your account has no key yet. Set up Your devices on this device.';
        throw new ApiError(404, 'no_key', text);
      });
      // If this fails, nothing has been sent or stored yet.
      const key = await openWithRecoveryKey(recovery, keyId, recoveryKey);
      await sendOwnKey(this.#device, { key, keyId }, client.recover);
      await this.#device.takeKey(key, keyId);
    });
  };

  cancelJoin = (): Promise<void> =>
    this.#change(async () => {
      const { me } = this.#device.state;
      // If the server can't be reached this throws, and the local data stays for another try.
      if (me) await this.#removeListed(me.id);
      await this.#device.forgetThisDevice();
    });

  /** Gives the account a new key, which only this device holds. */
  resetKey = (): Promise<{ recoveryKey: string }> =>
    this.#change(async () => {
      // Deleted on the server first: if that fails, this device still holds its key.
      await this.#device.options.client.deleteKey();
      await this.#device.dropKey();
      return { recoveryKey: await this.#createKey() };
    });

  newRecoveryKey = (): Promise<string> =>
    this.#inTurn(async () => {
      // The account key and its id stay the same. Only the sealed copy on the server is replaced,
      // so the other devices need nothing new and no reload follows.
      const { amk, keyId } = this.#device.requireRing();
      const recoveryKey = newRecoveryKeyBytes();
      const recovery = await sealWithRecoveryKey(amk, keyId, recoveryKey);
      const { client } = this.#device.options;
      await this.#keepRecovery(recovery, () => client.putRecovery({ keyId, recovery }));
      return recoveryKeyText(recoveryKey);
    });

  /** Starts the check of codes with a device that asks to join. */
  async pair(deviceId: string): Promise<void> {
    const { hub, pairings } = this.#device;
    this.#device.requireRing();
    // Another tab of this device may have the line.
    await waitUntilOnline(hub, () => hub.connected);
    // The wait may outlast the sign-in or the key, so this is checked again, and the list is read
    // only now.
    this.#device.requireRing();
    const { status, publicKey } = this.#listed(deviceId);
    if (status !== 'pending') throw notAsking();
    await pairings.approver.start(deviceId, publicKey);
  }

  /** The listener saw the code that this device shows on the one that lets it in. */
  codeMatches = (code: string): Promise<void> =>
    this.#act(async () => this.#device.pairings.joiner.codeMatches(code));

  cancelPair = (deviceId: string): void => this.#device.pairings.approver.cancel(deviceId);

  approve = (deviceId: string): Promise<void> =>
    this.#act(async () => {
      const { pairings, identity, options } = this.#device;
      const { amk, keyId } = this.#device.requireRing();
      const { status, name, publicKey } = this.#listed(deviceId);
      // Approved already, perhaps from another device: the check is closed and no second key is
      // sent.
      if (status === 'approved') return pairings.approver.done(deviceId);
      const values = pairings.approver.approval(deviceId);
      if (!values || !identity?.deviceId)
        throw new Error('Wait until the code shows on both devices, then approve.');
      const { pid, pn } = values;
      // The key is wrapped for pn, the public key that the compared codes cover. If the list now
      // names another one, the codes say nothing about it.
      if (pn !== publicKey) throw new Error(`${name}'s request changed. Start the approval again.`);
      // The joiner derives the same key in checkApprovalMac() from its own private key and pa. It
      // also compares by and pid with its record, so both must come from this very check.
      const macKey = await pairMacKey(identity.privateJwk, pn, values);
      const signer = { by: identity.deviceId, pid, macKey };
      const wrappedKey = await wrapAccountKeySigned(amk, keyId, deviceId, pn, signer);
      await options.client.approve(deviceId, wrappedKey);
      // Closed only after the server took the approval, so a failed request leaves the check in
      // place.
      pairings.approver.done(deviceId);
    });

  deny = (deviceId: string): Promise<void> =>
    this.#act(async () => {
      await this.#device.options.client.deny(deviceId);
      this.#device.pairings.approver.done(deviceId);
    });

  rename = (deviceId: string, typed: string): Promise<void> =>
    this.#act(async () => {
      // "  Living   room " becomes "Living room", and the limit applies to that result.
      const name = typed.trim().replace(/\s+/g, ' ');
      if (!name) throw new Error('Give the device a name');
      if (name.length > maxName) throw new Error('Use at most 60 characters');
      await this.#device.options.client.update(deviceId, { name });
    });

  remove = (deviceId: string): Promise<void> =>
    this.#act(async () => {
      await this.#removeListed(deviceId);
      const { identity, state } = this.#device;
      // Either id may be this device's: the identity can know its id while me is not set.
      if ([identity?.deviceId, state.me?.id].includes(deviceId))
        await this.#device.forgetThisDevice();
    });

  setServing = (serves: boolean): Promise<void> =>
    this.#act(async () => {
      const { state, options, songs } = this.#device;
      if (!state.me) throw new Error('Set up this device first');
      // Turning sharing off is allowed on every platform.
      if (serves && !this.canServe())
        throw new Error('Only the desktop app and the Android app can share music');
      await options.client.update(state.me.id, { serves });
      // catalogContext() works out serving from state.me, so the new value goes in before
      // songs.publish() runs.
      this.#device.publish({ me: { ...state.me, serves } });
      if (!serves) await songs.publish();
    });

  async #removeListed(id: string): Promise<void> {
    await this.#device.options.client.remove(id).catch((error) => {
      // A device that is already gone counts as removed.
      if (!isStatus(error, 404)) throw error;
    });
  }

  #listed(deviceId: string): DeviceRecord {
    const listed = this.state.devices.find(({ id }) => id === deviceId);
    if (!listed) throw notAsking();
    return listed;
  }

  /** One after the other, each with a look at the list afterwards. */
  #act<Result>(work: () => Promise<Result>): Promise<Result> {
    return this.#inTurn(async () => {
      // Checked when the turn comes, not at the call: after a sign-out in between, waiting work is
      // refused before it begins.
      this.#device.requireUser();
      try {
        return await work();
      } finally {
        // Runs after a failure too, and is awaited so that the next action in the queue starts
        // from a fresh list.
        await this.refresh();
      }
    });
  }

  /** For what changes this device's own place: nobody looks at the list until it is done. */
  #change<Result>(work: () => Promise<Result>): Promise<Result> {
    return this.#act(async () => {
      const { stay } = this.#device;
      // A load already under way finishes first, so that it can't write into the middle of the
      // change.
      await this.#refreshing;
      this.#device.changing = true;
      try {
        return await work();
      } finally {
        // After a stop() the flag belongs to the next stay and must not be touched. Otherwise it
        // is cleared before the reload in #act.
        if (!stay.signal.aborted) this.#device.changing = false;
      }
    });
  }

  /** The key under which the account's lists are locked, for the sync. */
  syncKey = async (): Promise<SyncKey | undefined> => {
    const device = this.#device;
    // Waits for the first load, but ten seconds at most; then whatever is known by now decides.
    await withFallback(this.#started, startWaitMs, undefined);
    const { ring, state } = device;
    const deviceId = state.me?.id ?? device.identity?.deviceId;
    // While loading or after an error, a stored key will do. In other phases, such as pending or
    // reset, there is no key to give.
    if (!ring || !deviceId || !['ready', 'loading', 'error'].includes(state.phase))
      return undefined;
    // Derived again only when the account key has changed.
    if (this.#syncKey?.keyId !== ring.keyId)
      this.#syncKey = { keyId: ring.keyId, key: await deriveSubkey(ring.amk, 'sync') };
    return { ...this.#syncKey, deviceId };
  };

  isOnline = (id: string): boolean =>
    this.state.devices.find((device) => device.id === id)?.online ?? false;

  localSong = (shareId: string) => this.#device.songs.localSong(shareId);
  localArt = (artworkId: string) => this.#device.songs.localArt(artworkId);

  setArtFetcher(fetcher?: CoverFetcher): void {
    const { songs, state, hub } = this.#device;
    songs.setCoverFetcher(fetcher);
    if (!fetcher || state.phase !== 'ready') return;
    // Covers are asked for again only from other devices that are online now.
    for (const { id } of state.devices)
      if (id !== hub.me && hub.online(id))
        this.#device.inBackground('could not fetch covers', songs.retryCovers(id));
  }

  setActiveStreams(count: number): void {
    // A count of -1 becomes 0, and an unchanged count publishes nothing.
    const activeStreams = Math.max(0, count);
    if (activeStreams !== this.state.activeStreams) this.#device.publish({ activeStreams });
  }
}

const notAsking = () => new Error('That device is not asking to join any more');
