import { isPublicKey } from '@/core/account';
import { maxPairText } from './hub';

/** Why a check of codes ended before the listener had answered. */
const abortReasons = [
  'busy',
  'key_mismatch',
  'bad_commit',
  'timeout',
  'cancelled',
  'not_pending',
  'failed',
] as const;
export type AbortReason = (typeof abortReasons)[number];

/** Fixes the approver's random value before it knows the joiner's. */
export interface Commit {
  k: 'commit';
  /** Names this one check. */
  pid: string;
  /** The approver's public key. */
  pa: string;
  /** The joiner's, as the approver was told it. */
  pn: string;
  c: string;
}

export type PairMessage =
  | Commit
  | { k: 'nonce'; pid: string; rn: string }
  | { k: 'reveal'; pid: string; ra: string }
  | { k: 'abort'; pid: string; reason: AbortReason };

const isText = (value: unknown, length: number): value is string =>
  typeof value === 'string' && value.length === length && /^[\w-]+$/.test(value);

export const isPairId = (value: unknown): value is string => isText(value, 22);

/** What another device sent; nothing when it is no such message. */
export function parsePairMessage(text: string): PairMessage | undefined {
  const { k, pid, pa, pn, c, rn, ra, reason } = readJson(text);
  if (!isPairId(pid)) return undefined;
  if (k === 'commit' && isPublicKey(pa) && isPublicKey(pn) && isText(c, 43))
    return { k, pid, pa, pn, c };
  if (k === 'nonce' && isText(rn, 43)) return { k, pid, rn };
  if (k === 'reveal' && isText(ra, 43)) return { k, pid, ra };
  if (k === 'abort')
    return { k, pid, reason: abortReasons.find((known) => known === reason) ?? 'failed' };
  return undefined;
}

function readJson(text: string): Record<string, unknown> {
  if (text.length > maxPairText) return {};
  try {
    return Object(JSON.parse(text));
  } catch {
    return {};
  }
}
