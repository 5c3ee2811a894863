/*
 * Drives a `DeviceHub` on fake timers with a fake socket in place of the network. `start` builds a
 * hub with fixed options and lets it connect; the tests then play the server by calling the
 * socket's handlers, and measure with `pause` how long the hub waits until it opens another
 * socket. The variables `sockets`, `hub` and `wake` are shared, and each `start` sets them anew,
 * so it has to come first in a test.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { ApiError } from '@/core/server';
import { DeviceHub, type HubOptions } from './hub';

const me = '01234567-89ab-cdef-0123-456789abcdef';

class FakeSocket {
  readyState = 1;
  bufferedAmount = 0;
  readonly sent: unknown[] = [];
  closed?: number;
  onmessage?: (event: { data: unknown }) => void;
  onclose?: (event: { code: number; reason: string }) => void;
  send = (data: unknown) => void this.sent.push(data);
  /**
   * Only notes the code and fires no `onclose`. A hub that drops a socket therefore has to go on
   * without waiting for that event.
   */
  close = (code: number) => {
    this.closed = code;
  };
  says = (message: object) => this.onmessage?.({ data: JSON.stringify(message) });
  greet = () => this.says({ t: 'hello', me, now: Date.now(), online: [me] });
}

let sockets: FakeSocket[];
let hub: DeviceHub;
let wake: () => void;

function start(options: Partial<HubOptions> = {}) {
  sockets = [];
  hub = new DeviceHub({
    // The space shows in the address check below that the ticket gets encoded.
    ticket: async () => ({ ticket: 'a b' }),
    baseUrl: () => 'https://tembrel.example/',
    signalKey: () => undefined,
    me: () => me,
    onWake(handler) {
      wake = handler;
      return () => {};
    },
    onRefused() {},
    singleWindow: false,
    visible: () => true,
    log() {},
    // A fixed value takes the chance out of the pauses, so that exact seconds can be expected.
    random: () => 0.5,
    socket(address) {
      expect(address).toBe('wss://tembrel.example/api/devices/socket?ticket=a%20b');
      const socket = new FakeSocket();
      sockets.push(socket);
      return socket as unknown as WebSocket;
    },
    ...options,
  });
  hub.start();
  // Lets the pending promises run, so the ticket is there and the socket open before a test goes
  // on.
  return vi.advanceTimersByTimeAsync(0);
}

/** The seconds until it connects again. */
async function pause(): Promise<number> {
  const before = sockets.length;
  await vi.advanceTimersByTimeAsync(0);
  // Moves the time on in steps of a second, so a result is exact to the second. Without a new
  // socket after 700 steps the answer is infinity.
  for (let seconds = 0; seconds < 700; seconds++) {
    if (sockets.length > before) return seconds;
    await vi.advanceTimersByTimeAsync(1000);
  }
  return Number.POSITIVE_INFINITY;
}

beforeEach(() => void vi.useFakeTimers());
afterEach(() => {
  hub.stop();
  vi.useRealTimers();
});

it('connects again after longer and longer pauses, and at once when the app wakes', async () => {
  await start();
  const pauses: number[] = [];
  for (let at = 0; at < 7; at++) {
    sockets.at(-1)?.onclose?.({ code: 1006, reason: '' });
    pauses.push(await pause());
  }
  // The pause doubles from one second and stays at 30, where the sixth would have been 32.
  expect(pauses).toEqual([1, 2, 4, 8, 16, 30, 30]);
  sockets.at(-1)?.onclose?.({ code: 1006, reason: '' });
  wake();
  expect(await pause()).toBe(0);
});

it.each<[string, number, (socket: FakeSocket) => void, number]>([
  ['never greets', 4001, () => {}, 15],
  ['takes it for another device', 4003, (s) => s.says({ t: 'hello', me: 'other' }), 0],
  ['answers no ping', 4002, (socket) => socket.greet(), 40],
])('leaves a server that %s', async (_, code, act, seconds) => {
  await start();
  const [socket] = sockets;
  if (socket) act(socket);
  await vi.advanceTimersByTimeAsync(seconds * 1000);
  expect(socket?.closed).toBe(code);
  expect(await pause()).toBeLessThan(3);
});

it('leaves the line to another tab until this one is shown again', async () => {
  await start();
  sockets[0]?.greet();
  sockets[0]?.onclose?.({ code: 4000, reason: '' });
  expect(hub.connected).toBe(false);
  expect(await pause()).toBe(60);
  sockets[1]?.greet();
  sockets[1]?.onclose?.({ code: 4000, reason: '' });
  wake();
  expect(await pause()).toBe(0);
});

it('does not press a server that no longer knows this device', async () => {
  const refused = vi.fn();
  const ticket = vi.fn(async () => {
    throw new ApiError(409, 'no_device', 'Who?');
  });
  await start({ ticket, onRefused: refused });
  await vi.advanceTimersByTimeAsync(29_000);
  // One second before the 30 that the first refusal asks for, there must be no second try.
  expect(ticket).toHaveBeenCalledTimes(1);
  await vi.advanceTimersByTimeAsync(7000 + 72_000);
  // By now 108 seconds have passed, enough for two longer and longer pauses: three tickets asked
  // for, and each refusal reported.
  expect([ticket, refused].map(({ mock }) => mock.calls.length)).toEqual([3, 3]);
});

it('keeps within what the server passes on', async () => {
  await start();
  sockets[0]?.greet();
  expect(hub.sendPair(me, 'x'.repeat(4096))).toBe(true);
  expect(hub.sendPair(me, 'x'.repeat(4097))).toBe(false);
  // A frame may have 262,144 bytes, and the device id in front takes 16, which leaves 262,128 for
  // the data.
  expect(hub.sendBinary(me, new Uint8Array(262_128))).toBe(true);
  expect(hub.sendBinary(me, new Uint8Array(262_129))).toBe(false);
  const heard = vi.fn();
  hub.on('binary', heard);
  // Plays the start of the last frame back: 16 bytes of id and two of data. The frame of 15 bytes
  // after it is too short for an id and must not be heard.
  sockets[0]?.onmessage?.({ data: (sockets[0].sent.at(-1) as Uint8Array).slice(0, 18).buffer });
  sockets[0]?.onmessage?.({ data: new ArrayBuffer(15) });
  expect(heard.mock.calls).toEqual([[{ from: me, data: new Uint8Array(2) }]]);
});
