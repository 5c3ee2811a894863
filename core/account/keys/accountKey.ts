import { type Bytes, base64urlEncode, encodeUtf8, randomBytes } from '@/core/text';
import { keyLabels } from './labels';
import { hkdfAesKey, hmacSign, importHmacKey } from './primitives';

/** What the account key is opened for; each use has a key of its own. */
export type SubkeyPurpose = 'catalog' | 'signal' | 'sync';

/** The account key with the keys that linked devices talk under. */
export interface AccountKeyRing {
  keyId: string;
  amk: Bytes;
  catalog: CryptoKey;
  signal: CryptoKey;
}

const accountKeyBytes = 32;

export const newAccountKey = (): Bytes => randomBytes(accountKeyBytes);

/** Names the key to the server, which never sees the key itself. */
export async function accountKeyId(key: Bytes): Promise<string> {
  const mac = await hmacSign(await importHmacKey(key), encodeUtf8(keyLabels.accountKeyId));
  return base64urlEncode(mac).slice(0, 22);
}

export const deriveSubkey = (key: Bytes, purpose: SubkeyPurpose): Promise<CryptoKey> =>
  hkdfAesKey(key, new Uint8Array(32), keyLabels[purpose]);

export async function openAccountKey(key: Bytes, expectedId?: string): Promise<AccountKeyRing> {
  if (key.length !== accountKeyBytes) throw new Error('The account music key must be 32 bytes');
  const amk = key.slice();
  const keyId = await accountKeyId(amk);
  if (expectedId !== undefined && keyId !== expectedId)
    throw new Error('This key is not your account key');
  const [catalog, signal] = await Promise.all([
    deriveSubkey(amk, 'catalog'),
    deriveSubkey(amk, 'signal'),
  ]);
  return { keyId, amk, catalog, signal };
}
