import { type Bytes, encodeUtf8 } from '@/core/text';
import { deviceSharedSecret } from './devicePair';
import { keyLabels } from './labels';
import { aesGcm, hkdfAesKey, ivBytes } from './primitives';

/** The one key of a link that runs through the server; both ends find it for themselves. */
export async function relayKey(
  privateKey: CryptoKey,
  peerEpk: string,
  sid: string,
): Promise<CryptoKey> {
  const secret = await deviceSharedSecret(privateKey, peerEpk);
  return hkdfAesKey(secret, encodeUtf8(sid), keyLabels.relay);
}

/** Each direction has its stream number and counts its frames, so that no IV comes twice. */
export function relayIv(stream: number, counter: number): Bytes {
  if (!Number.isSafeInteger(counter) || counter < 0) throw new Error('Bad relay counter');
  const iv = new Uint8Array(ivBytes);
  const view = new DataView(iv.buffer);
  view.setUint32(0, stream);
  view.setBigUint64(4, BigInt(counter));
  return iv;
}

export async function relayEncrypt(key: CryptoKey, stream: number, counter: number, bytes: Bytes) {
  return aesGcm(key).encrypt(bytes, relayIv(stream, counter));
}

export async function relayDecrypt(key: CryptoKey, stream: number, counter: number, bytes: Bytes) {
  return aesGcm(key).decrypt(bytes, relayIv(stream, counter));
}
