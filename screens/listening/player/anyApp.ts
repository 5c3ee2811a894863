import { useEffect } from 'react';
import { createStore } from '@/core/flow';
import { type AnyAppAction, type AnyAppTrack, otherAppsNowPlaying } from '@/core/platform';
import { radioStore, stationsStore } from '@/stores';

/** What another music app on the phone plays, as last heard. */
const anyAppNowStore = createStore<{ now?: AnyAppTrack }>(() => ({}));

const show = (now: AnyAppTrack) => anyAppNowStore.setState({ now });

let users = 0;
let stopWatching: (() => void) | undefined;

/** However many components follow the other app, the phone watches it once. */
function follow(): () => void {
  if (users++ === 0) stopWatching = watch();
  return () => {
    if (--users > 0) return;
    stopWatching?.();
    anyAppNowStore.setState({ now: undefined });
  };
}

function watch(): () => void {
  let watching = true;
  otherAppsNowPlaying.nowPlaying().then(
    (now) => {
      // What was told meanwhile is newer.
      if (watching && now && !anyAppNowStore.getState().now) show(now);
    },
    (error: unknown) => console.warn('[tembrel] other music app', error),
  );
  const stops = [
    otherAppsNowPlaying.on('trackchange', show),
    otherAppsNowPlaying.on('trackupdate', show),
    otherAppsNowPlaying.on('playstate', ({ packageName, playing, positionMs, at }) => {
      const { now } = anyAppNowStore.getState();
      if (now?.packageName === packageName)
        show({ ...now, playing, positionMs, at: at ?? Date.now() });
    }),
  ];
  return () => {
    watching = false;
    for (const stop of stops) stop();
  };
}

/** The other app's song while a station that lives on other apps' music is on air. */
export function useAnyAppNow(): AnyAppTrack | undefined {
  const onAirId = radioStore(({ onAir, stationId }) => (onAir ? stationId : undefined));
  const active = stationsStore(
    ({ stations }) =>
      otherAppsNowPlaying.available &&
      stations.some(
        ({ id, sources }) => id === onAirId && sources.some(({ kind }) => kind === 'anyapp'),
      ),
  );
  const now = anyAppNowStore((state) => state.now);
  useEffect(() => (active ? follow() : undefined), [active]);
  return active ? now : undefined;
}

/** Shows the outcome at once; the app's own news corrects it if it did something else. */
export async function anyAppControl(action: AnyAppAction, positionMs?: number): Promise<void> {
  const { now } = anyAppNowStore.getState();
  const at = Date.now();
  if (now && (action === 'play' || action === 'pause'))
    show({ ...now, playing: action === 'play', positionMs: anyAppPosition(now, at), at });
  if (now && action === 'seek' && positionMs !== undefined) show({ ...now, positionMs, at });
  if (!(await otherAppsNowPlaying.control(action, positionMs)))
    throw new Error('The music app did not respond');
}

/** Where the other app is by now: it tells its position only now and then. */
export function anyAppPosition(song: AnyAppTrack, now = Date.now()): number {
  const { playing, positionMs, at, durationMs } = song;
  const position = playing ? positionMs + Math.max(0, now - at) : positionMs;
  return durationMs ? Math.min(position, durationMs) : position;
}
