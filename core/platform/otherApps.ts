/*
 * Follows and steers the song that another music app plays on the phone. Raw reports from the
 * plug-in pass through `toTrack` and go out as track events, while play states are passed on
 * unchanged. `lastKey` separates a new song from new details of the same one. The number of
 * subscribers decides when the watching runs.
 */
import { createEmitter } from '@/core/flow';
import { onAppResume } from './appEvents';
import { openAppSettings } from './deviceSettings';
import type { AnyAppState, RawAnyAppTrack } from './phone';
import { audioPlugin, shellPlatform } from './shell';

/** Another music app's song on this phone. */
export interface AnyAppTrack {
  /** Identifies the song. */
  key: string;
  packageName: string;
  appName: string;
  title: string;
  artist: string;
  album?: string;
  durationMs?: number;
  artworkUrl?: string;
  playing: boolean;
  positionMs: number;
  at: number;
}

export interface OtherAppEvents {
  trackchange: AnyAppTrack;
  /** The same song with new details. */
  trackupdate: AnyAppTrack;
  playstate: AnyAppState;
}

export type AnyAppAction = 'play' | 'pause' | 'next' | 'prev' | 'seek';

/** How long the listener may take in the phone's settings. */
const settingsWaitMs = 600_000;

const events = createEmitter<OtherAppEvents>();
let attached = false;
let lastKey: string | undefined;
let subscribers = 0;

function toTrack(raw: RawAnyAppTrack | undefined): AnyAppTrack | undefined {
  // A song without a key can't be told from the next one, so it counts as no song: no event goes
  // out and `nowPlaying` gives undefined.
  if (!raw?.key) return undefined;
  const { key, packageName = '', title = '', artist = '', album, durationMs, artworkUrl } = raw;
  return {
    key,
    packageName,
    appName: raw.appName || packageName,
    title,
    artist,
    ...(album && { album }),
    ...(durationMs && durationMs > 0 && { durationMs }),
    ...(artworkUrl && { artworkUrl }),
    playing: raw.playing === true,
    positionMs: raw.positionMs ?? 0,
    at: raw.at ?? Date.now(),
  };
}

async function attach(): Promise<void> {
  if (attached || !audioPlugin) return;
  attached = true;
  await audioPlugin.addListener('anyAppTrack', (raw) => {
    const track = toTrack(raw);
    if (!track) return;
    // Reports with the keys a, a, b go out as `trackchange`, `trackupdate`, `trackchange`.
    const same = track.key === lastKey;
    lastKey = track.key;
    events.emit(same ? 'trackupdate' : 'trackchange', track);
  });
  await audioPlugin.addListener('anyAppState', (state) => events.emit('playstate', state));
}

function nextResume(): Promise<void> {
  return new Promise((resolve) => {
    // Runs on the resume or on the timeout, whichever comes first, and takes down the other one,
    // so neither outlives the wait.
    const done = () => {
      stop();
      clearTimeout(timer);
      resolve();
    };
    const timer = setTimeout(done, settingsWaitMs);
    const stop = onAppResume(done);
  });
}

export const otherAppsNowPlaying = {
  available: shellPlatform === 'android',

  async hasPermission(): Promise<boolean> {
    return (await audioPlugin?.anyAppStatus())?.access === true;
  },

  async requestPermission(): Promise<boolean> {
    if (!audioPlugin) return false;
    if (await this.hasPermission()) return true;
    // The wait begins before the settings open, so that a quick return is not missed.
    const back = nextResume();
    await openAppSettings('anyapp');
    await back;
    // Coming back says nothing about what the listener chose, and the wait may have timed out, so
    // the phone is asked again.
    return this.hasPermission();
  },

  /** The other app's song when one runs. */
  async start(): Promise<AnyAppTrack | undefined> {
    // The listeners must be in place before the watching starts, or its first report could be
    // lost.
    await attach();
    return (await audioPlugin?.anyAppStart())?.running ? this.nowPlaying() : undefined;
  },

  async stop(): Promise<void> {
    // After a restart the first song counts as a change, even if it is the one from before.
    lastKey = undefined;
    await audioPlugin?.anyAppStop();
  },

  async nowPlaying(): Promise<AnyAppTrack | undefined> {
    return toTrack(await audioPlugin?.anyAppNowPlaying());
  },

  async control(action: AnyAppAction, positionMs?: number): Promise<boolean> {
    const answer = await audioPlugin?.anyAppControl({
      action,
      ...(positionMs !== undefined && { positionMs }),
    });
    return answer?.ok === true;
  },

  /** The first subscriber starts the watching and the last one ends it. */
  on<Name extends keyof OtherAppEvents>(
    name: Name,
    handler: (event: OtherAppEvents[Name]) => void,
  ): () => void {
    // Wrapped, so that one handler given twice is two subscriptions, as the count has it.
    const off = events.on(name, (event) => handler(event));
    if (audioPlugin && subscribers++ === 0) this.start().catch(() => {});
    let subscribed = true;
    return () => {
      // Calling the same unsubscribe twice must not lower the count twice, or the watching would
      // end under another subscriber.
      if (!subscribed) return;
      subscribed = false;
      off();
      if (audioPlugin && --subscribers === 0) this.stop().catch(() => {});
    };
  },
};
