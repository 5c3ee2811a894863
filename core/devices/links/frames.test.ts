/*
 * Pins down the bytes of a frame, what the decoder keeps, replaces or refuses, and how the credit
 * of a request grows. Messages for the decoder are built by `raw` rather than by `encodeFrame`, so
 * that they can break rules which the encoder keeps.
 */
import { describe, expect, it } from 'vitest';
import { concatBytes, encodeUtf8 } from '@/core/text';
import { clampWindow, ReadCredit } from './credit';
import { decodeFrame, encodeFrame, type LinkFrame } from './frames';

/**
 * A string goes in as it is, which allows broken JSON; other values are turned into JSON, and
 * bytes are left alone. `req` fills only the last byte of the id, so it has to stay below 256.
 */
const raw = (type: number, body: unknown = new Uint8Array(), req = 7) =>
  concatBytes(
    new Uint8Array([type, 0, 0, 0, req]),
    body instanceof Uint8Array
      ? body
      : encodeUtf8(typeof body === 'string' ? body : JSON.stringify(body)),
  );

const long = (length: number) => 'x'.repeat(length);
/**
 * The names differ by their number, so the object really has `count` entries.
 */
const headers = (count: number) =>
  Object.fromEntries(Array.from({ length: count }, (_, at) => [`X-${at}`, 'v']));
/**
 * Valid but for the headers, which may be missing. Cases spread it and change one field, so that a
 * refusal can only come from that field.
 */
const fetchBody = {
  provider: { kind: 'brain', id: 'b1' },
  method: 'POST',
  path: 'chat/completions',
  size: 3,
  window: 9,
};

describe('a message of a link', () => {
  it('has one form on every device', () => {
    // 258 is 1 × 256 + 2, which shows the order of the id's bytes: the highest comes first.
    const read = encodeFrame({ type: 'read', req: 258, body: { song: 's1', start: 5, window: 9 } });
    expect([...read.subarray(0, 5)]).toEqual([2, 0, 0, 1, 2]);
    expect(JSON.parse(new TextDecoder().decode(read.subarray(5)))).toEqual({
      song: 's1',
      start: 5,
      window: 9,
    });
    // 327680 is 5 × 65536, hence the 5 in the second byte of the count.
    expect([...encodeFrame({ type: 'credit', req: 1, bytes: 327_680 })]).toEqual([
      8, 0, 0, 0, 1, 0, 5, 0, 0,
    ]);
    expect([...encodeFrame({ type: 'data', req: 1, data: new Uint8Array([9, 8]) })]).toEqual([
      4, 0, 0, 0, 1, 9, 8,
    ]);
    // The smallest id that no longer fits into four bytes.
    expect(() => encodeFrame({ type: 'end', req: 2 ** 32 })).toThrow('Bad request id 4294967296');
  });

  // Flaws that leave a frame usable. Of 22 features, the one with 33 characters and the number
  // fall out, and 16 of the remaining 20 are kept. An error text of 1001 characters is replaced as
  // a whole, not cut.
  it.each<[string, Uint8Array<ArrayBuffer>, Partial<LinkFrame> | { body: object }]>([
    [
      'an end of null',
      raw(2, { song: 's', start: 0, end: null, window: 1 }),
      { body: { song: 's', start: 0, window: 1 } },
    ],
    [
      'more features than anybody has',
      raw(1, {
        v: 2,
        device: 'd',
        serves: true,
        features: [long(33), ...Array(20).fill('f'), 3],
        models: 'yes',
        x: 1,
      }),
      { body: { v: 2, device: 'd', serves: true, features: Array(16).fill('f') } },
    ],
    [
      'an unknown error',
      raw(6, { code: 'oops', message: long(1001) }),
      { body: { code: 'read_failed', message: 'The other device could not answer' } },
    ],
    [
      'a header in capitals',
      raw(14, { status: 200, headers: { 'Content-Type': 'a' } }),
      { body: { status: 200, headers: { 'content-type': 'a' } } },
    ],
    ['32 headers of an answer', raw(14, { status: 200, headers: headers(32) }), { type: 'resp' }],
    [
      'a request without headers',
      raw(12, { ...fetchBody, key: 'secret' }),
      { body: { ...fetchBody, headers: {} } },
    ],
    ['bytes after a type that has none', raw(5, 'abc'), { type: 'end', req: 7 }],
  ])('is read with %s', (_, message, frame) => {
    // Compares only the fields that are listed, so a case may leave out `type` and `req`.
    expect(decodeFrame(message)).toMatchObject(frame);
  });

  // Flaws that spoil the whole frame, several of them one step past a limit: types 0 and 15 around
  // 1 to 14, 129 characters of `mime` where 128 fit, 17 headers of a request where 16 fit, and
  // status 600 after 599.
  it.each([
    [new Uint8Array(4), 'Frame too short'],
    [raw(0), 'Unknown frame type 0'],
    [raw(15), 'Unknown frame type 15'],
    [raw(2, '{"song"'), 'Frame body is not JSON'],
    [raw(2, new Uint8Array([0x22, 0xff, 0x22])), 'Frame body is not JSON'],
    [raw(6, []), 'Frame body is not an object'],
    [raw(2, { song: 's', start: 1.5, window: 1 }), 'Bad read frame'],
    [raw(2, { song: 's', start: -1, window: 1 }), 'Bad read frame'],
    [raw(3, { total: 1, start: 0, end: 0, mime: long(129) }), 'Bad head frame'],
    [raw(8, new Uint8Array(5)), 'Bad credit frame'],
    [raw(12, { ...fetchBody, headers: headers(17) }), 'Bad fetch frame'],
    [raw(12, { ...fetchBody, headers: { 'a b': 'v' } }), 'Bad fetch frame'],
    [raw(12, { ...fetchBody, method: 'PUT' }), 'Bad fetch frame'],
    [raw(14, { status: 600 }), 'Bad resp frame'],
  ])('is refused: %s is %s', (message, problem) => {
    expect(() => decodeFrame(message)).toThrow(
      expect.objectContaining({ name: 'ProtocolError', message: problem }),
    );
  });
});

describe('the credit of a request', () => {
  it('grows with a song that is played', () => {
    const credit = new ReadCredit(262_144, 2_097_152);
    const grants = [65_536, 131_072, 262_144, 262_144].map((bytes) => credit.consume(bytes));
    // The numbers fit a window that doubles from 262144 up to 2097152, where each grant is what
    // was consumed plus the growth: 65536 + 262144, then 131072 + 524288, then 262144 + 1048576.
    // At the maximum only the consumed 262144 come back.
    expect(grants).toEqual([327_680, 655_360, 1_310_720, 262_144]);
    expect(credit.consume(1)).toBe(0);
    // The first window counts as granted too. Exactly this sum may arrive, and one byte more is
    // refused.
    const granted = 262_144 + grants.reduce((sum, bytes) => sum + bytes, 0);
    expect([credit.receive(granted), credit.receive(1)]).toEqual([true, false]);
  });

  it('never starts above what a device may hold', () => {
    // Zero, negative, broken and missing values fall back to 2097152, a value that is too large is
    // cut to 16777216, and a small one is kept.
    expect([0, -1, 1.5, undefined, 40_000_000, 12].map(clampWindow)).toEqual([
      2_097_152, 2_097_152, 2_097_152, 2_097_152, 16_777_216, 12,
    ]);
  });
});
