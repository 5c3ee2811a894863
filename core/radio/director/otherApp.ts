/*
 * Runs a show over music that another app plays. Each track change first airs the break ordered
 * during the song before, if it is still fresh, and then decides whether to order one for the next
 * change. `show.otherKey` names the latest song seen and `show.otherSong` the last one fully
 * handled; both carry state from one change to the next.
 */
import type { SongSummary } from '@/core/db';
import { type AnyAppTrack, nowPlayingNotification, otherAppsNowPlaying } from '@/core/platform';
import { air } from './air';
import { isOld } from './betweenSongs';
import { orderBreak } from './order';
import { countDown } from './pacing';
import type { Show } from './show';

/** Why the station can't follow another music app; asks the listener to allow it first. */
export async function otherAppsProblem(): Promise<string | undefined> {
  if (!otherAppsNowPlaying.available) return 'Any music app mode needs the Tembrel Android app';
  const mayRead =
    (await otherAppsNowPlaying.hasPermission()) || (await otherAppsNowPlaying.requestPermission());
  return mayRead
    ? undefined
    : 'Allow notification access so Tembrel can see what your music app is playing';
}

/** Follows the songs of another music app, and talks between them. */
export async function followOtherApp(show: Show): Promise<void> {
  const follow = (track: AnyAppTrack) =>
    void onOtherSong(show, track).catch((error) => console.warn('[tembrel] other app', error));
  // Listening begins before `start`, so no change is missed in between. Should the same song
  // arrive both ways, the key check in `onOtherSong` drops the second.
  show.atEnd(
    otherAppsNowPlaying.on('trackchange', follow),
    () => void nowPlayingNotification.clear(),
  );
  notify(show, show.station.name, 'Your hosts are on air');
  const playing = await otherAppsNowPlaying.start();
  if (playing?.playing && !show.over) follow(playing);
}

function notify({ over }: Show, title: string, artist: string): void {
  if (over) return;
  void nowPlayingNotification.update({ title, artist }, true, { ownAudio: false }).catch(() => {});
}

const summary = ({ key, title, artist, album = '', durationMs = 0 }: AnyAppTrack): SongSummary => ({
  id: `anyapp:${key}`,
  source: 'stream',
  title,
  artist,
  album,
  durationMs,
});

async function onOtherSong(show: Show, track: AnyAppTrack): Promise<void> {
  const song = summary(track);
  const { key, title, artist } = track;
  if (show.over || !key || !title || show.otherKey === key) return;
  // Set before anything is awaited: when `air` returns, a different key here means a newer song
  // has taken over, and this run leaves the rest to it.
  show.otherKey = key;
  const ready = show.pending?.ready;
  show.pending = undefined;
  // Written when the song began.
  const isFresh = ready && !isOld(ready, -(show.otherSong?.durationMs ?? 0));
  // A song that passes without a break counts towards the next one. The first song of the show has
  // none before it, so nothing is counted.
  if (isFresh) await air(show, ready, 'anyapp');
  else if (show.otherSong) show.songsSinceBreak++;
  // The hosts may have talked into the song after this one.
  if (show.over || show.otherKey !== key) return;

  show.otherSong = song;
  notify(show, show.station.name, artist ? `${title} · ${artist}` : title);
  // `countDown` goes first because it also updates the number of songs until the next break, which
  // is wanted even without hosts.
  if (!countDown(show) || !show.hosts.length) return;
  const kind = show.openingDone ? 'regular' : 'opening';
  show.beginPending(({ controller }) => orderBreak(show, controller, { kind, songBefore: song }));
}
