import type { Track } from '@/core/db';
import { memoryOnStationStart } from '@/core/memory';
import { DeviceOfflineError, type PlayerEvents } from '@/core/player';
import { prepareInTime, rewriteIfOld } from './betweenSongs';
import { countDown } from './pacing';
import { refreshQueue } from './queue';
import type { Show } from './show';
import { noteSkippedBreak } from './skip';
import { slotNextStarted, slotStillCurrent } from './slot';
import { endStream, talkOverStream } from './stream';

/** From here on the player no longer tells that the song nears its end. */
const lastMomentsMs = 20_000;
/** A station that lost all its songs is not searched for more with every beat. */
const refillAgainMs = 2000;

function onTrackStart(show: Show, track: Track): void {
  const { player, station, pending } = show;
  const slot = pending?.slot;
  const isLateBreak = slot && pending.late && slotNextStarted(player, slot);
  if (slot && !slotStillCurrent(player, slot) && !isLateBreak) show.dropPending();

  if (show.current && !show.airedSinceTrack) show.songsSinceBreak++;
  show.airedSinceTrack = false;
  show.covered = false;
  show.current = track;
  show.startedAt = Date.now();
  show.report();
  void memoryOnStationStart(station);
  endStream(show);
  if (show.music === 'live' || track.source === 'stream') {
    talkOverStream(show);
    return;
  }

  keepPlaying(show);
  if (countDown(show) && show.hosts.length) prepareInTime(show, track);
}

/** Comes with the start of a short song, and catches those whose length nobody knew. */
function onNearEnd(show: Show, track: Track): void {
  if (show.music !== 'own' || track.id !== show.current?.id) return;
  keepPlaying(show);
  if (show.studio.state.nextBreakIn <= 1 && show.hosts.length) prepareInTime(show, track);
}

/** A station never ends: the last queued song brings more. `atOnce`: the player won't wait for it. */
function keepPlaying(show: Show, atOnce = false): void {
  if (show.player.followingTrack || show.refreshing) return;
  show.ranDry = atOnce;
  show.refilledAt = Date.now();
  refreshQueue(show).catch(() => {});
}

/** Follows the player, which plays the station's own songs. */
export function followPlayer(show: Show): void {
  const { player, away } = show;
  const on = <Event extends keyof PlayerEvents>(
    event: Event,
    handler: (payload: PlayerEvents[Event]) => void,
  ) => show.atEnd(player.on(event, handler));
  on('trackstart', (track) => onTrackStart(show, track));
  on('nearend', (track) => onNearEnd(show, track));
  on('userskip', () => {
    show.dropPending();
    // Someone emptied the queue, and wants the next song all the same.
    if (show.music === 'own') keepPlaying(show, true);
  });
  on('breakskip', () => noteSkippedBreak(show));
  on('leftout', () => away.offline());
  on('skipped', ({ track }) => {
    if (track.source === 'remote') away.offline(track);
  });
  on('error', (error) => {
    if (error instanceof DeviceOfflineError) away.offline(player.state.track);
  });
  on('trackend', () => away.ended());
  on('state', ({ status, holding }) => {
    away.state(status);
    if (status === 'playing') rewriteIfOld(show);
    // A queue that is emptied now would end before anybody looks again.
    const isLate = holding || (show.songLeftMs ?? lastMomentsMs) < lastMomentsMs;
    if (isLate && Date.now() - show.refilledAt > refillAgainMs) keepPlaying(show, holding);
  });
}
