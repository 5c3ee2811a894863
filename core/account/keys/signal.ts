/*
 * Seals the small messages that two devices exchange, and opens them with checks on their form,
 * age and novelty. The label names sender and receiver in that order, so a message does not open
 * in the other direction. Sealing adds a time and a nonce; opening takes them off again and
 * returns a payload or the reason for failure. The caller keeps one ReplayGuard across calls,
 * since it holds the nonces seen so far.
 */
import {
  base64urlDecode,
  base64urlEncode,
  decodeUtf8,
  encodeUtf8,
  minuteMs,
  randomBytes,
} from '@/core/text';
import { boundLabel, keyLabels } from './labels';
import { openSealed, seal } from './primitives';

const signalKinds = ['offer', 'answer', 'ice', 'bye', 'relay-hello', 'relay-ack'] as const;

/** What two linked devices tell each other through the server's hub to find a way to talk. */
export interface SignalMessage {
  kind: (typeof signalKinds)[number];
  sid: string;
  [field: string]: unknown;
}

export type OpenedSignal =
  | { payload: SignalMessage; fail?: undefined }
  | { fail: 'seal' | 'format' | 'replay' }
  /** How far the sender's clock is ahead. */
  | { fail: 'time'; skewMs: number };

/**
 * Counts both ways: a clock may be two minutes ahead or behind.
 */
const maxSkewMs = 2 * minuteMs;

export async function sealSignal(
  key: CryptoKey,
  from: string,
  to: string,
  message: SignalMessage,
  now: number,
): Promise<string> {
  const nonce = base64urlEncode(randomBytes(12));
  const bytes = encodeUtf8(JSON.stringify({ ...message, ts: now, nonce }));
  return base64urlEncode(await seal(key, bytes, boundLabel(keyLabels.signal, from, to)));
}

export async function openSignal(
  key: CryptoKey,
  from: string,
  to: string,
  sealed: string,
  guard: ReplayGuard,
  now: number,
): Promise<OpenedSignal> {
  const message = await openMessage(key, boundLabel(keyLabels.signal, from, to), sealed);
  if (message === undefined) return { fail: 'seal' };
  // Object() turns null or a bare number into an object, so such a message ends as a format
  // failure and does not throw.
  const { ts, nonce, ...payload } = Object(message) as Record<string, unknown>;
  if (typeof ts !== 'number' || !Number.isFinite(ts)) return { fail: 'format' };
  if (typeof nonce !== 'string' || nonce.length < 8) return { fail: 'format' };
  if (!isSignalMessage(payload)) return { fail: 'format' };
  // This comes before the guard, so that messages outside the window take up no room in it.
  if (Math.abs(now - ts) > maxSkewMs) return { fail: 'time', skewMs: ts - now };
  guard.prune(now);
  return guard.add(nonce, now) ? { payload } : { fail: 'replay' };
}

const isSignalMessage = (payload: Record<string, unknown>): payload is SignalMessage =>
  signalKinds.some((kind) => kind === payload.kind) && typeof payload.sid === 'string';

async function openMessage(key: CryptoKey, label: string, sealed: string): Promise<unknown> {
  try {
    return JSON.parse(decodeUtf8(await openSealed(key, base64urlDecode(sealed), label)));
  } catch {
    return undefined;
  }
}

/** Remembers the messages of the last minutes, so that none counts twice. */
export class ReplayGuard {
  private readonly ttlMs: number;
  private readonly max: number;
  private readonly seen = new Map<string, number>();

  /**
   * A message stamped two minutes ahead passes the time check for about four minutes, so a nonce
   * is kept for twice the skew.
   */
  constructor({ ttlMs = 2 * maxSkewMs, max = 20_000 } = {}) {
    this.ttlMs = ttlMs;
    this.max = max;
  }

  get size() {
    return this.seen.size;
  }

  add(nonce: string, now: number): boolean {
    if (this.seen.has(nonce)) return false;
    if (this.seen.size >= this.max) this.prune(now, true);
    this.seen.set(nonce, now + this.ttlMs);
    return true;
  }

  /** With `force` there is room afterwards, if need be at the cost of the oldest half. */
  prune(now: number, force = false) {
    for (const [nonce, expiry] of this.seen) if (expiry <= now) this.seen.delete(nonce);
    if (!force || this.seen.size < this.max) return;
    // A Map lists its keys in the order they were added, so the first half is the oldest: of
    // 20,000 live nonces, 10,000 go.
    const oldest = [...this.seen.keys()].slice(0, Math.ceil(this.seen.size / 2));
    for (const nonce of oldest) this.seen.delete(nonce);
  }
}
