import { rebindMac, wrapAccountKey } from '@/core/account';
import { errorMessage, minuteMs } from '@/core/text';
import type { DeviceRecord, RebindProof } from './devicesApi';
import { isStatus, type Membership } from './membership';

const maxName = 60;
export const askAgainMs = minuteMs;

/** Makes this device known to the server, under the key pair that it has or makes. */
export async function register(device: Membership): Promise<DeviceRecord> {
  const { client, defaultName, platform, canServe } = device.options;
  const { publicKey } = await device.ensureIdentity();
  const name = (await defaultName().catch(() => '')).trim().slice(0, maxName).trim();
  const { device: me } = await client.register({
    name: name || 'My device',
    platform: platform(),
    publicKey,
    serves: canServe(),
  });
  await device.changeIdentity({ deviceId: me.id });
  device.registeredAnew = true;
  // The next load starts it again, as the device that this now is.
  device.hub.stop();
  device.publish({ me });
  return me;
}

export async function ensureRegistered(device: Membership): Promise<DeviceRecord> {
  const { publicKey } = await device.ensureIdentity();
  const { me } = device.state;
  return me?.publicKey === publicKey ? me : register(device);
}

/** Claims what the server knows of this device, for instance after a new sign-in. */
export async function rebind(device: Membership, listed: DeviceRecord): Promise<DeviceRecord> {
  const { client } = device.options;
  const { id, name, platform, publicKey } = listed;
  const claim = async () => {
    const proof = await proveIdentity(device, id);
    return client.register({ id, name, platform, publicKey, ...(proof && { proof }) });
  };
  const { device: me } = await claim().catch((error) => {
    // The challenge ran out on the way.
    if (isStatus(error, 409, 'proof_required')) return claim();
    throw error;
  });
  device.registeredAnew = true;
  return me;
}

async function proveIdentity(device: Membership, id: string): Promise<RebindProof | undefined> {
  const { privateJwk } = device.identity ?? (await device.ensureIdentity());
  try {
    const { id: challenge, serverKey } = await device.options.client.challenge();
    return { challenge, mac: await rebindMac(privateJwk, serverKey, challenge, id) };
  } catch (error) {
    // A server that wants no proof has no challenges.
    if (isStatus(error, 404)) return undefined;
    throw error;
  }
}

/**
 * Closes the account key for this device and hands it in. It is closed for the key pair made here,
 * whatever the server says of this device: it could name one of its own.
 */
export async function sendOwnKey(
  device: Membership,
  { key, keyId }: { key: Uint8Array<ArrayBuffer>; keyId: string },
  send: (wrappedKey: string) => Promise<unknown>,
): Promise<void> {
  const { publicKey } = await device.ensureIdentity();
  await device.changeIdentity({ sentKeyId: keyId });
  const handIn = async ({ id }: DeviceRecord) =>
    send(await wrapAccountKey(key, keyId, id, publicKey));
  try {
    await handIn(await ensureRegistered(device));
  } catch (error) {
    if (!isStatus(error, 409, 'no_device')) throw error;
    await handIn(await register(device));
  }
}

/** For a device that holds the key and that the server takes for a new one. */
export async function approveItself(device: Membership, { id }: DeviceRecord): Promise<boolean> {
  const { ring, identity, options } = device;
  if (!ring || !identity) return false;
  try {
    const { amk, keyId } = ring;
    await options.client.recover(await wrapAccountKey(amk, keyId, id, identity.publicKey));
    return true;
  } catch (error) {
    const text = '[tembrel] devices: could not approve this device with its key';
    console.warn(text, errorMessage(error));
    return false;
  }
}

/** Asks the other devices once more, as a new one, after an approval that can't be trusted. */
export async function askAgain(
  device: Membership,
  { id }: DeviceRecord,
): Promise<DeviceRecord | undefined> {
  try {
    device.hub.stop();
    await device.options.client.remove(id);
    return await register(device);
  } catch (error) {
    console.warn('[tembrel] devices: could not ask again', errorMessage(error));
    return undefined;
  }
}
