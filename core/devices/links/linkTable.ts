import type { SignalMessage } from '@/core/account';
import { hexEncode } from '@/core/text';
import { DeviceLink, type LinkLimits, type ModelResponder, type SongResponder } from './deviceLink';
import type { DirectOptions } from './directConnector';
import type { LinkError } from './linkError';
import { RelayTransport } from './relayTransport';
import type { LinkHub, LinkSummary, LinkTransport } from './types';

/** What `DirectConnector` gives; absent where there are no connections from browser to browser. */
export interface Connector {
  readonly opened: Promise<LinkTransport>;
  signal(message: SignalMessage): void;
  close(reason: string): void;
}

export interface LinkTimes {
  presenceWaitMs: number;
  /** How long a direct connection is tried alone before the server's way is tried as well. */
  directHeadStartMs: number;
  /** Without it, more time where there is no other way. */
  openTimeoutMs?: number;
  relayTimeoutMs: number;
  idleMs: number;
  songIdleMs: number;
  checkMs: number;
}

export interface DeviceLinksOptions {
  hub: LinkHub;
  /** This device shares its music now. */
  sharing(): boolean;
  /** It answers requests to models now. */
  models?(): boolean;
  approved?(deviceId: string): boolean;
  respond?: SongResponder;
  fetchRespond?: ModelResponder;
  direct?(options: DirectOptions): Connector;
  /** A link on which this device asks was made or lost. */
  onChange?(): void;
  times?: Partial<LinkTimes>;
  limits?: Partial<LinkLimits>;
}

const usualTimes: LinkTimes = {
  presenceWaitMs: 6000,
  directHeadStartMs: 3000,
  relayTimeoutMs: 10_000,
  idleMs: 120_000,
  songIdleMs: 600_000,
  checkMs: 4000,
};

/** The asking side is to close an idle link first, since it knows whether it wants more. */
const serverGraceMs = 30_000;

/** A try to connect. It is kept for the life of the link that came of it. */
export interface Attempt {
  device: string;
  role: LinkSummary['role'];
  carrier: { close(reason: string): void; signal?(message: SignalMessage): void };
  /** Ends a try of this device's own. */
  stop?: AbortController;
  /** Takes the other device's part of the relay's key. */
  acknowledge?(epk: unknown): void;
}

/** Reasons of which the other device would otherwise learn late. */
const toldReasons = [
  ...['idle', 'replaced', 'closed', 'not-sharing', 'stopped', 'no-answer'],
  // The other end would wait for the rest of a song that no longer comes.
  ...['relay-gap', 'relay-replay', 'relay-bad-frame'],
];

/** All links and attempts of this device, for those that open, accept and close them. */
export class LinkTable {
  readonly options: DeviceLinksOptions;
  readonly hub: LinkHub;
  readonly times: LinkTimes;
  /** By the id that both devices know the attempt by. */
  readonly attempts = new Map<string, Attempt>();
  /** The one link to each device on which this one asks. */
  readonly players = new Map<string, DeviceLink>();
  /** With the id of the attempt that each came of. */
  private readonly sids = new Map<DeviceLink, string>();
  private readonly relays = new Map<string, RelayTransport>();
  private life = new AbortController();

  constructor(options: DeviceLinksOptions) {
    this.options = options;
    this.hub = options.hub;
    this.times = { ...usualTimes, ...options.times };
  }

  /** Aborted when everything closes; what began before then has to end. */
  get signal(): AbortSignal {
    return this.life.signal;
  }

  get links(): DeviceLink[] {
    return [...this.sids.keys()];
  }

  get serves() {
    return this.options.sharing();
  }

  get answersModels() {
    return this.options.models?.() ?? false;
  }

  isApproved(deviceId: string) {
    return this.options.approved?.(deviceId) ?? true;
  }

  linkOf(device: string, sid: string): DeviceLink | undefined {
    return this.links.find((link) => link.peer === device && this.sids.get(link) === sid);
  }

  bye(device: string, sid: string, reason: 'failed' | 'not-sharing' | 'closed') {
    void this.hub.signal(device, { kind: 'bye', sid, reason });
  }

  createLink(
    role: LinkSummary['role'],
    peer: string,
    sid: string,
    transport: LinkTransport,
  ): DeviceLink {
    const { respond, fetchRespond, limits } = this.options;
    const { idleMs, songIdleMs, openTimeoutMs = 10_000 } = this.times;
    const graceMs = role === 'server' ? serverGraceMs : 0;
    const link = new DeviceLink({
      me: this.hub.me ?? '',
      peer,
      role,
      transport,
      serves: this.serves,
      models: this.answersModels,
      respond,
      fetch: fetchRespond,
      limits: {
        idleMs: idleMs + graceMs,
        songIdleMs: songIdleMs + graceMs,
        helloTimeoutMs: openTimeoutMs + 5000,
        ...limits,
      },
    });
    this.sids.set(link, sid);
    const relay = transport instanceof RelayTransport ? relayId(peer, transport.tag) : undefined;
    if (relay) this.relays.set(relay, transport as RelayTransport);
    link.onClose((reason) => {
      this.sids.delete(link);
      this.attempts.delete(sid);
      if (relay && this.relays.get(relay) === transport) this.relays.delete(relay);
      if (this.players.get(peer) === link) {
        this.players.delete(peer);
        this.options.onChange?.();
      }
      if (toldReasons.includes(reason) && this.hub.connected) this.bye(peer, sid, 'closed');
    });
    return link;
  }

  findRelay(device: string, tag: Uint8Array) {
    return this.relays.get(relayId(device, tag));
  }

  closeRelays(reason: string, isMeant: (device: string) => boolean = () => true) {
    for (const relay of [...this.relays.values()]) if (isMeant(relay.device)) relay.close(reason);
  }

  /** Ends this device's own tries; one that has led to a link is not touched by it. */
  failAttempts(error: LinkError, isMeant: (attempt: Attempt) => boolean = () => true) {
    for (const attempt of [...this.attempts.values()]) {
      if (isMeant(attempt)) attempt.stop?.abort(error);
    }
  }

  closeAttempts(
    reason: string,
    error: LinkError,
    isMeant: (attempt: Attempt, sid: string) => boolean,
  ) {
    for (const [sid, attempt] of [...this.attempts]) {
      if (!isMeant(attempt, sid)) continue;
      this.attempts.delete(sid);
      attempt.stop?.abort(error);
      attempt.carrier.close(reason);
    }
  }

  closeAll(reason: string, error: LinkError) {
    this.life.abort(error);
    this.life = new AbortController();
    this.closeAttempts(reason, error, () => true);
    for (const link of this.links) link.close(reason);
  }
}

const relayId = (device: string, tag: Uint8Array) => `${device}|${hexEncode(tag)}`;
