import { hostBrains, stationHosts } from '@/core/brains';
import type { Station } from '@/core/db';
import { minuteMs } from '@/core/text';
import { type CallBrain, openCall, warmCallBrain } from './callBrain';
import { callDeps, type OnAir, stationToReach } from './station';

const freshMs = 10 * minuteMs;

/** Changes with the station, its hosts and their brains. */
async function signatureOf(station: Station): Promise<string> {
  const hosts = await stationHosts(station);
  const brains = await hostBrains(hosts);
  return [station, ...hosts, ...brains.values()]
    .map(({ id, updatedAt }) => `${id}:${updatedAt}`)
    .join('|');
}

/** The hosts' side of the chat. It stays the same over some messages, and remembers its tools. */
export class ChatBrain {
  private opened: { signature: string; at: number; brain: Promise<CallBrain> } | undefined;

  constructor(private readonly app: OnAir) {}

  async get(): Promise<CallBrain> {
    const station = await stationToReach(this.app.radio);
    if (!station) throw new Error('Pick a station first, then message its hosts.');
    const signature = await signatureOf(station);
    const { opened } = this;
    if (opened?.signature === signature && Date.now() - opened.at < freshMs) return opened.brain;
    const brain = openCall(station, 'text', callDeps(this.app));
    const opening = { signature, at: Date.now(), brain };
    this.opened = opening;
    brain.catch(() => {
      if (this.opened === opening) this.opened = undefined;
    });
    return brain;
  }

  /** Gets a model ready while the listener still writes. */
  async warm(): Promise<void> {
    const station = await stationToReach(this.app.radio);
    if (station) await warmCallBrain(station);
  }
}
