import {
  constantTimeEqual,
  deviceSharedSecret,
  hkdfHmacKey,
  hmacSign,
  keyLabels,
  type PrivateKey,
  sha256,
  type WrappedKey,
  wrapMacInput,
} from '@/core/account';
import { base64urlDecode, base64urlEncode, concatBytes, encodeUtf8 } from '@/core/text';

/** What both devices know at the end of a check; a code is the same only where all of it is. */
export interface PairValues {
  pid: string;
  pa: string;
  pn: string;
  ra: string;
  rn: string;
}

/** What the joiner keeps of a check, to know the approval that follows it. */
export interface PairingRecord extends Omit<PairValues, 'pn'> {
  /** The approving device. */
  from: string;
  at: number;
  code: string;
  /** The listener said here that the approving device shows the same code. */
  matches?: true;
}

const digest = (label: string, ...texts: string[]) =>
  sha256(encodeUtf8(label), ...texts.map(base64urlDecode));

export const pairCommitment = async ({ pid, pa, pn, ra }: Omit<PairValues, 'rn'>) =>
  base64urlEncode(await digest(keyLabels.pairCommit, pid, pa, pn, ra));

export async function pairCode({ pid, pa, pn, ra, rn }: PairValues): Promise<string> {
  const hash = await digest(keyLabels.pairCode, pid, pa, pn, ra, rn);
  return pairCodeText(new DataView(hash.buffer).getUint32(0) % 1_000_000);
}

export const pairCodeText = (code: number): string =>
  String(code).padStart(6, '0').replace(/^.../, '$& ');

/** Only the two devices of the check can make it, each from its own private key. */
export async function pairMacKey(
  privateKey: PrivateKey,
  otherPublicKey: string,
  { pid, ra, rn }: Pick<PairValues, 'pid' | 'ra' | 'rn'>,
): Promise<CryptoKey> {
  const secret = await deviceSharedSecret(privateKey, otherPublicKey);
  const values = await sha256(base64urlDecode(ra), base64urlDecode(rn));
  const info = concatBytes(encodeUtf8(keyLabels.pairMac), values);
  return hkdfHmacKey(secret, base64urlDecode(pid), info);
}

/** Whether the key comes from the device whose code the listener saw here. */
export async function checkApprovalMac(
  wrapped: WrappedKey,
  record: PairingRecord,
  privateKey: PrivateKey,
): Promise<boolean> {
  if (wrapped.v !== 2 || wrapped.pid !== record.pid || wrapped.by !== record.from) return false;
  try {
    const key = await pairMacKey(privateKey, record.pa, record);
    const mac = await hmacSign(key, wrapMacInput(wrapped.epk, wrapped.box));
    return constantTimeEqual(base64urlEncode(mac), wrapped.mac);
  } catch {
    return false;
  }
}
