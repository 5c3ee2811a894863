import type { LinkHub } from '../links/types';

const lookEveryMs = 5000;
const goneAfterMs = 20_000;
/** When the account's server was away, the other devices may take so long to find it again. */
const returnMs = 30_000;

interface Watched {
  hub: Pick<LinkHub, 'on' | 'online' | 'connected'>;
  hasLink(deviceId: string): boolean;
  /** The other devices; none while this one is not linked. */
  devices(): readonly string[];
  leaveOut(deviceId: string): void;
  back(deviceId: string): void;
}

/** Leaves out the songs of a device that is gone, and tells when it is back. */
export function watchOfflineDevices(watched: Watched): () => void {
  const { hub } = watched;
  const missingSince = new Map<string, number>();
  const leftOut = new Set<string>();
  let wasConnected = hub.connected;
  let countsFrom = 0;

  const look = () => {
    for (const id of watched.devices()) {
      if (hub.online(id) || watched.hasLink(id)) {
        missingSince.delete(id);
        if (leftOut.delete(id)) watched.back(id);
      } else if (hub.connected && !leftOut.has(id)) {
        const since = missingSince.get(id) ?? Math.max(Date.now(), countsFrom);
        missingSince.set(id, since);
        if (Date.now() - since < goneAfterMs) continue;
        leftOut.add(id);
        watched.leaveOut(id);
      }
    }
  };
  const timer = setInterval(look, lookEveryMs);
  const offs = [
    // It may be this device that is cut off: the others are not to blame.
    hub.on('close', () => missingSince.clear()),
    hub.on('open', () => {
      if (wasConnected) countsFrom = Date.now() + returnMs;
      wasConnected = true;
    }),
  ];
  return () => {
    clearInterval(timer);
    for (const off of offs) off();
  };
}
