/*
 * Tells which addresses the listener has written to, from a stored cache that is refreshed through
 * the server. Answers older than seven days are asked for again, and an address without an answer
 * is left out of the result rather than reported as unknown.
 */
import { changeKv, getKv } from '@/core/db';
import { serverClient } from '@/core/server';
import { dayMs } from '@/core/text';
import { actionsApi } from '../actions';

type Senders = Record<string, { known: boolean; at: number }>;

const knownSendersKey = 'tracker:known-senders';
const keptMs = 7 * dayMs;
const asksAtMost = 40;
const keptAtMost = 500;

/** Which of these addresses the listener has written to before, as far as the server told. */
export async function knownSenders(
  addresses: readonly string[],
  now = Date.now(),
): Promise<Record<string, boolean>> {
  const asked = [...new Set(addresses.map((address) => address.toLowerCase()))];
  let senders = (await getKv<Senders>(knownSendersKey))?.value ?? {};
  // An address never seen counts from time zero, so it is stale.
  const stale = asked.filter((address) => now - (senders[address]?.at ?? 0) > keptMs);
  if (stale.length && serverClient.ready) {
    // Addresses beyond the first forty wait for a later call. If asking fails, the old answers are
    // used, however stale.
    senders = await learn(stale.slice(0, asksAtMost), now).catch(() => senders);
  }
  return Object.fromEntries(
    asked.flatMap((address) => {
      const sender = senders[address];
      return sender ? [[address, sender.known]] : [];
    }),
  );
}

async function learn(addresses: string[], now: number): Promise<Senders> {
  const { known } = await actionsApi.knownSenders(addresses);
  // An address the server skipped is not stored, so it is asked about again.
  const answers = addresses
    .filter((address) => typeof known[address] === 'boolean')
    .map((address) => [address, { known: known[address] === true, at: now }] as const);
  let all: Senders = {};
  await changeKv<Senders>(knownSendersKey, (before) => {
    const entries = Object.entries({ ...before, ...Object.fromEntries(answers) });
    // The newest answers come first, so the cut drops the oldest.
    all = Object.fromEntries(entries.sort(([, a], [, b]) => b.at - a.at).slice(0, keptAtMost));
    return all;
  });
  return all;
}
