import {
  type AccountKeyRing,
  accountKeyId,
  newDeviceKeyPair,
  openAccountKey,
} from '@/core/account';
import { createStore } from '@/core/flow';
import { ApiError, isDeviceOnline } from '@/core/server';
import { type Bytes, errorMessage } from '@/core/text';
import type { CatalogContext } from '../catalog/context';
import type { ClockNote } from './clockNote';
import type { DeviceRecord, DevicesApi } from './devicesApi';
import { DeviceHub, type HubOptions } from './hub';
import { Pairings, pairTimeoutMs } from './pairings';
import { pairingProblemText } from './pairingTexts';
import type { SharedSongs } from './sharedSongs';
import { type DevicesState, signedOut } from './state';
import {
  changeIdentity,
  type DeviceIdentity,
  deleteAccountKey,
  forgetStoredDevice,
  readAccountKey,
  readIdentity,
  readPairingRecords,
  storeAccountKey,
  storeNewIdentity,
  storePairingRecords,
} from './stored';

export interface MembershipOptions
  extends Pick<
    HubOptions,
    'baseUrl' | 'onWake' | 'singleWindow' | 'visible' | 'tabs' | 'log' | 'socket' | 'random'
  > {
  client: DevicesApi;
  userId(): string | undefined;
  /** Whether this browser has what links to other devices need. */
  supported(): boolean;
  platform(): DeviceRecord['platform'];
  canServe(): boolean;
  defaultName(): Promise<string>;
  /** Hears each time the account's server answers. */
  onReachable(handler: () => void): () => void;
  songs(membership: Membership): SharedSongs;
  now?(): number;
  pairTimeoutMs?: number;
}

/** What this device knows of its place among the account's, for all that read or change it. */
export class Membership {
  readonly options: MembershipOptions;
  readonly store = createStore<DevicesState>(() => ({ ...signedOut, canServe: false }));
  readonly hub: DeviceHub;
  readonly pairings: Pairings;
  readonly songs: SharedSongs;
  userId?: string;
  identity?: DeviceIdentity;
  ring?: AccountKeyRing;
  /** Ends with the stay of one user; whoever waited looks at its signal. */
  stay = new AbortController();
  /** This device is changing its place: what the server lists meanwhile means nothing. */
  changing = false;
  /** When it may next ask to be approved anew. */
  askAgainAt = 0;
  /** The last load failed for a reason that passes. */
  tryAgain = false;
  /** The server knows this device again, which it had refused. */
  registeredAnew = false;
  /** Why this device didn't take the key that it was given. */
  pairNote?: string;
  clockNote?: ClockNote;

  constructor(options: MembershipOptions) {
    this.options = options;
    const { client, baseUrl, onWake, singleWindow, visible, tabs, log, socket, random } = options;
    const { now } = this;
    this.hub = new DeviceHub({
      ...{ baseUrl, onWake, singleWindow, visible, tabs, log, socket, random, now },
      ticket: client.socketTicket,
      signalKey: () => this.ring?.signal,
      me: () => this.identity?.deviceId,
      onRefused: () => this.refused(),
    });
    this.pairings = new Pairings({
      send: (device, text) => this.hub.sendPair(device, text),
      identity: () => this.identity,
      accepting: () => {
        const { phase, me } = this.state;
        return phase === 'pending' && me?.status === 'pending' && !this.ring;
      },
      onChange: () => this.publish(this.pairingView()),
      onRecords: (records) => {
        if (this.userId) void storePairingRecords(this.userId, records).catch(() => {});
      },
      now,
      timeoutMs: options.pairTimeoutMs ?? pairTimeoutMs,
    });
    this.songs = options.songs(this);
  }

  now = (): number => (this.options.now ?? Date.now)();

  /** Set by whoever loads the list of devices. */
  refused = (): void => {};

  get state(): DevicesState {
    return this.store.getState();
  }

  publish(change: Partial<DevicesState>): void {
    this.store.setState(change);
  }

  /** Leaves nothing of the state before. */
  restart(change: Partial<DevicesState> = {}): void {
    this.store.setState({ ...signedOut, canServe: this.options.canServe(), ...change }, true);
  }

  /** A load failed, for now: the devices and the phase stay as they were known last. */
  fail(error: string): void {
    const { phase } = this.state;
    this.tryAgain = true;
    this.publish({ error, phase: phase === 'loading' ? 'error' : phase });
  }

  requireUser(): string {
    if (this.state.phase === 'unsupported')
      throw new Error('This browser cannot connect your devices');
    if (!this.userId) throw new Error('Sign in to use Your devices');
    return this.userId;
  }

  requireRing(): AccountKeyRing {
    this.requireUser();
    if (!this.ring || this.state.phase !== 'ready') throw new Error('Set up this device first');
    return this.ring;
  }

  /** Another tab of this device may have changed what is stored. */
  async readStored(userId: string): Promise<void> {
    const { signal } = this.stay;
    const identity = await readIdentity(userId);
    const key = await readAccountKey(userId);
    const ring = await this.#openStored(key);
    const records = await readPairingRecords(userId);
    if (signal.aborted) return;
    this.identity = identity;
    this.ring = ring;
    this.pairings.joiner.restoreRecords(records);
    if (ring && identity && !identity.keyId) await this.changeIdentity({ keyId: ring.keyId });
  }

  async #openStored(key: Bytes | undefined): Promise<AccountKeyRing | undefined> {
    try {
      if (!key) return undefined;
      const keyId = await accountKeyId(key);
      return keyId === this.ring?.keyId ? this.ring : await openAccountKey(key);
    } catch {
      return undefined;
    }
  }

  async ensureIdentity(): Promise<DeviceIdentity> {
    const userId = this.requireUser();
    this.identity =
      (await readIdentity(userId)) ??
      (await storeNewIdentity({ userId, ...(await newDeviceKeyPair()) }));
    return this.identity;
  }

  async changeIdentity(change: Parameters<typeof changeIdentity>[1]): Promise<void> {
    if (this.userId) this.identity = await changeIdentity(this.userId, change);
  }

  /** From here on this device holds the account key. */
  async takeKey(key: Bytes, keyId: string): Promise<void> {
    const userId = this.requireUser();
    const ring = await openAccountKey(key, keyId);
    await storeAccountKey(userId, keyId, key);
    await this.changeIdentity({ keyId });
    this.ring = ring;
    this.pairNote = undefined;
    this.endPairing();
  }

  /** A key was taken or replaced: what was agreed before it counts no more. */
  endPairing(): void {
    this.pairings.stop();
    this.pairings.joiner.forgetRecords();
  }

  /** The key was replaced, or is about to be. */
  async dropKey(): Promise<void> {
    this.ring = undefined;
    await deleteAccountKey();
    // With either id the server could bring the old key back, which others may know.
    await this.changeIdentity({ keyId: undefined, sentKeyId: undefined });
    this.endPairing();
    // Links made under that key close now, whatever takes long afterwards.
    this.publish({});
    await this.songs.forgetPublished();
    await this.songs.removeAll();
  }

  async forgetThisDevice(): Promise<void> {
    this.hub.stop();
    this.songs.stop();
    this.pairings.stop();
    this.ring = this.identity = this.pairNote = undefined;
    await forgetStoredDevice();
    await this.songs.forgetPublished();
    await this.songs.removeAll();
    this.publish({
      ...{ me: undefined, pairing: undefined, pairingError: undefined, approvals: undefined },
      ...{ connected: false, sharedSongs: 0 },
    });
  }

  /** What song lists go by, while this device is linked. */
  catalogContext(): CatalogContext | undefined {
    const { userId, ring, state } = this;
    const { phase, me, devices } = state;
    if (phase !== 'ready' || !me || !ring || !userId) return undefined;
    return { userId, me, ring, devices, serving: me.serves && this.options.canServe() };
  }

  songsShared(sharedSongs: number, rev?: number): void {
    const { me, sharedSongs: before } = this.state;
    if (me && rev !== undefined)
      this.publish({ sharedSongs, me: { ...me, catalog: { rev, count: sharedSongs } } });
    else if (before !== sharedSongs) this.publish({ sharedSongs });
  }

  withPresence(devices: readonly DeviceRecord[]): readonly DeviceRecord[] {
    if (!this.hub.connected) {
      // While this device is away it can't tell who else is: what it knew last stays.
      const known = new Map(this.state.devices.map(({ id, online }) => [id, online]));
      return devices.map((device) => ({
        ...device,
        online: device.online ?? known.get(device.id) ?? isDeviceOnline(device.id),
      }));
    }
    return devices.map((device) => {
      const online = device.id === this.hub.me || this.hub.online(device.id);
      return device.online === online ? device : { ...device, online };
    });
  }

  deviceName = (id: string): string | undefined =>
    this.state.devices.find((device) => device.id === id)?.name;

  pairingView(phase = this.state.phase): Partial<DevicesState> {
    const { approver, joiner } = this.pairings;
    const view = { approvals: undefined, pairing: undefined, pairingError: undefined };
    if (phase === 'ready') {
      const approvals = approver.shown;
      return { ...view, approvals: approvals.size ? approvals : undefined };
    }
    if (phase !== 'pending') return view;
    const { problem, shown: pairing } = joiner;
    if (problem || pairing) this.pairNote = undefined;
    const pairingError = problem
      ? pairingProblemText(problem.reason, this.deviceName(problem.from))
      : this.pairNote;
    return { ...view, pairing, pairingError };
  }

  /** What nobody waits for; a failure is only noted. */
  inBackground(what: string, work: Promise<unknown>): void {
    work.catch((error) => console.warn(`[tembrel] devices: ${what}`, errorMessage(error)));
  }
}

export const isStatus = (error: unknown, status: number, code?: string): boolean =>
  error instanceof ApiError && error.status === status && (!code || error.code === code);
