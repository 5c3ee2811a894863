/*
 * Wraps the browser's Web Crypto for the other key code: AES-GCM sealing, SHA-256, HMAC and HKDF.
 * Sealing and opening both go through aesGcm; seal puts the IV in front of the ciphertext so that
 * openSealed can cut it off again. The cryptographic calls get the platform from subtle, so a page
 * without it fails with one readable message. Keys that are imported or derived here cannot be
 * exported.
 */
import { type Bytes, concatBytes, cryptoAvailable, encodeUtf8, randomBytes } from '@/core/text';

export const ivBytes = 12;
const tagBytes = 16;

/** The platform's cryptography, or the sentence that says why there is none. */
export function subtle(): SubtleCrypto {
  if (!cryptoAvailable()) throw new Error('This browser cannot encrypt here (it needs https)');
  return crypto.subtle;
}

/** The IV, the ciphertext and its tag in one piece; it opens only with the same label. */
export async function seal(
  key: CryptoKey,
  bytes: Bytes,
  label: string,
  iv?: Bytes,
): Promise<Bytes> {
  const { encrypt } = aesGcm(key);
  // GCM must not see the same IV twice under one key; a caller that passes its own has to see to
  // that.
  const usedIv = iv ?? randomBytes(ivBytes);
  return concatBytes(usedIv, await encrypt(bytes, usedIv, encodeUtf8(label)));
}

export async function openSealed(key: CryptoKey, sealed: Bytes, label: string): Promise<Bytes> {
  const { decrypt } = aesGcm(key);
  // An IV of 12 bytes and a tag of 16 make 28, the length of a sealed empty text, so anything
  // shorter cannot have come from seal.
  if (sealed.length < ivBytes + tagBytes) throw new Error('Sealed data is too short');
  return decrypt(sealed.subarray(ivBytes), sealed.subarray(0, ivBytes), encodeUtf8(label));
}

export function aesGcm(key: CryptoKey) {
  const platform = subtle();
  // Web Crypto wants the tag length in bits, 16 * 8 = 128.
  const options = (iv: Bytes, additionalData?: Bytes): AesGcmParams => ({
    name: 'AES-GCM',
    iv,
    tagLength: tagBytes * 8,
    ...(additionalData && { additionalData }),
  });
  return {
    encrypt: async (bytes: Bytes, iv: Bytes, additionalData?: Bytes): Promise<Bytes> =>
      new Uint8Array(await platform.encrypt(options(iv, additionalData), key, bytes)),
    decrypt: async (bytes: Bytes, iv: Bytes, additionalData?: Bytes): Promise<Bytes> =>
      new Uint8Array(await platform.decrypt(options(iv, additionalData), key, bytes)),
  };
}

export async function sha256(...parts: Uint8Array[]): Promise<Bytes> {
  return new Uint8Array(await subtle().digest('SHA-256', concatBytes(...parts)));
}

export async function hmacSign(key: CryptoKey, bytes: Bytes): Promise<Bytes> {
  return new Uint8Array(await subtle().sign('HMAC', key, bytes));
}

export function importHmacKey(key: Bytes): Promise<CryptoKey> {
  return subtle().importKey('raw', key, hmac, false, ['sign']);
}

const hmac = { name: 'HMAC', hash: 'SHA-256' };

export async function hkdfHmacKey(input: Bytes, salt: Bytes, info: Bytes): Promise<CryptoKey> {
  // Without a length, Web Crypto would make the HMAC key as long as the hash's block, 512 bits.
  const target = { ...hmac, length: 256 };
  return deriveKey(input, salt, info, target, ['sign', 'verify']);
}

export async function hkdfAesKey(input: Bytes, salt: Bytes, info: string): Promise<CryptoKey> {
  const target = { name: 'AES-GCM', length: 256 };
  return deriveKey(input, salt, encodeUtf8(info), target, ['encrypt', 'decrypt']);
}

async function deriveKey(
  input: Bytes,
  salt: Bytes,
  info: Bytes,
  target: AesKeyGenParams | HmacKeyGenParams,
  uses: KeyUsage[],
): Promise<CryptoKey> {
  const platform = subtle();
  const material = await platform.importKey('raw', input, 'HKDF', false, ['deriveKey']);
  const how = { name: 'HKDF', hash: 'SHA-256', salt, info };
  return platform.deriveKey(how, material, target, false, uses);
}

/** How long it takes tells nothing of where two texts differ. */
export function constantTimeEqual(a: unknown, b: unknown): boolean {
  if (typeof a !== 'string' || typeof b !== 'string' || a.length !== b.length) return false;
  let difference = 0;
  // Differences pile up instead of ending the loop: 'ab' against 'ac' gives 0, then 98 ^ 99 = 1,
  // so the answer is false.
  for (let at = 0; at < a.length; at++) difference |= a.charCodeAt(at) ^ b.charCodeAt(at);
  return difference === 0;
}
