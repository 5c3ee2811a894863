/*
 * Joins the parts of one connection: a wire for frames, a heartbeat, the requests this device
 * makes and the answers it gives. Incoming messages are decoded in receive, which deals with
 * hello, ping and pong itself and offers the rest to the answers and then to the requests. Each
 * side says hello first, and the link closes if the other's hello does not come in time or names
 * another device. Whatever ends the link passes through close, which does its work once, and an
 * idle timer runs only while no request is open.
 */
import type { Bytes } from '@/core/text';
import type { AnswerWriter } from './answerWriter';
import {
  decodeFrame,
  type FetchBody,
  type HelloBody,
  type LinkFrame,
  ProtocolError,
} from './frames';
import { Heartbeat } from './heartbeat';
import { type AnswerHandlers, LinkAnswers, type SongRequest } from './linkAnswers';
import {
  type HeadLimits,
  LinkRequests,
  type ModelRequest,
  type RequestHandle,
  type RequestHandlers,
} from './linkRequests';
import { LinkWire } from './linkWire';
import type { LinkSummary, LinkTransport } from './types';

export interface Serving {
  /** This device answers requests for songs and covers. */
  serves: boolean;
  /** It answers requests to models. */
  models: boolean;
}

export type SongResponder = (
  request: SongRequest,
  answer: AnswerWriter,
  link: DeviceLink,
) => void | Promise<void>;

export type ModelResponder = (
  request: FetchBody,
  body: Bytes,
  answer: AnswerWriter,
  link: DeviceLink,
) => void | Promise<void>;

/** In ms. Idle limits of 0 never close a link. */
export interface LinkLimits extends HeadLimits {
  idleMs: number;
  /** After a song the next one is likely to come, so the link stays for longer. */
  songIdleMs: number;
  helloTimeoutMs: number;
  creditWaitMs: number;
}

export interface DeviceLinkOptions extends Partial<Serving> {
  me: string;
  peer: string;
  /** A player asks, a server answers. */
  role: LinkSummary['role'];
  transport: LinkTransport;
  respond?: SongResponder;
  fetch?: ModelResponder;
  limits?: Partial<LinkLimits>;
  bufferHigh?: number;
}

/**
 * An option replaces just the limit it names. With an idleMs of 0 the longer time after a song is
 * not used either.
 */
const defaultLimits: LinkLimits = {
  idleMs: 0,
  songIdleMs: 0,
  helloTimeoutMs: 10_000,
  creditWaitMs: 180_000,
  readStartMs: 8000,
  readCheckMs: 3000,
  readHeadMs: 25_000,
};

/** One conversation with one other device: requests one way, answers the other. */
export class DeviceLink {
  readonly peer: string;
  readonly role: LinkSummary['role'];
  /** Resolves with the other device's first word of itself; rejects when the link closes before. */
  readonly ready: Promise<HelloBody>;
  hello?: HelloBody;
  closeReason?: string;
  private readonly me: string;
  private readonly transport: LinkTransport;
  private readonly limits: LinkLimits;
  private readonly wire: LinkWire;
  private readonly heartbeat: Heartbeat;
  private readonly requests: LinkRequests;
  private readonly answers: LinkAnswers;
  private readonly closeHandlers = new Set<(reason: string) => void>();
  private settleReady!: { resolve: (hello: HelloBody) => void; reject: (error: Error) => void };
  private serving: Serving;
  private lastSongAt = 0;
  private idleTimer?: ReturnType<typeof setTimeout>;
  private helloTimer?: ReturnType<typeof setTimeout>;

  constructor(options: DeviceLinkOptions) {
    const { role, transport, respond, fetch, serves = false, models = false } = options;
    this.me = options.me;
    this.peer = options.peer;
    this.role = role;
    this.transport = transport;
    this.serving = { serves, models };
    this.limits = { ...defaultLimits, ...options.limits };
    // The executor runs at once, so settleReady is set before a message or a close could need it.
    this.ready = new Promise((resolve, reject) => {
      this.settleReady = { resolve, reject };
    });
    // Nobody has to wait for ready. Without this handler, a link that closes early would then
    // raise an unhandled rejection.
    this.ready.catch(() => {});
    // These three are arrow functions held in fields, which are set before the constructor body
    // runs, so they can be handed on without losing this.
    const events = { close: this.close, used: this.used, finished: this.finished };
    this.wire = new LinkWire(transport, events, options.bufferHigh);
    this.heartbeat = new Heartbeat(this.wire);
    this.requests = new LinkRequests(this.wire, this.heartbeat, this.limits);
    const handlers: AnswerHandlers =
      role === 'server'
        ? {
            song: respond && ((request, answer) => respond(request, answer, this)),
            model: fetch && ((request, body, answer) => fetch(request, body, answer, this)),
          }
        : {};
    this.answers = new LinkAnswers(this.wire, handlers, this.limits.creditWaitMs);
    // What the other device said first may be waiting in the transport.
    transport.onmessage = (message) => this.receive(message);
    transport.onclose = this.close;
    // The transport may have closed before onclose was set, and then no event would come to end
    // this link.
    if (transport.closed) this.close();
    else this.start();
  }

  get closed() {
    return this.wire.closed;
  }

  get kind() {
    return this.transport.kind;
  }

  get chunkSize() {
    return this.transport.chunkSize;
  }

  /** Open requests, both ways. */
  get active() {
    return this.requests.size + this.answers.size;
  }

  /** The other device understands requests to models. */
  get canFetch(): boolean {
    const { v = 0, features } = this.hello ?? {};
    // Before the first hello the version counts as 0, so this is false until the other device has
    // spoken.
    return v >= 2 && !!features?.includes('fetch');
  }

  read(...asked: Parameters<LinkRequests['read']>): RequestHandle {
    return this.requests.read(...asked);
  }

  /** Asks for a cover. */
  art(...asked: Parameters<LinkRequests['art']>): RequestHandle {
    return this.requests.art(...asked);
  }

  /** Asks a model. */
  fetch(request: ModelRequest, body: Uint8Array | undefined, handlers: RequestHandlers) {
    // A closed link goes to the requests too, so the caller hears that the connection closed and
    // not that the other device is too old.
    if (this.closed || this.canFetch) return this.requests.fetch(request, body, handlers);
    const message = 'The other device needs a newer Tembrel';
    return this.requests.refuse(handlers, 'not_supported', message);
  }

  ping(timeoutMs?: number): Promise<number> {
    return this.heartbeat.ping(timeoutMs);
  }

  /** Whether the other device answers. */
  check(timeoutMs?: number): Promise<boolean> {
    return this.heartbeat.check(timeoutMs);
  }

  /** Closes the link when the other device is gone. */
  async closeIfGone(timeoutMs: number): Promise<void> {
    if (!(await this.check(timeoutMs))) this.close('no-answer');
  }

  needsCheck(quietMs: number): boolean {
    return this.heartbeat.needsCheck(quietMs, this.active);
  }

  /** Tells the other device when what this one answers has changed. */
  announce(serving: Serving) {
    const { serves, models } = this.serving;
    if (serving.serves === serves && serving.models === models) return;
    this.serving = serving;
    this.sayHello();
  }

  onClose(handler: (reason: string) => void): () => void {
    // A link that has already closed calls the handler at once, during this call, and keeps
    // nothing to remove later.
    if (this.closed) handler(this.closeReason ?? 'closed');
    else this.closeHandlers.add(handler);
    return () => void this.closeHandlers.delete(handler);
  }

  /** What serves this device's answers stops first, then whoever waits for one hears of it. */
  close = (reason = 'closed') => {
    if (this.closed) return;
    // Set before the rest, because closing the transport or telling the handlers may lead back
    // here, and the second call must then return at once.
    this.wire.closed = true;
    this.closeReason = reason;
    clearTimeout(this.idleTimer);
    clearTimeout(this.helloTimer);
    this.transport.close(reason);
    const tellRequests = this.requests.stop();
    this.answers.stop();
    this.heartbeat.stop();
    // This has no effect once the hello has come, as a settled promise stays as it is.
    this.settleReady.reject(new Error(`Link closed (${reason})`));
    if (reason === 'no-answer') tellRequests('no_answer', 'The other device did not answer');
    else tellRequests('link_lost', 'The connection was lost');
    // The loop runs over a copy, so a handler may remove itself or others meanwhile without
    // changing who is told.
    for (const handler of [...this.closeHandlers]) handler(reason);
    this.closeHandlers.clear();
  };

  private start() {
    this.sayHello();
    const { helloTimeoutMs } = this.limits;
    // The hello may have been delivered while onmessage was being set, and then there is nothing
    // to wait for.
    if (helloTimeoutMs > 0 && !this.hello && !this.closed) {
      this.helloTimer = setTimeout(() => this.close('hello-timeout'), helloTimeoutMs);
    }
    this.armIdle();
  }

  private sayHello() {
    const { serves, models } = this.serving;
    const server = this.role === 'server';
    this.wire.send({
      type: 'hello',
      req: 0,
      body: {
        v: 2,
        device: this.me,
        serves: server && serves,
        features: ['fetch'],
        ...(server && { models }),
      },
    });
  }

  private receive(message: Bytes) {
    if (this.closed) return;
    // Counted before decoding: even a message that can't be read shows that something came from
    // the other side.
    this.heartbeat.heard();
    let frame: LinkFrame;
    try {
      frame = decodeFrame(message);
    } catch (error) {
      this.close(error instanceof ProtocolError ? 'protocol' : 'bad-frame');
      return;
    }
    if (frame.type === 'hello') this.greet(frame.body);
    else if (frame.type === 'ping') this.wire.send({ type: 'pong', req: frame.req });
    else if (frame.type === 'pong') this.heartbeat.pong(frame.req);
    else if (!this.answers.receive(frame) || !this.requests.receive(frame)) this.close('protocol');
  }

  private greet(hello: HelloBody) {
    if (hello.device !== this.peer) return this.close('wrong-device');
    clearTimeout(this.helloTimer);
    // Version and device are fixed by the first hello; later ones can change the rest. After v 2
    // with serves true, a hello with v 1 and serves false leaves v at 2 and serves at false.
    // Fields that a later hello leaves out keep their value.
    const { v, device } = this.hello ?? hello;
    this.hello = { ...this.hello, ...hello, v, device };
    this.settleReady.resolve(this.hello);
  }

  private used = () => clearTimeout(this.idleTimer);

  private finished = (song: boolean) => {
    if (song) this.lastSongAt = Date.now();
    this.armIdle();
  };

  private armIdle() {
    const { idleMs, songIdleMs } = this.limits;
    clearTimeout(this.idleTimer);
    if (idleMs <= 0 || this.closed || this.active > 0) return;
    // The time left after a song counts from its end: with songIdleMs at 600,000 and a song that
    // ended 50,000 ms ago, 550,000 remain. Once that falls below idleMs, or is negative, idleMs
    // decides.
    const afterSong = this.lastSongAt > 0 ? this.lastSongAt + songIdleMs - Date.now() : 0;
    this.idleTimer = setTimeout(
      () => {
        if (this.active === 0) this.close('idle');
      },
      Math.max(idleMs, afterSong),
    );
  }
}
