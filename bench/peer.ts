import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import type { Duplex } from 'node:stream';
import { hangUp, listen } from '../scripts/site';

/** One request as a peer received it. */
export interface Call {
  method: string;
  path: string;
  query: URLSearchParams;
  params: Record<string, string>;
  headers: IncomingMessage['headers'];
  body: Buffer;
  /** The body as JSON; nothing when it is none. */
  json: unknown;
  at: number;
}

export interface Reply {
  status?: number;
  headers?: Record<string, string>;
  json?: unknown;
  body?: string | Uint8Array;
  /** Pieces sent one after the other, for answers that arrive as they are written. */
  stream?: AsyncIterable<string | Uint8Array>;
}

export const refusal = (status: number, code: string, message: string): Reply => ({
  status,
  json: { error: { code, message } },
});

export type Answer = (call: Call) => Reply | Promise<Reply>;

/** Answers by "METHOD /path/:name", the first match first; a last "*" takes any rest. */
export type Routes = Record<string, Answer>;

/** What a test wants to go wrong with a route's next answers. */
export interface Order {
  delayMs?: number;
  /** Answer this in place of the route. */
  reply?: Reply;
  /** Hang up without an answer; with a stream, after its first piece. */
  cut?: boolean;
  /** How many answers it holds for; until it is lifted by default. */
  times?: number;
}

export interface Peer {
  url: string;
  calls: Call[];
  /** Answers with later routes first, so a test can replace one. */
  add(routes: Routes): void;
  /** Makes a route misbehave; gives the function that ends it. */
  order(route: string, order: Order): () => void;
  /** The calls of one route so far. */
  callsTo(route: string): Call[];
  /** Off the network and back at the same address. */
  stop(): Promise<void>;
  start(): Promise<void>;
}

export interface PeerOptions {
  port?: number;
  /** Looked at before any route, for rules that hold everywhere. */
  guard?: (call: Call) => Reply | undefined;
  /** Takes what no route answers. */
  rest?: (request: IncomingMessage, response: ServerResponse) => Promise<void>;
  /** Whether pages of other origins may call it. */
  cors?: boolean;
  /** Takes requests for a WebSocket. */
  sockets?: {
    upgrade(request: IncomingMessage, stream: Duplex, head: Buffer): void;
    hangUp(): void;
  };
}

/** The parameters of the path, where the route takes the call. */
export function matches(
  route: string,
  call: Pick<Call, 'method' | 'path'>,
): Record<string, string> | null {
  const [method, pattern = ''] = route.split(' ');
  if (method !== '*' && method !== call.method) return null;
  const wanted = pattern.split('/');
  const given = call.path.split('/');
  if (wanted.at(-1) !== '*' && wanted.length !== given.length) return null;
  const params: Record<string, string> = {};
  for (const [at, part] of wanted.entries()) {
    if (part === '*') return params;
    const value = given[at];
    if (value === undefined) return null;
    if (part.startsWith(':')) params[part.slice(1)] = decodeURIComponent(value);
    else if (part !== value) return null;
  }
  return params;
}

async function received(request: IncomingMessage): Promise<Call> {
  const parts: Buffer[] = [];
  for await (const part of request) parts.push(part as Buffer);
  const body = Buffer.concat(parts);
  const url = new URL(request.url ?? '/', 'http://localhost');
  let json: unknown;
  try {
    json = JSON.parse(body.toString());
  } catch {
    // Audio and forms are no JSON.
  }
  return {
    method: request.method ?? 'GET',
    path: url.pathname,
    query: url.searchParams,
    params: {},
    headers: request.headers,
    body,
    json,
    at: Date.now(),
  };
}

/** The part of a body that a player asks for when it seeks, by the request's "Range". */
export function partOf(body: Uint8Array, range = ''): Reply | undefined {
  const asked = /^bytes=(\d+)-(\d*)$/.exec(range);
  if (!asked) return undefined;
  const from = Number(asked[1]);
  const to = Math.min(asked[2] ? Number(asked[2]) : body.length - 1, body.length - 1);
  if (from > to) return { status: 416, headers: { 'Content-Range': `bytes */${body.length}` } };
  return {
    status: 206,
    headers: { 'Content-Range': `bytes ${from}-${to}/${body.length}` },
    body: body.subarray(from, to + 1),
  };
}

async function send(call: Call, reply: Reply, response: ServerResponse, cut: boolean) {
  const json = reply.json === undefined ? undefined : JSON.stringify(reply.json);
  const whole = json ?? reply.body;
  const part =
    whole instanceof Uint8Array && !reply.status ? partOf(whole, call.headers.range) : undefined;
  const headers: Record<string, string> = {
    ...(json === undefined ? {} : { 'Content-Type': 'application/json' }),
    ...(whole instanceof Uint8Array ? { 'Accept-Ranges': 'bytes' } : {}),
    ...reply.headers,
    ...part?.headers,
  };
  response.writeHead(part?.status ?? reply.status ?? 200, headers);
  if (!reply.stream) {
    response.end(part ? part.body : whole);
    return;
  }
  for await (const piece of reply.stream) {
    if (response.destroyed) return;
    response.write(piece);
    if (cut) {
      // Let the first piece leave before the line goes dead.
      setTimeout(() => response.destroy(), 20);
      return;
    }
  }
  response.end();
}

/** A small HTTP server that tests and development run against; it listens on this computer only. */
export async function startPeer(first: Routes, options: PeerOptions = {}): Promise<Peer> {
  const tables = [first];
  const orders: { route: string; order: Order }[] = [];
  const calls: Call[] = [];

  const takeOrder = (call: Call): Order | undefined => {
    const at = orders.findIndex(({ route }) => matches(route, call));
    const order = orders[at]?.order;
    if (order?.times !== undefined && --order.times <= 0) orders.splice(at, 1);
    return order;
  };

  async function answer(request: IncomingMessage, response: ServerResponse): Promise<void> {
    const origin = request.headers.origin;
    if (options.cors && origin) {
      response.setHeader('Access-Control-Allow-Origin', origin);
      response.setHeader('Access-Control-Expose-Headers', '*');
      response.setHeader('Vary', 'Origin');
      if (request.method === 'OPTIONS') {
        response.writeHead(204, {
          'Access-Control-Allow-Headers': request.headers['access-control-request-headers'] ?? '',
          'Access-Control-Allow-Methods': 'GET, HEAD, POST, PUT, PATCH, DELETE',
          'Access-Control-Allow-Private-Network': 'true',
        });
        response.end();
        return;
      }
    }
    const call = await received(request);
    for (const table of tables) {
      for (const [route, handler] of Object.entries(table)) {
        const params = matches(route, call);
        if (!params) continue;
        call.params = params;
        calls.push(call);
        const order = takeOrder(call);
        if (order?.delayMs) await new Promise((resolve) => setTimeout(resolve, order.delayMs));
        const reply = order?.reply ?? options.guard?.(call) ?? (await handler(call));
        if (order?.cut && !reply.stream) response.destroy();
        else await send(call, reply, response, order?.cut === true);
        return;
      }
    }
    if (options.rest) return options.rest(request, response);
    calls.push(call);
    await send(
      call,
      { status: 404, json: { error: { message: 'No such path' } } },
      response,
      false,
    );
  }

  const server = createServer((request, response) => {
    answer(request, response).catch((error: unknown) => {
      console.error(`[bench] ${request.method} ${request.url}`, error);
      if (!response.headersSent) response.writeHead(500);
      response.end(String(error));
    });
  });
  const { sockets } = options;
  if (sockets) server.on('upgrade', sockets.upgrade);
  let port = options.port ?? 0;
  const start = async () => {
    port = await listen(server, port);
  };
  await start();
  return {
    url: `http://localhost:${port}`,
    calls,
    add: (routes) => void tables.unshift(routes),
    order(route, order) {
      const entry = { route, order: { ...order } };
      orders.unshift(entry);
      return () => {
        const at = orders.indexOf(entry);
        if (at >= 0) orders.splice(at, 1);
      };
    },
    callsTo: (route) => calls.filter((call) => matches(route, call)),
    start,
    stop() {
      sockets?.hangUp();
      return hangUp(server);
    },
  };
}
