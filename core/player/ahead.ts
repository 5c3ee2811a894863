import type { Track } from '@/core/db';
import { withFallback } from '@/core/flow';
import { DeviceOfflineError, playbackErrorKind } from './errors';
import { noteUnplayable } from './failures';
import type { Playback } from './playback';
import { takeOut } from './takeOut';
import type { PlayerAdapter } from './types';
import { clearUnplayable } from './unplayable';

const songsAhead = 2;
const maxProbes = 6;
const probeMs = 9000;
/** Those that are quick to tell: a device is there or not, and a file here opens or not. */
const probedByDecks = ['remote', 'local'];

/** Looks at the next songs while there is time, and takes out the ones that will not play. */
export class LookAhead {
  private current: Promise<void> = Promise.resolve();
  /** What was found, by song. Devices come and go, so their songs are asked about every time. */
  private readonly found = new Map<string, Promise<Error | undefined>>();

  start(p: Playback): void {
    this.current = this.check(p);
  }

  /** Resolves when the next songs are known to be fit to play, or after `ms`. */
  ready(ms: number): Promise<void> {
    return withFallback(this.current, ms, undefined);
  }

  private async check(p: Playback): Promise<void> {
    const { visit } = p;
    let probes = 0;
    for (let ahead = 1; ahead <= songsAhead && probes < maxProbes && p.visit === visit; ahead++) {
      const track = p.queue.items[p.queue.index + ahead];
      if (!track) return;
      const prober =
        p.services.find((service) => service.canPlay(track)) ??
        (probedByDecks.includes(track.source) ? p.decks[0] : undefined);
      if (!prober?.probe) continue;
      probes++;
      const error = await withFallback(this.look(prober, track), probeMs, undefined);
      if (!error) {
        void clearUnplayable(track.id);
        continue;
      }
      const unplayable = playbackErrorKind(error) === 'unplayable';
      // What is stored here and missing doesn't come back by itself.
      const isGone = error instanceof DeviceOfflineError || track.source === 'local';
      if (!unplayable && !isGone) continue;
      if (unplayable) noteUnplayable(track, error);
      if (takeOut(p, ({ id }) => id === track.id)) {
        p.events.emit('skipped', { track, reason: error.message });
      }
      // Another song may stand in its place now.
      ahead--;
    }
  }

  private look(prober: PlayerAdapter, track: Track): Promise<Error | undefined> {
    const known = this.found.get(track.id);
    if (known) return known;
    const outcome = Promise.resolve(prober.probe?.(track)).then(
      () => undefined,
      (error: Error) => error,
    );
    if (track.source !== 'remote') this.found.set(track.id, outcome);
    return outcome;
  }
}
