/*
 * Plain helpers without state for reaching the hub: the wait before a new attempt, the socket's
 * URL with its ticket, and device ids as text or as 16 bytes.
 */
import type { Bytes } from '@/core/text';

export const deviceIdBytes = 16;

/** Longer each time, and never quite as long as that of the other devices. */
export function hubBackoff(
  attempt: number,
  random: number,
  [minMs, maxMs]: readonly [number, number] = [1000, 30_000],
): number {
  // With the default range, attempt 3 has a base of 8000 ms and waits 6400 to 9600. Attempt 0 with
  // random 0 would give 800 and is raised to 1000; attempt 5 is capped at 30000 before the spread
  // and again after it.
  const base = Math.min(maxMs, minMs * 2 ** Math.max(0, attempt));
  return Math.round(Math.min(maxMs, Math.max(minMs, base * (0.8 + 0.4 * random))));
}

export function hubSocketUrl(baseUrl: string, path: string, ticket: string): string {
  const address = baseUrl.replace(/\/+$/, '') + (path.startsWith('/') ? path : `/${path}`);
  const query = `${address.includes('?') ? '&' : '?'}ticket=${encodeURIComponent(ticket)}`;
  // Only the "http" is replaced, so the "s" of https stays and makes it wss.
  return (address + query).replace(/^http/i, 'ws');
}

/** Nothing for a text that is no device's id. */
export function idToBytes(id: string): Bytes | undefined {
  const digits = id.replaceAll('-', '');
  // The dashes are gone by now, so an id passes with or without them, in either case of letters.
  // idFromBytes gives it back in lower case with dashes.
  if (!/^[\da-f]{32}$/i.test(digits)) return undefined;
  return Uint8Array.from({ length: deviceIdBytes }, (_, at) =>
    Number.parseInt(digits.slice(at * 2, at * 2 + 2), 16),
  );
}

export function idFromBytes(bytes: Uint8Array): string {
  const digits = Array.from(bytes.subarray(0, deviceIdBytes), (byte) =>
    byte.toString(16).padStart(2, '0'),
  ).join('');
  return digits.replace(/^(.{8})(.{4})(.{4})(.{4})/, '$1-$2-$3-$4-');
}
