import type { Bytes } from '@/core/text';
import type { SongHead } from '../songs/types';
import { clampWindow, firstSongWindowBytes, ReadCredit, wideWindowBytes } from './credit';
import type { FetchBody, LinkFrame, ReadBody, RespBody } from './frames';
import type { Heartbeat } from './heartbeat';
import type { LinkWire } from './linkWire';

/** What a request hears, each in the order it came; nothing after it was cancelled. */
export interface RequestHandlers {
  head?(head: SongHead): void;
  /** A view of its message, which nobody else uses any more. */
  data(bytes: Bytes): void;
  end(): void;
  error(code: string, message: string): void;
  /** The other device is there, but has not begun to send the song. */
  slow?(): void;
  resp?(head: RespBody): void;
}

export interface RequestHandle {
  readonly req: number;
  /** The reader is done with so many more bytes. */
  consumed(bytes: number): void;
  cancel(): void;
}

export interface HeadLimits {
  /** A song that has not begun by now makes the link look whether the other device is there. */
  readStartMs: number;
  readCheckMs: number;
  /** A song that has not begun by now is given up. */
  readHeadMs: number;
}

export type ModelRequest = Omit<FetchBody, 'size' | 'window'> & { window?: number };

interface Request {
  handlers: RequestHandlers;
  credit: ReadCredit;
  song: boolean;
  headed: boolean;
  timer?: ReturnType<typeof setTimeout>;
}

type Asked = Pick<Request, 'handlers' | 'credit'> & { song?: boolean };

const lastRequestId = 4_294_967_280;

const deadHandle = (req: number): RequestHandle => ({ req, consumed() {}, cancel() {} });

/** The requests that this device made. */
export class LinkRequests {
  private readonly wire: LinkWire;
  private readonly heartbeat: Heartbeat;
  private readonly limits: HeadLimits;
  private readonly requests = new Map<number, Request>();
  private nextId = 1;

  constructor(wire: LinkWire, heartbeat: Heartbeat, limits: HeadLimits) {
    this.wire = wire;
    this.heartbeat = heartbeat;
    this.limits = limits;
  }

  get size() {
    return this.requests.size;
  }

  read(body: Omit<ReadBody, 'window'> & { window?: number }, handlers: RequestHandlers) {
    const grows = body.window === undefined;
    const window = grows ? firstSongWindowBytes : clampWindow(body.window);
    const credit = new ReadCredit(window, grows ? wideWindowBytes : window);
    return this.ask({ handlers, credit, song: true }, (req) => ({
      type: 'read',
      req,
      body: { ...body, window },
    }));
  }

  art(art: string, handlers: RequestHandlers, window?: number) {
    const size = clampWindow(window);
    return this.ask({ handlers, credit: new ReadCredit(size) }, (req) => ({
      type: 'art',
      req,
      body: { art, window: size },
    }));
  }

  fetch(request: ModelRequest, body: Uint8Array | undefined, handlers: RequestHandlers) {
    const window = clampWindow(request.window);
    const handle = this.ask({ handlers, credit: new ReadCredit(window) }, (req) => ({
      type: 'fetch',
      req,
      body: { ...request, size: body?.length ?? 0, window },
    }));
    if (body) void this.sendBody(handle.req, body);
    return handle;
  }

  refuse(handlers: RequestHandlers, code: string, message: string, req = 0): RequestHandle {
    // Callers count on having the handle before anything happens.
    queueMicrotask(() => handlers.error(code, message));
    return deadHandle(req);
  }

  /** False when the other device breaks the rules. */
  receive(frame: LinkFrame): boolean {
    const request = this.requests.get(frame.req);
    if (!request) return true;
    const { handlers } = request;
    switch (frame.type) {
      case 'head':
        request.headed = true;
        clearTimeout(request.timer);
        handlers.head?.(frame.body);
        return true;
      case 'data':
        if (!request.credit.receive(frame.data.length)) return false;
        // Empty pieces take no credit: there might be no end of them.
        if (frame.data.length > 0) handlers.data(frame.data);
        return true;
      case 'resp':
        handlers.resp?.(frame.body);
        return true;
      case 'end':
        this.finish(frame.req, request);
        handlers.end();
        return true;
      case 'error':
        this.finish(frame.req, request);
        handlers.error(frame.body.code, frame.body.message);
        return true;
      default:
        return true;
    }
  }

  /** Gives the function that tells every open request, for the end of the link's own clearing up. */
  stop(): (code: string, message: string) => void {
    const requests = [...this.requests.values()];
    this.requests.clear();
    return (code, message) => {
      for (const { timer } of requests) clearTimeout(timer);
      for (const { handlers } of requests) handlers.error(code, message);
    };
  }

  private ask(asked: Asked, frame: (req: number) => LinkFrame): RequestHandle {
    const req = this.nextId;
    this.nextId = req < lastRequestId ? req + 1 : 1;
    this.wire.send(frame(req));
    if (this.wire.closed) {
      return this.refuse(asked.handlers, 'link_lost', 'The connection closed', req);
    }
    const request: Request = { song: false, headed: false, ...asked };
    this.requests.set(req, request);
    this.wire.used();
    if (request.song && this.limits.readStartMs > 0) this.awaitHead(req, request);
    return {
      req,
      consumed: (bytes) => {
        if (bytes <= 0 || !this.isLive(req, request)) return;
        const grant = request.credit.consume(bytes);
        if (grant > 0) this.wire.send({ type: 'credit', req, bytes: grant });
      },
      cancel: () => {
        if (this.isLive(req, request)) this.cancel(req, request);
      },
    };
  }

  private isLive = (req: number, request: Request) => this.requests.get(req) === request;

  private cancel(req: number, request: Request) {
    this.requests.delete(req);
    clearTimeout(request.timer);
    this.wire.send({ type: 'cancel', req });
    if (request.song) this.heartbeat.doubted();
    this.wire.finished(request.song);
  }

  private finish(req: number, request: Request) {
    this.requests.delete(req);
    clearTimeout(request.timer);
    this.wire.finished(request.song);
  }

  /** A song that does not begin: is the device gone, or only slow? */
  private awaitHead(req: number, request: Request) {
    const { readStartMs, readCheckMs, readHeadMs } = this.limits;
    const askedAt = Date.now();
    const waits = () => !this.wire.closed && !request.headed && this.isLive(req, request);
    const giveUp = () => {
      if (!waits()) return;
      this.cancel(req, request);
      request.handlers.error('slow_read', 'The other device took too long to read the song');
    };
    request.timer = setTimeout(async () => {
      if (!waits()) return;
      if (!(await this.heartbeat.check(readCheckMs))) {
        this.wire.close('no-answer');
      } else if (waits()) {
        request.timer = setTimeout(giveUp, Math.max(0, askedAt + readHeadMs - Date.now()));
        request.handlers.slow?.();
      }
    }, readStartMs);
  }

  private async sendBody(req: number, body: Uint8Array) {
    const request = this.requests.get(req);
    try {
      for (let at = 0; at < body.length; at += this.wire.chunkSize) {
        await this.wire.room();
        if (!request || !this.isLive(req, request)) return;
        this.wire.sendContent('body', req, body.subarray(at, at + this.wire.chunkSize));
      }
    } catch {
      // The link closed, of which the request has heard.
    }
  }
}
