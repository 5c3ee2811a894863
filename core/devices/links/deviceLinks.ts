/*
 * Keeps the links between this device and the others in step with what the hub reports. From
 * `start` to `stop`, hub events are turned into actions on one shared `LinkTable`: signals begin
 * or end attempts, binary data goes to the relay whose tag it carries, and lost presence, a
 * removal or a closed hub ends what can't go on. Callers come in by `open` or `ensure`, which take
 * a link from the table or make one, with a single try shared by those who ask for the same device
 * meanwhile.
 */
import type { SignalMessage } from '@/core/account';
import type { Bytes } from '@/core/text';
import { acceptOffer, acceptRelay } from './acceptLink';
import type { DeviceLink } from './deviceLink';
import {
  LinkError,
  noHubError,
  notAllowedError,
  notSharingError,
  offlineError,
  unreachableError,
} from './linkError';
import { type DeviceLinksOptions, LinkTable } from './linkTable';
import { openLink } from './openLink';
import { relayTagBytes } from './relayTransport';
import type { LinkHubEvents, LinkPurpose, LinkSummary } from './types';

/** A link that was silent for longer is tried before it is used again. */
const quietMs = 20_000;

/** What those need who ask other devices for something. */
export type LinkOpener = Pick<DeviceLinks, 'open' | 'ensure' | 'hasLink'>;

/** All links between this device and the others of the account. */
export class DeviceLinks {
  private readonly table: LinkTable;
  /**
   * Holds a device only while a link to it is being made. `connect` takes the entry out when the
   * promise settles, so a failed try doesn't stand in the way of the next one.
   */
  private readonly opening = new Map<string, Promise<DeviceLink>>();
  private subscriptions?: (() => void)[];

  constructor(options: DeviceLinksOptions) {
    this.table = new LinkTable(options);
  }

  start() {
    const { hub } = this.table;
    // With `??=` a second `start` adds no second set of listeners; only `stop` clears the list,
    // after which `start` subscribes anew.
    this.subscriptions ??= [
      hub.on('opened', ({ from, payload }) => this.signalled(from, payload)),
      hub.on('binary', ({ from, data }) => this.relayed(from, data)),
      hub.on('presence', ({ online }) => this.presenceChanged(online)),
      hub.on('signal-failed', ({ to, reason }) => {
        const notAllowed = new LinkError('not_allowed', 'The device may not connect');
        // Any reason other than 'offline' is told to the waiting caller as 'not_allowed'.
        const error = reason === 'offline' ? offlineError() : notAllowed;
        this.table.failAttempts(error, ({ device }) => device === to);
      }),
      hub.on('relay-failed', (failure) => this.relayFailed(failure)),
      hub.on('close', () => {
        // Attempts need the hub for their signals and relays get their data from it, so both end
        // here. Direct links run without it and are left alone.
        this.table.failAttempts(noHubError());
        this.table.closeRelays('hub-closed');
      }),
      hub.on('removed', () => this.closeAll('removed')),
      hub.on('devices', () => this.peersChanged()),
    ];
  }

  stop() {
    // The listeners go first, so that no hub event starts something new while everything is being
    // closed.
    for (const off of this.subscriptions ?? []) off();
    this.subscriptions = undefined;
    this.closeAll('stopped');
  }

  /** The link on which this device asks the other one. Fails with a `LinkError`. */
  async open(device: string, purpose: LinkPurpose = 'music'): Promise<DeviceLink> {
    const link = this.table.players.get(device) ?? (await this.connect(device));
    // Only the other device's hello tells whether it serves, so this can't be asked before there
    // is a link. A missing hello counts as not serving. The link stays open, as it may still do
    // for another purpose.
    if (purpose === 'music' && !link.hello?.serves) throw notSharingError();
    return link;
  }

  /** The same, after a look whether the link still works. */
  async ensure(device: string, purpose?: LinkPurpose): Promise<DeviceLink> {
    const link = this.table.players.get(device);
    // `open` looks into the table again after the check, so a link that was taken out by it is
    // replaced by a new one instead of being handed to the caller.
    if (link?.needsCheck(quietMs)) await link.closeIfGone(this.table.times.checkMs);
    return this.open(device, purpose);
  }

  hasLink(device: string): boolean {
    return this.table.players.has(device);
  }

  /** What this device shares may have changed. */
  sharingChanged() {
    const { links, serves, answersModels: models } = this.table;
    // Only links on which this device answers are concerned. One of the two offers is enough to
    // keep them: with `serves` false and `models` true the change is announced, with both false
    // the link is closed.
    for (const link of links.filter(({ role }) => role === 'server')) {
      if (serves || models) link.announce({ serves, models });
      else link.close('not-sharing');
    }
  }

  /** Devices may have been approved or removed. */
  peersChanged() {
    const { table } = this;
    // Attempts name the other side `device` and links name it `peer`, so the two are gone through
    // separately.
    const isStranger = ({ device }: { device: string }) => !table.isApproved(device);
    table.closeAttempts('not-approved', notAllowedError(), isStranger);
    for (const link of table.links) if (!table.isApproved(link.peer)) link.close('not-approved');
  }

  closeAll(reason = 'closed') {
    this.table.closeAll(reason, unreachableError('Closed'));
  }

  list(): LinkSummary[] {
    return this.table.links.map(({ peer, role, kind, active }) => ({
      device: peer,
      role,
      kind,
      active,
    }));
  }

  /** Who asks while a device is being connected to waits for the same link. */
  private connect(device: string): Promise<DeviceLink> {
    const running = this.opening.get(device);
    if (running) return running;
    // `opening` is the promise that `finally` returns, the same one that goes into the map, so the
    // callback can tell its own entry from a later one. It runs in a microtask, hence after the
    // `set` below, even where the try has already failed.
    const opening = openLink(this.table, device).finally(() => {
      if (this.opening.get(device) === opening) this.opening.delete(device);
    });
    this.opening.set(device, opening);
    return opening;
  }

  private signalled(from: string, message: SignalMessage) {
    const attempt = this.table.attempts.get(message.sid);
    // A known `sid` is only valid from the device that the attempt is with. An unknown one passes,
    // since an offer or a relay-hello begins something new and a bye may concern a finished link.
    if (attempt && attempt.device !== from) return;
    switch (message.kind) {
      case 'offer':
      case 'relay-hello': {
        const accept = message.kind === 'offer' ? acceptOffer : acceptRelay;
        // Accepting goes on by itself after this method returns. If it fails, the sender gets a
        // bye with its own `sid` and needn't wait for its timeout.
        const failed = () => this.table.bye(from, message.sid, 'failed');
        return void accept(this.table, from, message).catch(failed);
      }
      case 'relay-ack':
        return attempt?.acknowledge?.(message.epk);
      case 'bye':
        return this.byeReceived(from, message);
      default:
        return attempt?.carrier.signal?.(message);
    }
  }

  private byeReceived(from: string, bye: SignalMessage) {
    const { sid, reason } = bye;
    const attempt = this.table.attempts.get(sid);
    const link = this.table.linkOf(from, sid);
    const closed = reason === 'busy' ? 'The device is busy' : 'The device closed the connection';
    const notSharing = reason === 'not-sharing';
    // The abort comes before the carrier hears of the bye, because a carrier rejects with a plain
    // reason such as `bye-busy`, while the abort carries the proper `LinkError`. A bye can also
    // come when only the link is left, so each step is optional.
    attempt?.stop?.abort(notSharing ? notSharingError() : unreachableError(closed));
    attempt?.carrier.signal?.(bye);
    link?.close(notSharing ? 'not-sharing' : 'bye');
  }

  private relayed(from: string, data: Bytes) {
    // Shorter data can't hold a whole tag, and `subarray` would quietly give a shorter one. The
    // relay receives the data with its tag still in front.
    if (data.length < relayTagBytes) return;
    this.table.findRelay(from, data.subarray(0, relayTagBytes))?.receive(data);
  }

  private presenceChanged(online: readonly string[]) {
    const isGone = (device: string) => !online.includes(device);
    this.table.failAttempts(offlineError(), ({ device }) => isGone(device));
    this.table.closeRelays('offline', isGone);
    // A direct link may live on, or not have noticed: a song would wait for it in vain.
    for (const [device, link] of this.table.players)
      if (isGone(device)) void link.closeIfGone(this.table.times.checkMs);
  }

  private relayFailed({ to, reason }: LinkHubEvents['relay-failed']) {
    const errors = {
      off: new LinkError('relay_off', 'The server does not relay'),
      limit: new LinkError('relay_limit', "Today's relay limit is used up"),
      offline: offlineError(),
    };
    const { table } = this;
    // A relay-ack is handed to `acknowledge`, so its presence marks the attempts that wait on the
    // relay. A direct attempt to the same device goes on.
    table.failAttempts(errors[reason], ({ device, acknowledge }) => device === to && !!acknowledge);
    table.closeRelays(`relay-${reason}`, (device) => device === to);
  }
}
