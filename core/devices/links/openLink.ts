/*
 * Opens a link on which this device asks: it waits for the other device to be online, then
 * connects directly, through the relay, or by both in a race. Each try registers in the table's
 * attempts under a fresh sid, makes a link over its transport and passes whenReady(), which waits
 * for the other's hello and enters the link in players. A try that fails after registering is
 * cleared away by attemptFailed(), and its error reaches the caller as a LinkError.
 */
import { newEphemeralKeyPair, relayKey } from '@/core/account';
import { abortable, withFallback } from '@/core/flow';
import { base64urlEncode, randomBytes } from '@/core/text';
import type { DeviceLink } from './deviceLink';
import {
  LinkError,
  noHubError,
  notAllowedError,
  notSharingError,
  offlineError,
  toLinkError,
  unreachableError,
} from './linkError';
import type { Attempt, LinkTable } from './linkTable';
import { type LinkTry, raceLinks } from './raceLinks';
import { RelayTransport, relayTag } from './relayTransport';
import { waitUntilOnline } from './waitUntilOnline';

const newSid = () => base64urlEncode(randomBytes(12));

/** Connects to a device on which this one will ask, by whichever way works first. */
export async function openLink(table: LinkTable, device: string): Promise<DeviceLink> {
  // closeAll() aborts this signal and puts a new one in the table, so it is read once here; read
  // again after the wait, it could be the new one and the abort would be missed.
  const { hub, options, times, signal } = table;
  const throwIfNotAllowed = () => {
    if (!table.isApproved(device)) throw notAllowedError();
  };
  throwIfNotAllowed();
  const isOnline = () => hub.connected && !!hub.me && hub.online(device);
  await waitUntilOnline(hub, isOnline, { ms: times.presenceWaitMs, signal });
  signal.throwIfAborted();
  if (!hub.connected || !hub.me) throw noHubError();
  // Approval can be withdrawn during the wait.
  throwIfNotAllowed();
  if (!hub.online(device)) throw offlineError();

  if (options.direct && hub.relay) {
    return raceLinks({
      direct: (attempt, began) => openDirect(table, device, attempt, began),
      relay: (attempt) => openRelay(table, device, attempt),
      relays: () => hub.relay,
      headStartMs: times.directHeadStartMs,
      signal,
    });
  }
  if (!options.direct && !hub.relay) {
    throw unreachableError('No direct connection and the server does not relay');
  }
  const open = options.direct ? openDirect : openRelay;
  const stop = new AbortController();
  const closed = () => stop.abort(signal.reason);
  // Nothing is awaited between the abort check above and this line, so no abort slips by unheard.
  // The listener goes when the try ends, or the table's long-lived signal would gather one for
  // each link.
  signal.addEventListener('abort', closed);
  return open(table, device, { stop, claim: () => true }).finally(() =>
    signal.removeEventListener('abort', closed),
  );
}

async function openDirect(
  table: LinkTable,
  device: string,
  attempt: LinkTry,
  began?: (sid: string) => void,
): Promise<DeviceLink> {
  const { hub, times, options } = table;
  const sid = newSid();
  // Without a relay to fall back on, a direct try gets 20 seconds instead of 10, unless a time is
  // set.
  const timeoutMs = times.openTimeoutMs ?? (hub.relay ? 10_000 : 20_000);
  let carrier: Attempt['carrier'] | undefined;
  try {
    const connector = options.direct?.({
      sid,
      iceServers: hub.iceServers,
      send: (message) => hub.signal(device, message),
      timeoutMs,
    });
    if (!connector) throw unreachableError('');
    carrier = connector;
    table.attempts.set(sid, { device, role: 'player', carrier, stop: attempt.stop });
    began?.(sid);
    const transport = await abortable(connector.opened, attempt.stop.signal);
    const link = table.createLink('player', device, sid, transport);
    return await whenReady(table, link, attempt, timeoutMs);
  } catch (thrown) {
    throw attemptFailed(table, device, sid, carrier, thrown);
  }
}

async function openRelay(table: LinkTable, device: string, attempt: LinkTry): Promise<DeviceLink> {
  const { hub, times } = table;
  const { stop } = attempt;
  const sid = newSid();
  const [pair, tag] = await Promise.all([newEphemeralKeyPair(), relayTag(sid)]);
  // Nothing is registered yet, so there is nothing for attemptFailed() to clear.
  stop.signal.throwIfAborted();
  let acknowledge: Attempt['acknowledge'];
  const peerEpk = new Promise<string>((resolve) => {
    acknowledge = (epk) => resolve(String(epk));
  });
  // The transport is built on a key that is still to come: acknowledge() supplies the other side's
  // part, and an abort ends the wait.
  const key = abortable(peerEpk, stop.signal).then((epk) => relayKey(pair.privateKey, epk, sid));
  const carrier = new RelayTransport({ hub, device, tag, key, initiator: true });
  table.attempts.set(sid, { device, role: 'player', carrier, stop, acknowledge });
  const late = unreachableError('The device did not answer through the server');
  const timer = setTimeout(() => stop.abort(late), times.relayTimeoutMs);
  try {
    // The link is made before the hello goes out, so that findRelay() knows the tag by the time
    // the other device learns of the attempt.
    const link = table.createLink('player', device, sid, carrier);
    const alongside = attempt.alongside?.();
    const hello = {
      kind: 'relay-hello',
      sid,
      epk: pair.epk,
      ...(alongside && { alongside }),
    } as const;
    if (!(await hub.signal(device, hello))) throw noHubError();
    return await whenReady(table, link, attempt, times.relayTimeoutMs);
  } catch (thrown) {
    // What ended the attempt also ended its key, and the link with it.
    throw attemptFailed(
      table,
      device,
      sid,
      carrier,
      stop.signal.aborted ? stop.signal.reason : thrown,
    );
  } finally {
    clearTimeout(timer);
  }
}

/** A link counts once the other device has said what it offers. */
async function whenReady(
  table: LinkTable,
  link: DeviceLink,
  { stop, claim }: LinkTry,
  timeoutMs: number,
): Promise<DeviceLink> {
  try {
    const hello = await abortable(
      withFallback(link.ready, timeoutMs, undefined),
      stop.signal,
    ).catch((error) => {
      if (error instanceof LinkError) throw error;
      const code = link.closeReason === 'not-sharing' ? 'not_sharing' : 'unreachable';
      throw new LinkError(code, 'The connection closed');
    });
    stop.signal.throwIfAborted();
    if (!hello) throw unreachableError('The device did not answer');
    if (!hello.serves && !hello.models) throw notSharingError();
    // Asked last, so that a link that offers nothing cannot win the race.
    if (!claim()) throw unreachableError('Another connection was ready first');
  } catch (error) {
    link.close(toLinkError(error).code);
    throw error;
  }
  const older = table.players.get(link.peer);
  // Set before the older link closes: its close handler removes the entry only while it is its
  // own, so the new link stays and onChange is called once.
  table.players.set(link.peer, link);
  older?.close('replaced');
  table.options.onChange?.();
  return link;
}

function attemptFailed(
  table: LinkTable,
  device: string,
  sid: string,
  carrier: Attempt['carrier'] | undefined,
  thrown: unknown,
): LinkError {
  const error = toLinkError(thrown);
  table.attempts.delete(sid);
  // There is no carrier when the connector could not be made.
  carrier?.close(error.code);
  // So that the other device drops its half at once.
  if (error.code === 'unreachable') table.bye(device, sid, 'failed');
  return error;
}
