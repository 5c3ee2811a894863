/*
 * Plays the server's side of device registration, the account key and the song lists, in memory.
 * Each request is resolved to an account through its user and to a device through its session. A
 * device registers as `pending` and becomes `approved` once a wrapped key is stored for it: by an
 * approved device, or by itself when it creates or recovers the account key. Song lists are kept
 * sealed beside the revision and count that the device records show. Changes that other devices
 * should see are announced through the hub.
 */
import { randomUUID } from 'node:crypto';
import { type DeviceKeyPair, newDeviceKeyPair, rebindMac } from '@/core/account/keys';
import { DeviceHub } from './deviceHub';
import { type Call, type Reply, type Routes, refusal } from './peer';
import type { BenchUser, Users } from './users';

export interface BenchDevice {
  id: string;
  name: string;
  platform: string;
  publicKey: string;
  status: 'pending' | 'approved';
  serves: boolean;
  createdAt: number;
  requestedAt: number;
  lastSeenAt?: number;
  /**
   * Only the revision and the count; the sealed list itself is in `catalogs` of the account.
   */
  catalog?: { rev: number; count: number };
  /**
   * Names the device that deleted the account key. Set on the other devices at that moment, and
   * taken off again by `approve`.
   */
  resetBy?: string;
  resetAt?: number;
}

interface AccountKey {
  id: string;
  recovery: string;
  resetBy?: string;
  resetAt?: number;
}

/** What the server knows of one account's devices. */
export class AccountDevices {
  devices: BenchDevice[] = [];
  /**
   * Absent until a device creates the key, and again after the key is deleted.
   */
  key?: AccountKey;
  /**
   * The last deletion of the key. It outlives the creation of a new key, which copies it through
   * `resetOf`.
   */
  reset?: { by: string; at: number };
  /** By device. */
  readonly wrapped = new Map<string, string>();
  readonly catalogs = new Map<string, string>();

  find = (id: string | undefined): BenchDevice | undefined =>
    this.devices.find((device) => device.id === id);
}

/** The devices of all accounts, and the hub between them. */
export class BenchDevices {
  readonly hub = new DeviceHub();
  /** Which device a session registered. */
  readonly sessions = new Map<string, string>();
  /** How a device is described to another one, or to itself as it registers. */
  show = (device: BenchDevice, _viewer: string | undefined): BenchDevice => device;
  /** How many more song lists are refused as too old. */
  staleRevs = 0;
  /**
   * While true, a request for a socket ticket is refused as if the device were not registered.
   */
  refuseTickets = false;
  readonly #accounts = new Map<string, AccountDevices>();

  /**
   * Makes the account on first request and stores it, so later calls get the same object. That
   * identity matters, as the handlers change it in place and the hub is addressed with it.
   */
  of(userId: string): AccountDevices {
    const known = this.#accounts.get(userId) ?? new AccountDevices();
    this.#accounts.set(userId, known);
    return known;
  }

  changed = (account: AccountDevices): void => this.hub.tell(account, { t: 'devices' });

  /**
   * Status, reset marks and wrapped key change together here, before the others are told.
   */
  approve(account: AccountDevices, device: BenchDevice, wrappedKey: string): void {
    device.status = 'approved';
    delete device.resetBy;
    delete device.resetAt;
    account.wrapped.set(device.id, wrappedKey);
    this.changed(account);
  }

  /**
   * The session that registered the device keeps its entry in `sessions`. `find` then yields
   * nothing for that id, so the session counts as one without a device.
   */
  remove(account: AccountDevices, id: string): void {
    this.hub.remove(account, id);
    account.devices = account.devices.filter((device) => device.id !== id);
    account.wrapped.delete(id);
    account.catalogs.delete(id);
    this.changed(account);
  }
}

const done: Reply = { status: 204 };
const noDevice = refusal(409, 'no_device', 'This device is not registered');
const notFound = refusal(404, 'not_found', 'No such device');
const notApproved = refusal(403, 'not_approved', 'This device is not approved');

interface Asked {
  account: AccountDevices;
  me: BenchDevice | undefined;
  session: string;
  params: Record<string, string>;
  body: Record<string, unknown>;
}

export function deviceRoutes(users: Users, devices: BenchDevices): Routes {
  // Open challenges by id, each with the server's key pair. The private half stays here; the
  // client is sent the public one.
  const challenges = new Map<string, DeviceKeyPair>();

  // Turns a handler into a route: it looks up the account, session and device first. `me` is
  // undefined when the session has no device or its device was removed, and a missing body becomes
  // an empty object.
  const route =
    (answer: (asked: Asked) => Reply | Promise<Reply>) => (call: Call, user: BenchUser) => {
      const account = devices.of(user.id);
      const session = users.sessionKey(call);
      const me = account.find(devices.sessions.get(session));
      const body = (call.json ?? {}) as Record<string, unknown>;
      return answer({ account, me, session, params: call.params, body });
    };
  /** A route for devices that hold the account key. */
  const approved = (answer: (asked: Asked & { me: BenchDevice }) => Reply) =>
    route((asked) => {
      const { me } = asked;
      // A session without a device gets 409, a pending device 403. Handlers behind this can rely
      // on `me` being there.
      if (!me) return noDevice;
      return me.status === 'approved' ? answer({ ...asked, me }) : notApproved;
    });

  // Lets another session take up a device that is already registered. The caller must name the
  // device's stored public key, and send the MAC that the server computes from the challenge's
  // private key, that public key, the challenge and the device id.
  async function rebind({ account, session, body }: Asked): Promise<Reply> {
    const device = account.find(String(body.id));
    if (!device) return notFound;
    if (device.publicKey !== body.publicKey)
      return refusal(409, 'device_key_mismatch', 'That device has another key');
    const { challenge = '', mac } = (body.proof ?? {}) as { challenge?: string; mac?: string };
    const server = challenges.get(challenge);
    // Removed before the MAC is compared, so a challenge serves for one attempt, whether that
    // succeeds or not.
    challenges.delete(challenge);
    const expected =
      server && (await rebindMac(server.privateJwk, device.publicKey, challenge, device.id));
    // An unknown or used challenge leaves `expected` undefined. Without the first test, a request
    // with no MAC would then match it.
    if (!expected || mac !== expected) return refusal(409, 'proof_required', 'Prove it');
    devices.sessions.set(session, device.id);
    return { json: { device: devices.show(device, device.id) } };
  }

  return users.only({
    'GET /api/devices': route(({ account, me }) => ({
      json: {
        me: me?.id,
        devices: account.devices.map((device) => devices.show(device, me?.id)),
        key: account.key && { ...account.key, recovery: undefined },
        relay: devices.hub.relay !== 'off',
        reset: account.reset,
      },
    })),
    'POST /api/devices/challenge': route(async () => {
      const [id, pair] = [randomUUID(), await newDeviceKeyPair()];
      challenges.set(id, pair);
      return { json: { id, serverKey: pair.publicKey } };
    }),
    'POST /api/devices/key': route(({ account, me, body }) => {
      if (!me) return noDevice;
      // An account has one key at a time; a second device that tries to create one gets 409 and
      // has to be approved or recover instead.
      if (account.key) return refusal(409, 'key_exists', 'There is a key');
      account.key = {
        id: String(body.keyId),
        recovery: String(body.recovery),
        ...resetOf(account),
      };
      // The device that creates the key needs no other to approve it.
      devices.approve(account, me, String(body.wrappedKey));
      return done;
    }),
    'GET /api/devices/key': route(({ account: { key } }) =>
      key ? { json: { keyId: key.id, recovery: key.recovery } } : refusal(404, 'no_key', 'No key'),
    ),
    'PUT /api/devices/key/recovery': approved(({ account, body }) => {
      // Replaces the recovery text of the current key only. A device that still works with an
      // earlier key gets 409.
      if (account.key?.id !== body.keyId) return refusal(409, 'other_key', 'That key was replaced');
      account.key = { ...account.key, id: String(body.keyId), recovery: String(body.recovery) };
      return done;
    }),
    'DELETE /api/devices/key': route(({ account, me }) => {
      if (!me) return noDevice;
      account.reset = { by: me.id, at: Date.now() };
      account.key = undefined;
      // Wrapped keys and sealed lists go together with the key they belonged to.
      account.wrapped.clear();
      account.catalogs.clear();
      for (const device of account.devices) {
        device.catalog = undefined;
        // Marks each device but the one that asked. `status` stays as it was.
        if (device !== me) Object.assign(device, { resetBy: me.id, resetAt: account.reset.at });
      }
      devices.changed(account);
      return done;
    }),
    'POST /api/devices/socket': route(({ account, me }) => {
      if (!me || devices.refuseTickets) return noDevice;
      const relay = devices.hub.relay !== 'off';
      return { json: { ticket: devices.hub.ticket(account, me), iceServers: [], relay } };
    }),
    'POST /api/devices/me/recover': route(({ account, me, body }) => {
      if (!me) return noDevice;
      if (!account.key) return refusal(404, 'no_key', 'No key');
      // Approves the calling device itself, with the wrapped key it sends, so no other device has
      // to be at hand.
      devices.approve(account, me, String(body.wrappedKey));
      return done;
    }),
    'GET /api/devices/me/key': route(({ account, me }) => {
      const wrappedKey = account.wrapped.get(me?.id ?? '');
      return wrappedKey ? { json: { keyId: account.key?.id, wrappedKey } } : notFound;
    }),
    'PUT /api/devices/me/catalog': approved(({ account, me, body }) => {
      const { rev, count, sealed } = body as { rev: number; count: number; sealed: string };
      if (sealed.length > 20_000_000) return refusal(413, 'too_large', 'That list is too long');
      // A revision must be higher than the last: after 3, a list with 3 is refused and one with 4
      // is taken. The first needs at least 1 if revisions are whole numbers. With `staleRevs` at
      // 2, the next two uploads are refused whatever their revision.
      if (devices.staleRevs > 0 || rev <= (me.catalog?.rev ?? 0)) {
        // Stays at 0 when the refusal came from the revision itself.
        devices.staleRevs = Math.max(0, devices.staleRevs - 1);
        return refusal(409, 'stale_rev', 'There is a newer list');
      }
      me.catalog = { rev, count };
      account.catalogs.set(me.id, sealed);
      devices.changed(account);
      return done;
    }),
    'DELETE /api/devices/me/catalog': approved(({ account, me }) => {
      // `delete` on the map gives false when there was no list, which becomes the 404.
      if (!account.catalogs.delete(me.id)) return notFound;
      me.catalog = undefined;
      devices.changed(account);
      return done;
    }),
    'GET /api/devices/:id/catalog': approved(({ account, params }) => {
      const [device, sealed] = [account.find(params.id), account.catalogs.get(params.id ?? '')];
      return device?.catalog && sealed ? { json: { rev: device.catalog.rev, sealed } } : notFound;
    }),
    'POST /api/devices/:id/approve': approved(({ account, params, body }) => {
      const device = account.find(params.id);
      // Covers both an unknown id and a device that is already approved, so approving twice gets
      // 404.
      if (device?.status !== 'pending') return notFound;
      devices.approve(account, device, String(body.wrappedKey));
      return done;
    }),
    'POST /api/devices/:id/deny': approved(({ account, params }) => {
      // Denying removes the device altogether, and is possible only while it is pending.
      if (account.find(params.id)?.status !== 'pending') return notFound;
      devices.remove(account, params.id ?? '');
      return done;
    }),
    'PATCH /api/devices/:id': route(({ account, params, body }) => {
      const device = account.find(params.id);
      if (!device) return notFound;
      // Fields that are missing or of another type are passed over, so a request may change the
      // name, `serves`, or both.
      if (typeof body.name === 'string') device.name = body.name;
      if (typeof body.serves === 'boolean') device.serves = body.serves;
      devices.changed(account);
      return done;
    }),
    'DELETE /api/devices/:id': route(({ account, me, params }) => {
      // `me` in the path stands for the device of the calling session.
      const id = params.id === 'me' ? me?.id : params.id;
      if (!id || !account.find(id)) return notFound;
      devices.remove(account, id);
      return done;
    }),
    'POST /api/devices': route((asked) => {
      const { account, session, body } = asked;
      // A body with an id takes up a known device; one without registers a new device under a
      // fresh id.
      if (body.id) return rebind(asked);
      const { name, platform, publicKey, serves } = body as unknown as BenchDevice;
      const now = Date.now();
      const device: BenchDevice = {
        ...{ id: randomUUID(), name, platform, publicKey, serves, status: 'pending' },
        ...{ createdAt: now, requestedAt: now },
      };
      account.devices.push(device);
      // From here on the session acts as this device, in place of one it may have had before.
      devices.sessions.set(session, device.id);
      devices.changed(account);
      return { json: { device: devices.show(device, device.id) } };
    }),
  });
}

/**
 * Undefined when the key was never deleted; spreading that into the new key adds no fields.
 */
const resetOf = ({ reset }: AccountDevices) => reset && { resetBy: reset.by, resetAt: reset.at };
