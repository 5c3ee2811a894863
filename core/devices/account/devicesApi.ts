/*
 * Describes the devices, keys and tickets that the server deals in, and wraps its device routes in
 * one object of small functions. Each builds its address with `path` and goes through the same
 * `request`, which a caller can replace. The device list and a registered device pass through
 * readers before they are returned; the other answers are handed on as they come, typed but not
 * checked here.
 */
import type { LinkedDevice } from '@/core/server';
import { type ApiOptions, apiRequest } from '@/core/server';
import { readDevice, readDeviceList } from './readDevices';

/** A device as the server lists it. */
export interface DeviceRecord extends Omit<LinkedDevice, 'online'> {
  publicKey: string;
  status: 'pending' | 'approved';
  /** It shares its music. */
  serves: boolean;
  catalog?: { rev: number; count: number };
  requestedAt?: number;
  createdAt?: number;
  lastSeenAt?: number;
  /** Who replaced the account key, and when. */
  resetBy?: string;
  resetAt?: number;
  /** The hub tells, not the list. */
  online?: boolean;
}

export interface DeviceList {
  /** The device the server takes this one for. */
  me?: string;
  devices: DeviceRecord[];
  /** Missing while the account has no key. */
  key?: { id: string; resetBy?: string; resetAt?: number };
  relay: boolean;
  reset?: { by?: string; at?: number };
}

export interface RebindProof {
  challenge: string;
  mac: string;
}

type NewDevice = Pick<DeviceRecord, 'name' | 'platform' | 'publicKey' | 'serves'>;
/**
 * Registers a device that already has an id; both kinds go to the same route, and the proof is
 * optional.
 */
type KnownDevice = Pick<DeviceRecord, 'id' | 'name' | 'platform' | 'publicKey'> & {
  proof?: RebindProof;
};

export interface SocketTicket {
  ticket: string;
  path?: string;
  iceServers?: RTCIceServer[];
  relay?: boolean;
}

interface KeyRecovery {
  keyId: string;
  /** The account key, closed with the recovery key. */
  recovery: string;
}

/** A song list of a large library takes its time. */
const catalogLimit = { timeoutMs: 120_000 };

export function createDevicesApi(request = apiRequest) {
  // Each part is encoded by itself, so a slash within an id can't add a segment. `path('me',
  // 'key')` gives `/api/devices/me/key`.
  const path = (...parts: string[]) => ['/api/devices', ...parts.map(encodeURIComponent)].join('/');
  return {
    list: async () => readDeviceList(await request('GET', path())),
    register: async (device: NewDevice | KnownDevice) => {
      // `Object` turns an empty answer into an empty object, so taking it apart doesn't throw and
      // `readDevice` gets undefined.
      const { device: made } = Object(await request('POST', path(), device));
      return { device: readDevice(made) };
    },
    challenge: () => request<{ id: string; serverKey: string }>('POST', path('challenge')),
    update: (id: string, change: Partial<Pick<DeviceRecord, 'name' | 'serves'>>) =>
      request('PATCH', path(id), change),
    /** "me" is the device that asks. */
    remove: (id: string, options?: ApiOptions) => request('DELETE', path(id), undefined, options),
    createKey: (key: KeyRecovery & { wrappedKey: string }) => request('POST', path('key'), key),
    getKey: () => request<KeyRecovery>('GET', path('key')),
    putRecovery: (key: KeyRecovery) => request('PUT', path('key', 'recovery'), key),
    deleteKey: () => request('DELETE', path('key')),
    approve: (id: string, wrappedKey: string) =>
      request('POST', path(id, 'approve'), { wrappedKey }),
    deny: (id: string) => request('POST', path(id, 'deny')),
    recover: (wrappedKey: string) => request('POST', path('me', 'recover'), { wrappedKey }),
    myKey: () => request<{ keyId: string; wrappedKey: string }>('GET', path('me', 'key')),
    putCatalog: ({ sealed, ...facts }: { rev: number; count: number; sealed: Blob }) => {
      // Cuts the closing brace off and goes on by hand: rev 3 and count 20 give
      // `{"rev":3,"count":20,"sealed":"`. The blob then follows without being read into a string.
      // Nothing escapes it, so it must hold only text that can stand in a JSON string as it is,
      // without quotes, backslashes or line breaks.
      const start = `${JSON.stringify(facts).slice(0, -1)},"sealed":"`;
      const body = new Blob([start, sealed, '"}'], { type: 'application/json' });
      return request('PUT', path('me', 'catalog'), body, catalogLimit);
    },
    deleteCatalog: () => request('DELETE', path('me', 'catalog')),
    getCatalog: (id: string, signal?: AbortSignal) =>
      request<{ rev: number; sealed: string }>('GET', path(id, 'catalog'), undefined, {
        ...catalogLimit,
        signal,
      }),
    socketTicket: () => request<SocketTicket>('POST', path('socket')),
  };
}

export type DevicesApi = ReturnType<typeof createDevicesApi>;
