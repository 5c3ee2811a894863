import { sleep, withFallback } from '@/core/flow';
import { audioFocus, otherAppsNowPlaying } from '@/core/platform';
import type { PlayerEngine } from '@/core/player';

interface MusicHoldOptions {
  player: PlayerEngine;
  /** Another app on the phone plays the music. */
  isAnyApp(): boolean;
  /** The station on air. */
  stationId(): string | undefined;
}

const fadeOutMs = 280;
const fadeInMs = 900;
/** A slow stream must not keep the call open. */
const startLimitMs = 1000;

/** Silences the music for one call, and brings back what it silenced. */
export class MusicHold {
  private holding: Promise<void> | undefined;
  /** Each brings one thing back, and tells whether that was music. */
  private readonly undo: (() => Promise<boolean>)[] = [];

  constructor(private readonly options: MusicHoldOptions) {}

  hold(): Promise<void> {
    this.options.player.setMediaKeys(false);
    this.holding ??= this.options.isAnyApp() ? this.holdOtherApp() : this.holdPlayer();
    return this.holding;
  }

  /** Resolves to whether music plays again. */
  async resume(): Promise<boolean> {
    await this.holding?.catch(() => {});
    this.options.player.setMediaKeys(true);
    let plays = false;
    for (const bringBack of this.undo.splice(0)) if (await bringBack()) plays = true;
    return plays;
  }

  private async holdOtherApp(): Promise<void> {
    const song = await otherAppsNowPlaying.nowPlaying().catch(() => undefined);
    if (song?.playing && (await otherAppsNowPlaying.control('pause').catch(() => false)))
      this.undo.unshift(() => otherAppsNowPlaying.control('play').catch(() => false));
    if ((await audioFocus.hold()) === 'granted')
      this.undo.unshift(() => audioFocus.releaseHold().then(() => false));
  }

  private async holdPlayer(): Promise<void> {
    const { player, stationId } = this.options;
    const { status, holding, track } = player.state;
    if (status !== 'playing' && status !== 'loading') return;
    const station = stationId();
    // Between two songs, or where this one ends right now, it is the next one that waits.
    const held = [track?.id, player.followingTrack?.id];
    this.undo.push(async () => {
      const now = player.state;
      // The listener may have emptied the queue meanwhile, or taken the station off the air.
      const isThere = now.track && held.includes(now.track.id) && stationId() === station;
      if (now.status !== 'paused' || !isThere) return false;
      player.duck(0, 0);
      const started = player.play().then(
        () => true,
        () => false,
      );
      player.unduck(fadeInMs);
      return withFallback(started, startLimitMs, true);
    });
    // Between two songs the hosts' talk ends with the call: the next song would be heard at once.
    if (!holding) {
      player.duck(0, fadeOutMs);
      await sleep(fadeOutMs + 20);
    }
    player.pause();
    player.unduck(0);
  }
}
