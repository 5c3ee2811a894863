/*
 * Closes the account key for one device and opens it there. Each wrap makes a fresh key pair,
 * derives an AES key from its private half and the device's public key, and sends the public half
 * along as epk, from which the device derives the same AES key. The result travels as JSON, either
 * plain (v 1) or with a signer's MAC over epk and box (v 2). Unwrapping parses, opens and then
 * compares the key's id.
 */
import { type Bytes, base64urlDecode, base64urlEncode, encodeUtf8 } from '@/core/text';
import { accountKeyId } from './accountKey';
import { deviceSharedSecret, newEphemeralKeyPair, type PrivateKey } from './devicePair';
import { boundLabel, keyLabels } from './labels';
import { hkdfAesKey, hmacSign, openSealed, seal, subtle } from './primitives';

/** The account key, closed so that one device alone can open it. */
export type WrappedKey =
  | { v: 1; epk: string; box: string }
  | { v: 2; epk: string; box: string; by: string; pid: string; mac: string };

/** The device that approved, the pairing it did so in, and the key both sides found there. */
export interface WrapSigner {
  by: string;
  pid: string;
  macKey: CryptoKey;
}

export async function wrapAccountKey(
  key: Bytes,
  keyId: string,
  deviceId: string,
  publicKey: string,
): Promise<string> {
  return JSON.stringify({ v: 1, ...(await wrap(key, keyId, deviceId, publicKey)) });
}

export async function wrapAccountKeySigned(
  key: Bytes,
  keyId: string,
  deviceId: string,
  publicKey: string,
  { by, pid, macKey }: WrapSigner,
): Promise<string> {
  const { epk, box } = await wrap(key, keyId, deviceId, publicKey);
  const mac = base64urlEncode(await hmacSign(macKey, wrapMacInput(epk, box)));
  return JSON.stringify({ v: 2, epk, box, by, pid, mac });
}

/**
 * The box is base64url and has no dot in it, so the last dot always marks where it begins.
 */
export const wrapMacInput = (epk: string, box: string): Bytes => encodeUtf8(`${epk}.${box}`);

async function wrap(key: Bytes, keyId: string, deviceId: string, publicKey: string) {
  const { privateKey, epk } = await newEphemeralKeyPair();
  const wrapping = await wrappingKey(privateKey, publicKey, deviceId);
  // Device and key id are both in the label, so a box does not open for another device or under
  // another key id.
  const sealed = await seal(wrapping, key, boundLabel(keyLabels.wrap, deviceId, keyId));
  return { epk, box: base64urlEncode(sealed) };
}

async function wrappingKey(privateKey: PrivateKey, publicKey: string, deviceId: string) {
  const secret = await deviceSharedSecret(privateKey, publicKey);
  return hkdfAesKey(secret, encodeUtf8(deviceId), keyLabels.wrap);
}

export function parseWrappedKey(text: string): WrappedKey {
  // Just the known fields are passed on, and a v 2 text that lacks by, pid or mac is refused, not
  // read as v 1.
  const { v, epk, box, by, pid, mac } = readJson(text);
  if (typeof epk === 'string' && typeof box === 'string') {
    if (v === 1) return { v, epk, box };
    if (v === 2 && typeof by === 'string' && typeof pid === 'string' && typeof mac === 'string')
      return { v, epk, box, by, pid, mac };
  }
  throw new Error('Unknown wrapped key format');
}

function readJson(text: string): Record<string, unknown> {
  try {
    // The text 'null' parses without an error; as an empty object it reaches the format error
    // instead of failing on the destructuring.
    return JSON.parse(text) ?? {};
  } catch {
    throw new Error('The wrapped key is not readable');
  }
}

/** Who signed it is for the caller to check, who knows the pairing's key. */
export async function unwrapAccountKey(
  wrapped: string,
  deviceId: string,
  privateKey: PrivateKey,
  keyId: string,
): Promise<Bytes> {
  const { epk, box } = parseWrappedKey(wrapped);
  const key = await openBox(box, epk, deviceId, privateKey, keyId);
  // A box can open properly and still hold some other key; the id computed from the bytes decides.
  if ((await accountKeyId(key)) !== keyId)
    throw new Error('The key this device was given is not the account key');
  return key;
}

async function openBox(
  box: string,
  epk: string,
  deviceId: string,
  privateKey: PrivateKey,
  keyId: string,
): Promise<Bytes> {
  // Called for its error alone: inside the try, missing cryptography would be reported as a key
  // that cannot be opened.
  subtle();
  try {
    const wrapping = await wrappingKey(privateKey, epk, deviceId);
    const label = boundLabel(keyLabels.wrap, deviceId, keyId);
    return await openSealed(wrapping, base64urlDecode(box), label);
  } catch {
    throw new Error('This device cannot open the key it was given');
  }
}
