/*
 * Seals the account key under an AES key derived from a recovery key, and opens it again. The key
 * id is bound into the seal's label and compared once more with the id of the opened key, so a box
 * made for another id is refused.
 */
import { type Bytes, base64urlDecode, base64urlEncode, encodeUtf8, randomBytes } from '@/core/text';
import { accountKeyId } from './accountKey';
import { boundLabel, keyLabels } from './labels';
import { hkdfAesKey, openSealed, seal } from './primitives';

const recoveryKeyBytes = 15;

export const newRecoveryKeyBytes = (): Bytes => randomBytes(recoveryKeyBytes);

/** The account key as the server keeps it for the day when every device is lost. */
export async function sealWithRecoveryKey(
  key: Bytes,
  keyId: string,
  recoveryKey: Bytes,
): Promise<string> {
  const aes = await recoveryAesKey(recoveryKey);
  return base64urlEncode(await seal(aes, key, boundLabel(keyLabels.recovery, keyId)));
}

export async function openWithRecoveryKey(
  sealed: string,
  keyId: string,
  recoveryKey: Bytes,
): Promise<Bytes> {
  const aes = await recoveryAesKey(recoveryKey);
  const key = await tryOpen(aes, sealed, keyId);
  // A seal that does not open and a key with the wrong id end in the same message.
  if (!key || (await accountKeyId(key)) !== keyId)
    throw new Error('That recovery key does not open your account key');
  return key;
}

async function tryOpen(aes: CryptoKey, sealed: string, keyId: string) {
  try {
    return await openSealed(aes, base64urlDecode(sealed), boundLabel(keyLabels.recovery, keyId));
  } catch {
    return undefined;
  }
}

async function recoveryAesKey(recoveryKey: Bytes): Promise<CryptoKey> {
  // This is checked outside tryOpen, so a key of the wrong length keeps its own message.
  if (recoveryKey.length !== recoveryKeyBytes) throw new Error('A recovery key has 120 bits');
  return hkdfAesKey(recoveryKey, encodeUtf8(keyLabels.recoverySalt), keyLabels.recovery);
}
