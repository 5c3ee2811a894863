/*
 * Takes a kitchen device through leaving, returning, being reachable by link alone, and an outage
 * of the server, all on fake timers. `pass` moves the clock and returns what was told meanwhile,
 * emptying the list for the next step.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { MemoryServer } from '../links/fixture';
import { watchOfflineDevices } from './offlineDevices';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

it('a device that went leaves the queue after a while, not when this one is cut off', () => {
  const server = new MemoryServer();
  const hub = server.connect('phone');
  const kitchen = server.connect('kitchen');
  const told: string[] = [];
  const linked = new Set<string>();
  const stop = watchOfflineDevices({
    hub,
    hasLink: (id) => linked.has(id),
    devices: () => ['kitchen'],
    leaveOut: (id) => told.push(`${id} gone`),
    back: (id) => told.push(`${id} back`),
  });
  const pass = (ms: number) => {
    vi.advanceTimersByTime(ms);
    return told.splice(0).join();
  };
  expect(pass(60_000)).toBe('');
  kitchen.connected = false;
  // The first look after 5 s starts the count, and 20 s later the device is gone: at 25 s, between
  // 19 and 30. It is told only once.
  expect([pass(19_000), pass(11_000), pass(60_000)]).toEqual(['', 'kitchen gone', '']);
  kitchen.connected = true;
  expect(pass(5000)).toBe('kitchen back');

  kitchen.connected = false;
  linked.add('kitchen');
  // A link is enough to count as present, even when the server does not see the device.
  expect(pass(60_000)).toBe('');
  linked.clear();

  // The server is away for everybody, and the kitchen finds it again later than the phone.
  pass(10_000);
  hub.drop();
  expect(pass(60_000)).toBe('');
  hub.connected = true;
  hub.tell('open', { me: 'phone', online: [] });
  // The 30 s for finding the server again and the usual 20 s make 50: silent at 45, gone by 55.
  expect([pass(45_000), pass(10_000)]).toEqual(['', 'kitchen gone']);
  stop();
});
