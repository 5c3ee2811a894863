/*
 * Turns the messages of a link into bytes and back. A frame is one byte of type, four bytes of
 * request id with the highest first, and content: raw bytes for `data` and `body`, a count for
 * `credit`, nothing for `end`, `cancel`, `ping` and `pong`, and JSON for the others. `encodeFrame`
 * goes by the shape of the frame and builds it with `contentFrame`. `decodeFrame` goes by the
 * type's number and passes JSON through `readBody`, and a message that breaks the form ends in a
 * `ProtocolError`.
 */
import { type Bytes, encodeUtf8 } from '@/core/text';
import type { SongHead } from '../songs/types';

/** The number that each type of message begins with. */
export const linkFrameTypes = {
  hello: 1,
  read: 2,
  head: 3,
  data: 4,
  end: 5,
  error: 6,
  cancel: 7,
  credit: 8,
  art: 9,
  ping: 10,
  pong: 11,
  fetch: 12,
  body: 13,
  resp: 14,
} as const;

/**
 * Serves both as the source of the type and as the list that received codes are looked up in. A
 * code that is missing here reaches the reader as 'read_failed'.
 */
const linkErrorCodes = [
  'not_found',
  'not_sharing',
  'busy',
  'read_failed',
  'bad_range',
  'not_supported',
  'not_allowed',
  'bad_request',
  'too_large',
  'upstream_failed',
  'timeout',
  'read_timeout',
] as const;

export type LinkErrorCode = (typeof linkErrorCodes)[number];

export type HeaderMap = Record<string, string>;

export interface HelloBody {
  v: number;
  device: string;
  /** It answers requests for songs and covers now. */
  serves: boolean;
  features?: string[];
  /** It answers requests to models now. */
  models?: boolean;
}

export interface ReadBody {
  song: string;
  start: number;
  end?: number;
  window: number;
}

export interface ArtBody {
  art: string;
  window?: number;
}

export interface FetchBody {
  provider: { kind: 'brain' | 'voice' | 'stt'; id: string };
  method: 'GET' | 'POST';
  path: string;
  headers: HeaderMap;
  /** Bytes of the request's own body, which follows. */
  size: number;
  window: number;
}

export interface RespBody {
  status: number;
  headers: HeaderMap;
}

interface JsonBodies {
  hello: HelloBody;
  read: ReadBody;
  head: SongHead;
  error: { code: LinkErrorCode; message: string };
  art: ArtBody;
  fetch: FetchBody;
  resp: RespBody;
}

type JsonType = keyof JsonBodies;
type ContentType = 'data' | 'body';

/**
 * The mapped type ties each name to its own body, so a check of `type` also narrows `body`.
 */
export type LinkFrame =
  | { [Type in JsonType]: { type: Type; req: number; body: JsonBodies[Type] } }[JsonType]
  | { type: ContentType; req: number; data: Bytes }
  | { type: 'credit'; req: number; bytes: number }
  | { type: 'end' | 'cancel' | 'ping' | 'pong'; req: number };

/** The other device breaks the rules of the link. */
export class ProtocolError extends Error {
  override readonly name = 'ProtocolError';
}

/** Type and request id stand before the content. */
export const prefixBytes = 5;
const maxUint32 = 2 ** 32 - 1;

export function encodeFrame(frame: LinkFrame): Bytes {
  // Asks for the property `body`, not for the type of that name: a frame of type 'body' has `data`
  // and is handled by the next check.
  if ('body' in frame) {
    return contentFrame(frame.type, frame.req, encodeUtf8(JSON.stringify(frame.body)));
  }
  if ('data' in frame) return contentFrame(frame.type, frame.req, frame.data);
  const count = new Uint8Array(frame.type === 'credit' ? 4 : 0);
  if (frame.type === 'credit') {
    // `setUint32` alone would wrap around, and 2 ** 32 would be written as 0. Here fractions are
    // cut off, negative counts become 0 and larger ones 4294967295.
    const bytes = Math.min(maxUint32, Math.max(0, Math.trunc(frame.bytes)));
    new DataView(count.buffer).setUint32(0, bytes);
  }
  return contentFrame(frame.type, frame.req, count);
}

/** Put together in the given room, where it fits. */
export function contentFrame(
  type: keyof typeof linkFrameTypes,
  req: number,
  content: Uint8Array,
  room?: Bytes,
): Bytes {
  // An id outside the range would wrap around in the same way and reach another request, so it is
  // refused instead of bent.
  if (!Number.isInteger(req) || req < 0 || req > maxUint32) {
    throw new ProtocolError(`Bad request id ${req}`);
  }
  const length = prefixBytes + content.length;
  // With `room` the result is a view of it, so it has to be sent or copied before the room is used
  // again. Content that doesn't fit gets an array of its own.
  const bytes = room && length <= room.length ? room.subarray(0, length) : new Uint8Array(length);
  bytes[0] = linkFrameTypes[type];
  // `room` may itself begin somewhere within a larger buffer, hence the offset.
  new DataView(bytes.buffer, bytes.byteOffset).setUint32(1, req);
  bytes.set(content, prefixBytes);
  return bytes;
}

const typeNames = Object.keys(linkFrameTypes) as (keyof typeof linkFrameTypes)[];

/** Content comes as a view of the message; who keeps it copies it. */
export function decodeFrame(message: Bytes): LinkFrame {
  if (message.length < prefixBytes) throw new ProtocolError('Frame too short');
  // Bound to the message's own part of its buffer, which may hold more than this message.
  const view = new DataView(message.buffer, message.byteOffset, message.byteLength);
  const number = view.getUint8(0);
  const type = typeNames.find((name) => linkFrameTypes[name] === number);
  if (!type) throw new ProtocolError(`Unknown frame type ${number}`);
  const req = view.getUint32(1);
  const data = message.subarray(prefixBytes);
  switch (type) {
    case 'data':
    case 'body':
      return { type, req, data };
    case 'credit':
      // The length has to match exactly: without this check a shorter count would fail with a
      // `RangeError`, and a longer one would pass.
      if (data.length !== 4) throw new ProtocolError('Bad credit frame');
      return { type, req, bytes: view.getUint32(prefixBytes) };
    case 'end':
    case 'cancel':
    case 'ping':
    case 'pong':
      // Content after the prefix is ignored for these types, not refused.
      return { type, req };
    default: {
      const body = readBody[type](readFields(data));
      if (!body) throw new ProtocolError(`Bad ${type} frame`);
      // The cast is needed because the compiler no longer knows here that `type` and `body` belong
      // together.
      return { type, req, body } as LinkFrame;
    }
  }
}

type Fields = Record<string, unknown>;

const isFields = (value: unknown): value is Fields =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

function readFields(data: Bytes): Fields {
  let value: unknown;
  try {
    // `fatal` makes wrong UTF-8 throw. Otherwise it would become replacement characters and pass
    // as text.
    value = JSON.parse(new TextDecoder('utf-8', { fatal: true }).decode(data));
  } catch {
    throw new ProtocolError('Frame body is not JSON');
  }
  if (!isFields(value)) throw new ProtocolError('Frame body is not an object');
  return value;
}

/**
 * Refuses 1.5, -1, numbers as text and those above 2 ** 53 - 1, which can't be told apart exactly.
 */
const isWhole = (value: unknown): value is number =>
  Number.isSafeInteger(value) && Number(value) >= 0;

/**
 * The limit counts UTF-16 units, not bytes, so the same text can take more bytes on the wire.
 */
const isText = (value: unknown, max: number): value is string =>
  typeof value === 'string' && value.length <= max;

/** Gives only what is known and well formed; nothing when the frame is not to be trusted. */
const readBody: { [Type in JsonType]: (fields: Fields) => JsonBodies[Type] | undefined } = {
  // The first three fields are required. The optional ones can't spoil the hello: unfit features
  // are filtered out before the first 16 are taken, and a `models` that isn't a boolean is left
  // out, as spreading `false` adds nothing.
  hello({ v, device, serves, features, models }) {
    if (!isWhole(v) || !isText(device, 128) || typeof serves !== 'boolean') return undefined;
    return {
      v,
      device,
      serves,
      ...(Array.isArray(features) && {
        features: features.filter((name) => isText(name, 32)).slice(0, 16),
      }),
      ...(typeof models === 'boolean' && { models }),
    };
  },
  read({ song, start, end, window }) {
    if (!isText(song, 128) || !isWhole(start) || !isWhole(window)) return undefined;
    if (isWhole(end)) return { song, start, end, window };
    // A null `end` is read like a missing one. Another value that isn't whole, such as -1, spoils
    // the frame, so that a wrong range isn't taken for an open one.
    return end === undefined || end === null ? { song, start, window } : undefined;
  },
  head({ total, start, end, mime }) {
    if (!isWhole(total) || !isWhole(start) || !isWhole(end) || !isText(mime, 128)) return undefined;
    return { total, start, end, mime };
  },
  art({ art, window }) {
    if (!isText(art, 256)) return undefined;
    if (isWhole(window)) return { art, window };
    // Unlike the `end` of a read, a null `window` is refused here.
    return window === undefined ? { art } : undefined;
  },
  fetch({ provider, method, path, headers, size, window }) {
    // `Object` turns null and undefined into an empty object, so taking it apart can't throw;
    // `kind` is then undefined and the next line refuses the frame.
    const { kind, id } = Object(provider) as Fields;
    if (kind !== 'brain' && kind !== 'voice' && kind !== 'stt') return undefined;
    // Empty texts pass `isText`, so `id` and `path` are also checked for being there.
    if (!isText(id, 128) || !id || !isText(path, 1024) || !path) return undefined;
    if (method !== 'GET' && method !== 'POST') return undefined;
    const known = readHeaders(headers, 16);
    if (!known || !isWhole(size) || !isWhole(window)) return undefined;
    return { provider: { kind, id }, method, path, headers: known, size, window };
  },
  resp({ status, headers }) {
    const known = readHeaders(headers, 32);
    if (!known || !isWhole(status) || status < 100 || status > 599) return undefined;
    return { status, headers: known };
  },
  error({ code, message }) {
    // An error isn't refused for its fields: an unknown code and an unfit text are each replaced,
    // so the request that waits still learns that it failed.
    return {
      code: linkErrorCodes.find((known) => known === code) ?? 'read_failed',
      message: isText(message, 1000) ? message : 'The other device could not answer',
    };
  },
};

function readHeaders(headers: unknown, max: number): HeaderMap | undefined {
  // Missing headers are an empty map, while null is refused.
  if (headers === undefined) return {};
  if (!isFields(headers)) return undefined;
  const entries = Object.entries(headers);
  const fits = ([name, value]: [string, unknown]) =>
    /^[A-Za-z0-9-]{1,64}$/.test(name) && isText(value, 2048);
  // One unfit name or value, or one entry too many, spoils the whole set; nothing is dropped
  // quietly.
  if (entries.length > max || !entries.every(fits)) return undefined;
  // Names become lower case, so readers need to look for one spelling only. Where two differ just
  // in case, the later wins: `A: 1` and `a: 2` give `a: 2`.
  return Object.fromEntries(entries.map(([name, value]) => [name.toLowerCase(), String(value)]));
}
