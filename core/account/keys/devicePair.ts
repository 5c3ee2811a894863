/*
 * Makes P-256 key pairs and turns one side's private key and the other side's public text into a
 * shared secret. Public keys travel as base64url of the raw point, and publicPoint checks that
 * form before a key is imported. The secret is raw key material, so rebindMac puts it through HKDF
 * before it signs anything.
 */
import { type Bytes, base64urlDecode, base64urlEncode, encodeUtf8 } from '@/core/text';
import { keyLabels } from './labels';
import { hkdfHmacKey, hmacSign, subtle } from './primitives';

/** What a device is known by to the others of its account. */
export interface DeviceKeyPair {
  privateJwk: JsonWebKey;
  /** The curve's point as text. */
  publicKey: string;
}

export interface EphemeralKeyPair {
  privateKey: CryptoKey;
  epk: string;
}

export type PrivateKey = CryptoKey | JsonWebKey;

const ecdh = { name: 'ECDH', namedCurve: 'P-256' };

export async function newDeviceKeyPair(): Promise<DeviceKeyPair> {
  // Extractable, because the private half leaves as a JWK; the ephemeral pair below keeps its
  // private half inside the platform.
  const pair = await subtle().generateKey(ecdh, true, ['deriveBits']);
  return {
    privateJwk: await subtle().exportKey('jwk', pair.privateKey),
    publicKey: await publicText(pair),
  };
}

export async function newEphemeralKeyPair(): Promise<EphemeralKeyPair> {
  const pair = await subtle().generateKey(ecdh, false, ['deriveBits']);
  return { privateKey: pair.privateKey, epk: await publicText(pair) };
}

async function publicText(pair: CryptoKeyPair): Promise<string> {
  return base64urlEncode(new Uint8Array(await subtle().exportKey('raw', pair.publicKey)));
}

export function isPublicKey(text: unknown): text is string {
  try {
    return typeof text === 'string' && publicPoint(text).length > 0;
  } catch {
    return false;
  }
}

function publicPoint(text: string): Bytes {
  const point = base64urlDecode(text);
  // An uncompressed point is the byte 4 and two coordinates: 1 + 32 + 32 = 65 bytes.
  if (point.length !== 65 || point[0] !== 4) throw new Error('Not a P-256 public key');
  return point;
}

export async function deviceSharedSecret(
  privateKey: PrivateKey,
  publicKey: string,
): Promise<Bytes> {
  const platform = subtle();
  // The usage list must be empty: with ECDH only the private key derives.
  const point = await platform.importKey('raw', publicPoint(publicKey), ecdh, false, []);
  const own =
    privateKey instanceof CryptoKey
      ? privateKey
      : await platform.importKey('jwk', privateKey, ecdh, false, ['deriveBits']);
  return new Uint8Array(await platform.deriveBits({ name: 'ECDH', public: point }, own, 256));
}

/** Shows the server that this is the device it knows under the id. */
export async function rebindMac(
  privateKey: PrivateKey,
  serverPublicKey: string,
  challengeId: string,
  deviceId: string,
): Promise<string> {
  const secret = await deviceSharedSecret(privateKey, serverPublicKey);
  // With the challenge id as salt, an answer to one challenge does not fit another.
  const key = await hkdfHmacKey(secret, encodeUtf8(challengeId), encodeUtf8(keyLabels.rebind));
  return base64urlEncode(await hmacSign(key, encodeUtf8(deviceId)));
}
