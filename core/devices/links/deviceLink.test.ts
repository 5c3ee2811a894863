/*
 * Tests one link between two devices over an in-memory transport, with fake timers so that minutes
 * of waiting pass at once. Some tests join two real links, a phone that asks and a kitchen
 * computer that answers. Others put a hand-driven device on the far end, which can send frames
 * that a real link would not. A listener turns what a request hears into short strings, so order
 * and wording are checked together. Messages and timers move on when a test awaits pass().
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { type Bytes, concatBytes, encodeUtf8, randomBytes } from '@/core/text';
import { DeviceLink, type DeviceLinkOptions, type SongResponder } from './deviceLink';
import { memoryPair } from './fixture';
import { decodeFrame, encodeFrame, type LinkFrame } from './frames';
import type { RequestHandle, RequestHandlers } from './linkRequests';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/** Comparing long arrays item by item takes seconds. */
const same = (first: Bytes, second: Bytes) => Buffer.compare(first, second) === 0;
/**
 * Even 0 ms is of use: the async form also lets waiting promise callbacks run, so messages can
 * cross and be answered before the next check.
 */
const pass = (ms = 0) => vi.advanceTimersByTimeAsync(ms);

/** A phone that plays and a kitchen computer that serves. */
function linked(server: Partial<DeviceLinkOptions> = {}, player: Partial<DeviceLinkOptions> = {}) {
  // The near end belongs to the phone and the far end to the kitchen computer. Tests reach for
  // these ends to fake a full buffer, a silent line or to look at what was sent.
  const [near, far] = memoryPair();
  const phone = new DeviceLink({
    me: 'phone',
    peer: 'kitchen',
    role: 'player',
    transport: near,
    ...player,
  });
  const kitchen = new DeviceLink({
    me: 'kitchen',
    peer: 'phone',
    role: 'server',
    transport: far,
    serves: true,
    ...server,
  });
  return { phone, kitchen, near, far };
}

/** One end of a link, with a device on the other that says what the test says. */
function facing(options: Partial<DeviceLinkOptions>) {
  const [near, far] = memoryPair();
  const heard: LinkFrame[] = [];
  // There is no link on this end, so no hello and no pong goes back unless the test says so.
  far.onmessage = (message) => heard.push(decodeFrame(message));
  const link = new DeviceLink({
    me: 'me',
    peer: 'other',
    role: 'server',
    transport: near,
    ...options,
  });
  return { link, far, heard, say: (frame: LinkFrame) => far.send(encodeFrame(frame)) };
}

/** Notes what a request hears; it takes the bytes at once unless told otherwise. */
function listener({ takes = true } = {}) {
  const events: string[] = [];
  const parts: Bytes[] = [];
  let handle: RequestHandle | undefined;
  const handlers: RequestHandlers = {
    head: ({ start, end, total }) => events.push(`head ${start}-${end}/${total}`),
    data: (bytes) => {
      // The piece is copied, so the later comparison does not depend on what becomes of the buffer
      // it came in.
      parts.push(bytes.slice());
      if (takes) handle?.consumed(bytes.length);
    },
    resp: ({ status }) => events.push(`resp ${status}`),
    end: () => events.push('end'),
    error: (code, message) => events.push(`${code}: ${message}`),
    slow: () => events.push('slow'),
  };
  const bytes = () => concatBytes(...parts);
  // The handle exists only once read() or fetch() has returned, so a test hands it over through
  // keep. Without that, nothing is reported as consumed, even with takes left on.
  return { events, handlers, bytes, keep: (given: RequestHandle) => (handle = given) };
}

const serveSong =
  (song: Bytes): SongResponder =>
  async (request, answer) => {
    if (request.kind === 'art') return answer.error('not_found', 'No such cover here');
    // The end of a range is its last byte, not the one after it: a start of 100 in 3,932,160 bytes
    // gives the head 100-3932159, and subarray needs end + 1.
    const { start, end = song.length - 1 } = request.body;
    answer.head({ total: song.length, start, end, mime: 'audio/mpeg' });
    await answer.write(song.subarray(start, end + 1));
    answer.end();
  };

describe('a song over a link', () => {
  const song = randomBytes(65_536);
  const long = concatBytes(...Array.from({ length: 60 }, () => song));

  it('comes whole, never further ahead than the reader has room for', async () => {
    const { phone } = linked({ respond: serveSong(long) });
    const quick = listener();
    quick.keep(phone.read({ song: 's', start: 100 }, quick.handlers));
    const stopped = listener({ takes: false });
    const reading = phone.read({ song: 's', start: 0 }, stopped.handlers);
    await pass();
    expect(quick.events).toEqual([`head 100-${long.length - 1}/${long.length}`, 'end']);
    expect(same(quick.bytes(), long.slice(100))).toBe(true);
    // This reader takes nothing, so the answer stops when the first window of 262,144 bytes is
    // used up.
    expect(stopped.bytes().length).toBe(262_144);

    // 65,536 is exactly a quarter of the window, the least that brings a new grant. The window
    // also doubles from 262,144 to 524,288, so the grant is 65,536 + 262,144 = 327,680.
    reading.consumed(65_536);
    await pass();
    expect(stopped.bytes().length).toBe(262_144 + 327_680);
    reading.cancel();
    await pass();
    // A cancelled request hears nothing more: neither an end nor an error follows the head.
    expect(stopped.events).toEqual([`head 0-${long.length - 1}/${long.length}`]);
    expect(phone.active).toBe(0);
  });

  it('waits while much is waiting to go out', async () => {
    const { phone, far } = linked({ respond: serveSong(song) });
    // The sending side claims to have this much waiting to go out, which keeps write at
    // wire.room() although the reader's credit would cover the whole song.
    far.bufferedAmount = 262_145;
    const { handlers, events, bytes } = listener();
    phone.read({ song: 's', start: 0 }, handlers);
    await pass(1000);
    expect(bytes().length).toBe(0);
    far.drain();
    await pass();
    expect(events.at(-1)).toBe('end');
  });

  it('stops being read for a player that has let go of it', async () => {
    let stopped: unknown;
    const { phone, far } = linked({
      respond: async (_, answer) => {
        answer.head({ total: 20, start: 0, end: 19, mime: 'audio/mpeg' });
        // The write sends the 10 bytes of the window and then waits for credit. Its rejection is
        // caught here so that the end() below still runs, which must send nothing after the error.
        await answer.write(song).catch((error) => (stopped = error));
        answer.end();
      },
    });
    const { handlers, events } = listener({ takes: false });
    phone.read({ song: 's', start: 0, window: 10 }, handlers);
    // The default credit wait is 180,000 ms, so one millisecond earlier nothing may have happened
    // yet.
    await pass(179_999);
    expect(stopped).toBeUndefined();
    await pass(1);
    expect(stopped).toMatchObject({ name: 'AbortError' });
    expect(events).toEqual(['head 0-19/20', 'read_failed: The player stopped reading this song']);
    expect(
      far.sent.map((message) => decodeFrame(message).type).filter((type) => type === 'end'),
    ).toEqual([]);
  });

  it('that does not begin is given up, after a look whether the device is there', async () => {
    const { phone, near } = linked({ respond: () => {} });
    const slow = listener();
    phone.read({ song: 's', start: 0 }, slow.handlers);
    // The responder does nothing, so no head comes. At 8000 ms the request is reported as slow and
    // the kitchen computer still answers the check; at 8000 + 17,000 = 25,000 ms the wait for the
    // head ends. The request fails, but the link stays.
    await pass(8000);
    expect(slow.events).toEqual(['slow']);
    await pass(17_000);
    expect(slow.events[1]).toBe('slow_read: The other device took too long to read the song');
    expect(phone.closed).toBe(false);
    expect(phone.needsCheck(20_000)).toBe(true);

    const gone = listener();
    phone.read({ song: 's', start: 0 }, gone.handlers);
    near.silent = true;
    // Now the check itself gets no answer: 8000 ms until it starts and 3000 ms for the reply. The
    // whole link closes, well before the 25,000 ms for a head.
    await pass(11_000);
    expect(gone.events).toEqual(['no_answer: The other device did not answer']);
    expect(phone.closeReason).toBe('no-answer');
  });

  it('fails in a sentence, whatever the other device does', async () => {
    const { phone, kitchen } = linked({
      respond: () => {
        throw new Error('The disk is gone');
      },
    });
    const { handlers, events } = listener();
    phone.read({ song: 's', start: 0 }, handlers);
    await pass();
    // The phone is a player and so has no song handler, which makes the refusal come from its own
    // side of the link.
    kitchen.read({ song: 's', start: 0 }, handlers);
    await pass();
    phone.fetch(
      { provider: { kind: 'brain', id: 'b' }, method: 'GET', path: 'models', headers: {} },
      undefined,
      handlers,
    );
    await pass();
    phone.art('a', handlers);
    kitchen.close();
    await pass();
    phone.art('a', handlers);
    // A request on a closed link is refused a moment later, not during the call, so the caller has
    // its handle before the error comes. That is why the fifth event is missing here.
    expect(events.length).toBe(4);
    await pass();
    expect(events).toEqual([
      'read_failed: The disk is gone',
      'not_sharing: This device does not share its music',
      'not_supported: This device does not answer model requests',
      'link_lost: The connection was lost',
      'link_lost: The connection closed',
    ]);
  });
});

describe('a request to a model', () => {
  const request = {
    provider: { kind: 'brain', id: 'b' },
    method: 'POST',
    path: 'chat',
    headers: {},
  } as const;

  it('arrives whole and is answered piece by piece', async () => {
    const { phone } = linked({
      fetch: async (_, body, answer) => {
        answer.respond({ status: 200, headers: {} });
        await answer.write(body.toReversed());
        answer.end();
      },
    });
    // What the other device understands is known from its hello. A fetch before that would be
    // refused as not supported.
    await phone.ready;
    const { handlers, events, bytes, keep } = listener();
    const prompt = randomBytes(60_000);
    const body = concatBytes(prompt, prompt, prompt);
    keep(phone.fetch(request, body, handlers));
    await pass();
    expect(events).toEqual(['resp 200', 'end']);
    // The answer is the body turned round, which can only match if the responder had all 180,000
    // bytes in the right order.
    expect(same(bytes(), body.toReversed())).toBe(true);
  });

  it('is not sent to a device that does not understand it', async () => {
    const { link, heard, say } = facing({ role: 'player' });
    // Version 1 without features is what makes canFetch false here.
    say({ type: 'hello', req: 0, body: { v: 1, device: 'other', serves: true } });
    await pass();
    const { handlers, events } = listener();
    link.fetch(request, encodeUtf8('secret'), handlers);
    await pass();
    expect(events).toEqual(['not_supported: The other device needs a newer Tembrel']);
    // Nothing but the greeting left this device, so the prompt was not sent before the refusal.
    expect(heard.map(({ type }) => type)).toEqual(['hello']);
  });

  it('that is too large is refused before it comes', async () => {
    const { heard, say, link } = facing({ fetch: () => {} });
    // One byte more than 25 MiB (26,214,400). The announced size is enough to refuse it.
    const body = { ...request, window: 1, size: 26_214_401 };
    say({ type: 'fetch', req: 1, body });
    // These bytes stand for a body already under way when the refusal was sent, so they must not
    // count as a broken rule and close the link.
    say({ type: 'body', req: 1, data: randomBytes(10) });
    await pass();
    expect(heard.at(-1)).toMatchObject({ type: 'error', body: { code: 'too_large' } });
    expect(link.closed).toBe(false);
  });
});

it('a device that asks without end fills nothing', async () => {
  const asked = vi.fn();
  const { heard, say, link } = facing({ respond: asked, fetch: asked });
  const body = { song: 's', start: 0, window: 1 };
  for (let req = 1; req <= 10_000; req++) say({ type: 'read', req, body });
  await pass();
  expect(asked.mock.calls.length).toBeLessThan(1000);
  // Cancelling frees the numbers as well as the places. Without it, the fetches below would reuse
  // numbers that are still open.
  for (let req = 1; req <= 10_000; req++) say({ type: 'cancel', req });
  const provider = { kind: 'brain', id: 'b' } as const;
  const request = { provider, method: 'POST', path: 'p', headers: {}, window: 1 } as const;
  heard.length = 0;
  for (let req = 1; req <= 20; req++)
    say({ type: 'fetch', req, body: { ...request, size: 26_000_000 } });
  await pass();
  const refused = heard.filter(({ type }) => type === 'error');
  // Each size would be accepted alone, but together they are held to a limit: four requests get in
  // with 104,000,000 announced bytes, and the other 16 are refused though no body has come.
  expect([link.closed, refused.length]).toEqual([false, 16]);
});

describe('a link', () => {
  const read = { type: 'read', req: 1, body: { song: 's', start: 0, window: 5 } } as const;
  const hello = { type: 'hello', req: 0, body: { v: 2, device: 'other', serves: true } } as const;

  it.each<[string, LinkFrame[]]>([
    ['wrong-device', [{ ...hello, body: { ...hello.body, device: 'stranger' } }]],
    ['protocol', [read, read]],
    [
      'protocol',
      [
        {
          type: 'fetch',
          req: 1,
          body: {
            provider: { kind: 'brain', id: 'b' },
            method: 'POST',
            path: 'p',
            headers: {},
            size: 10,
            window: 1,
          },
        },
        { type: 'body', req: 1, data: new Uint8Array(11) },
      ],
    ],
  ])('closes as %s on a device that breaks the rules', async (reason, frames) => {
    const { link, say } = facing({ respond: () => {}, fetch: () => {} });
    for (const frame of frames) say(frame);
    await pass();
    expect(link.closeReason).toBe(reason);
  });

  it('takes no more than it asked for', async () => {
    const { link, say } = facing({ role: 'player' });
    const { handlers, events } = listener();
    link.read({ song: 's', start: 0, window: 10 }, handlers);
    say({ type: 'data', req: 1, data: new Uint8Array(10) });
    // Data for a number that is not open is ignored, as it may belong to a request that was just
    // let go.
    say({ type: 'data', req: 9, data: new Uint8Array(10) });
    await pass();
    expect(link.closed).toBe(false);
    // The 11th byte of a grant of 10. The handle was not kept, so nothing was consumed and no more
    // was granted.
    say({ type: 'data', req: 1, data: new Uint8Array(1) });
    await pass();
    expect([link.closeReason, events]).toEqual([
      'protocol',
      ['link_lost: The connection was lost'],
    ]);
  });

  it('closes when the other device never says who it is', async () => {
    const { link } = facing({});
    // The expectation is attached before the time passes, so the rejection finds someone waiting
    // for it.
    const ready = expect(link.ready).rejects.toThrow('Link closed (hello-timeout)');
    await pass(10_000);
    await ready;
  });

  it('hears what the other device shares now', async () => {
    const { phone, kitchen } = linked({ models: true });
    expect(await phone.ready).toMatchObject({ serves: true, models: true, features: ['fetch'] });
    kitchen.announce({ serves: false, models: true });
    await pass();
    expect(phone.hello).toMatchObject({ serves: false, models: true });
  });

  it('closes when it is not used, later after a song', async () => {
    const limits = { idleMs: 120_000, songIdleMs: 600_000 };
    const { phone } = linked({ respond: serveSong(randomBytes(10)) }, { limits });
    const reasons: string[] = [];
    phone.onClose((reason) => reasons.push(reason));
    await pass(100_000);
    phone.read({ song: 's', start: 0 }, listener().handlers);
    // The song ends at about 100,000 ms, so the link may stay until 700,000. This stops at
    // 699,000, and the check that follows must not count as use and put the closing off.
    await pass(599_000);
    expect(await phone.check()).toBe(true);
    expect(phone.closed).toBe(false);
    await pass(1000);
    expect(reasons).toEqual(['idle']);
  });
});
