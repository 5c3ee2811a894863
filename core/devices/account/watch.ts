/*
 * Turns hub events, reachability and wake-ups into refreshes, published state and calls to the
 * pairings. Two intervals cover what events may not bring: one pulls songs while this device is
 * ready, the other refreshes while it is pending without a connection. The returned handle has to
 * be stopped when the stay ends, since the subscriptions and timers run until then.
 */
import { minuteMs } from '@/core/text';
import { clockNote } from './clockNote';
import { replacedCode } from './hub';
import type { Membership } from './membership';

const pullEveryMs = 10 * minuteMs;
const pendingEveryMs = 20_000;

export interface Watched {
  stop(): void;
  refreshIn(ms: number): void;
}

/** Keeps this device's picture of the others up to date for as long as one user stays. */
export function watchDevices(device: Membership, refresh: () => Promise<void>): Watched {
  const { hub, pairings, songs, options } = device;
  const showPresence = () =>
    device.publish({
      connected: hub.connected,
      devices: device.withPresence(device.state.devices),
    });
  const tryAgain = () => {
    if (device.tryAgain) void refresh();
  };
  const clockIsOff = (from: string, skewMs: number) => {
    // Where this device's own clock agrees with the server's, the other one is wrong.
    const name = hub.clockOffsetMs === undefined ? undefined : device.deviceName(from);
    // Kept on the device as well as published, so that 'opened' can tell whose clock the note is
    // about.
    device.clockNote = clockNote(from, skewMs, name);
    const { text: error, minutes: clockOffMinutes } = device.clockNote;
    device.publish({ error, clockOffMinutes });
  };

  const stops = [
    options.onReachable(tryAgain),
    options.onWake(() => {
      // Another tab may have set this device up.
      if (device.state.phase !== 'ready') void refresh();
      else tryAgain();
    }),
    hub.on('open', () => {
      // The connection shows at once. The refresh takes longer and the hub may have closed again
      // by its end, hence the second look at hub.connected.
      showPresence();
      // By then it is known who still asks to join.
      void refresh().then(() => hub.connected && pairings.approver.lineBack());
    }),
    hub.on('close', ({ code }) => {
      // Who was there stays so: this device can't tell while it is away itself.
      device.publish({ connected: false });
      if (code === replacedCode) pairings.approver.lineTaken();
    }),
    hub.on('presence', () => {
      // Has to be read before showPresence publishes new online flags, or there would be nothing
      // to compare them with. A missing flag counts as false, so undefined turning into false is
      // no change.
      const wasThere = new Map(device.state.devices.map(({ id, online = false }) => [id, online]));
      showPresence();
      for (const { id, online = false } of device.state.devices) {
        if (id === hub.me || online === wasThere.get(id)) continue;
        pairings.approver.presenceChanged(id, online);
        if (online) device.inBackground('could not fetch covers', songs.retryCovers(id));
      }
    }),
    hub.on('devices', () => void refresh()),
    hub.on('removed', () => {
      // The catch stands before the refresh so that it runs even where forgetting failed.
      void device
        .forgetThisDevice()
        .catch(() => {})
        .then(refresh);
    }),
    hub.on('pair', ({ from, data }) => void pairings.onMessage(from, data)),
    hub.on('pair-failed', ({ to, reason }) => pairings.onFailed(to, reason)),
    hub.on('clock', ({ from, skewMs }) => clockIsOff(from, skewMs)),
    hub.on('opened', ({ from }) => {
      // One device's message says nothing of another's clock, so a note about a different sender
      // stays.
      if (device.clockNote?.from !== from) return;
      device.clockNote = undefined;
      device.publish({ error: undefined, clockOffMinutes: undefined });
    }),
  ];
  const pulls = setInterval(() => {
    if (device.state.phase === 'ready')
      device.inBackground('could not read the songs of other devices', songs.pull());
  }, pullEveryMs);
  const polls = setInterval(() => {
    if (device.state.phase === 'pending' && !hub.connected) void refresh();
  }, pendingEveryMs);
  let later: ReturnType<typeof setTimeout> | undefined;

  return {
    stop() {
      for (const stop of stops) stop();
      clearInterval(pulls);
      clearInterval(polls);
      clearTimeout(later);
    },
    refreshIn(ms) {
      // Only the latest request counts: refreshIn(5000) followed at once by refreshIn(1000) gives
      // one refresh, after a second.
      clearTimeout(later);
      later = setTimeout(() => void refresh(), ms);
    },
  };
}
