/*
 * Plays the server, its hubs and the connections between devices within one page, without a
 * network. A `MemoryServer` keeps one hub per id; `signal` and `sendBinary` find the receiver
 * there and emit on its hub in a microtask, so the sender's current step ends before anything
 * arrives. `memoryDirect` gives connectors that find each other by `sid` and share a `memoryPair`.
 * What passes is recorded in `sent`, `signals` and `relayed`.
 */
import type { SignalMessage } from '@/core/account';
import { createEmitter } from '@/core/flow';
import type { Bytes } from '@/core/text';
import type { DirectOptions } from './directConnector';
import type { Connector } from './linkTable';
import { MessageTransport } from './messageTransport';
import type { LinkHub, LinkHubEvents, LinkTransport } from './types';

/** One end of a pair that hands its messages over within the page. */
export class MemoryTransport extends MessageTransport {
  readonly chunkSize: number;
  readonly kind: LinkTransport['kind'] = 'direct';
  /**
   * Sending doesn't change it. It is set by hand to play a full buffer, and `drain` empties it and
   * wakes who waits for room.
   */
  bufferedAmount = 0;
  other?: MemoryTransport;
  /** What went out, oldest first. */
  readonly sent: Bytes[] = [];
  /** The other device is gone, and nobody noticed. */
  silent = false;

  constructor(chunkSize = 65_536) {
    super();
    this.chunkSize = chunkSize;
  }

  send(message: Bytes) {
    if (this.closed) throw new Error('Transport closed');
    // The sender may use its buffer again at once, as `contentFrame` can with its `room`, so the
    // bytes are copied before they wait for delivery.
    const copy = message.slice();
    this.sent.push(copy);
    queueMicrotask(() => {
      // Checked on delivery, so a message under way is lost if the other end closes meanwhile,
      // though it stays in `sent`. `silent` on one end mutes only what that end sends.
      if (!this.silent && !this.other?.closed) this.other?.deliver(copy);
    });
  }

  drain() {
    this.bufferedAmount = 0;
    this.wake();
  }

  /** The other end hears of the close as it would of a lost connection. */
  protected override release() {
    queueMicrotask(() => this.other?.close('channel-closed'));
  }
}

export function memoryPair(chunkSize?: number): [MemoryTransport, MemoryTransport] {
  const pair: [MemoryTransport, MemoryTransport] = [
    new MemoryTransport(chunkSize),
    new MemoryTransport(chunkSize),
  ];
  [pair[0].other, pair[1].other] = [pair[1], pair[0]];
  return pair;
}

/** The account's server, as far as links need it, within the page. */
export class MemoryServer {
  readonly hubs = new Map<string, MemoryHub>();
  relay = true;
  /** All that it was given to pass on. */
  readonly relayed: Bytes[] = [];
  readonly signals: SignalMessage[] = [];
  /** What it makes of a message between two devices. */
  passOn = (data: Bytes): Bytes[] => [data];

  connect(id: string): MemoryHub {
    const hub = new MemoryHub(this, id);
    // Connecting again with the same id replaces the hub, and later messages go to the new one.
    this.hubs.set(id, hub);
    return hub;
  }
}

export class MemoryHub implements LinkHub {
  readonly me: string;
  readonly iceServers = [];
  bufferedAmount = 0;
  connected = true;
  private readonly server: MemoryServer;
  private readonly emitter = createEmitter<LinkHubEvents>();
  readonly on = this.emitter.on;

  constructor(server: MemoryServer, me: string) {
    this.server = server;
    this.me = me;
  }

  get relay() {
    return this.server.relay;
  }

  online = (device: string) => this.server.hubs.get(device)?.connected ?? false;

  wake() {}

  async signal(device: string, payload: SignalMessage) {
    const hub = this.server.hubs.get(device);
    // False stands for a message that was not taken: this hub is dropped, or nobody has connected
    // under that id. Such a message isn't recorded.
    if (!this.connected || !hub) return false;
    this.server.signals.push(payload);
    queueMicrotask(() => hub.emitter.emit('opened', { from: this.me, payload }));
    return true;
  }

  sendBinary(device: string, data: Bytes) {
    const hub = this.server.hubs.get(device);
    if (!this.connected || !hub) return false;
    this.server.relayed.push(data);
    const from = this.me;
    for (const passed of this.server.passOn(data)) {
      queueMicrotask(() => hub.emitter.emit('binary', { from, data: passed }));
    }
    return true;
  }

  /**
   * Lets the server's own events, such as 'presence' or 'relay-failed', be raised on this hub by
   * hand. Its listeners hear them at once, without a microtask between.
   */
  tell = this.emitter.emit;

  drop() {
    // The hub stays in the server's map, but `online` now gives false for it and it sends nothing
    // more.
    this.connected = false;
    this.emitter.emit('close', { code: 1006, reason: '' });
  }
}

/** Direct connections within the page; without `works` they never form. */
export function memoryDirect({ works = true } = {}) {
  const offered = new Map<string, (transport: MemoryTransport) => void>();
  return ({ sid, offer, send }: DirectOptions): Connector => {
    // The promise runs its function at once, so the real `stop` is in place before `close` can be
    // called.
    let stop: (reason: string) => void = () => {};
    const opened = new Promise<MemoryTransport>((resolve, reject) => {
      stop = (reason) => reject(new Error(reason));
      if (offer === undefined) {
        // The offering side leaves its `resolve` under the `sid`. The accepting side makes the
        // pair, keeps one end and resolves the offering side with the other, so no answer is
        // signalled. Without `works`, both wait until they are closed.
        offered.set(sid, resolve);
        void send({ kind: 'offer', sid, sdp: '' });
      } else if (works) {
        const [near, far] = memoryPair();
        resolve(near);
        offered.get(sid)?.(far);
      }
    });
    opened.catch(() => {});
    const close = (reason: string) => {
      // Works at either stage: before the connection is there this rejects `opened`, afterwards it
      // does nothing and the next line closes the transport.
      stop(reason);
      void opened.then((transport) => transport.close(reason)).catch(() => {});
    };
    const signal = ({ kind, reason }: SignalMessage) => {
      if (kind === 'bye') close(reason === 'not-sharing' ? reason : `bye-${reason}`);
    };
    return { opened, signal, close };
  };
}
