import { newEphemeralKeyPair, relayKey, type SignalMessage } from '@/core/account';
import { unreachableError } from './linkError';
import type { Attempt, LinkTable } from './linkTable';
import { RelayTransport, relayTag } from './relayTransport';

/** Answers a device that wants to connect directly. */
export async function acceptOffer(table: LinkTable, device: string, { sid, sdp }: SignalMessage) {
  const { hub, options, times } = table;
  if (refused(table, device, sid, !!options.direct) || !options.direct) return;
  dropOlder(table, device, [sid]);
  const connector = options.direct({
    sid,
    offer: String(sdp),
    iceServers: hub.iceServers,
    send: (message) => hub.signal(device, message),
    timeoutMs: (times.openTimeoutMs ?? 10_000) + 5000,
  });
  const attempt: Attempt = { device, role: 'server', carrier: connector };
  table.attempts.set(sid, attempt);
  const isCurrent = () => table.attempts.get(sid) === attempt;
  try {
    const transport = await connector.opened;
    if (isCurrent()) table.createLink('server', device, sid, transport);
    else transport.close('replaced');
  } catch {
    if (isCurrent()) table.attempts.delete(sid);
  }
}

/** Answers a device that wants to connect through the server. */
export async function acceptRelay(table: LinkTable, device: string, hello: SignalMessage) {
  const { hub, signal } = table;
  const { sid, epk, alongside } = hello;
  if (refused(table, device, sid, hub.relay)) return;
  const [pair, tag] = await Promise.all([newEphemeralKeyPair(), relayTag(sid)]);
  // Much may have changed while the keys were made.
  if (signal.aborted || refused(table, device, sid, hub.relay)) return;
  dropOlder(table, device, [sid, String(alongside)]);
  const key = relayKey(pair.privateKey, String(epk), sid);
  const relay = new RelayTransport({ hub, device, tag, key, initiator: false });
  table.attempts.set(sid, { device, role: 'server', carrier: relay });
  table.createLink('server', device, sid, relay);
  try {
    await key;
  } catch {
    table.bye(device, sid, 'failed');
    return;
  }
  if (relay.closed) return;
  const sent = await hub.signal(device, { kind: 'relay-ack', sid, epk: pair.epk });
  if (!sent) relay.close('hub-closed');
}

function refused(table: LinkTable, device: string, sid: string, possible: boolean): boolean {
  const shares = table.serves || table.answersModels;
  if (!table.isApproved(device)) table.bye(device, sid, 'failed');
  else if (!shares) table.bye(device, sid, 'not-sharing');
  else if (!possible) table.bye(device, sid, 'failed');
  else return table.attempts.has(sid);
  return true;
}

/**
 * A device that connects anew has given up its older links, but for one that is sending: two tabs
 * of a browser are one device, and the first may be playing. Where nobody is at its other end any
 * more, as after a reload, it would go on taking up one of the few songs that are sent at once.
 */
function dropOlder(table: LinkTable, device: string, keep: string[]) {
  const isOlder = (attempt: Attempt, sid: string) =>
    attempt.device === device &&
    attempt.role === 'server' &&
    !keep.includes(sid) &&
    !table.linkOf(device, sid)?.active;
  table.closeAttempts('replaced', unreachableError('Closed'), isOlder);
  for (const link of table.links) {
    if (link.peer === device && link.role === 'server') void link.closeIfGone(table.times.checkMs);
  }
}
