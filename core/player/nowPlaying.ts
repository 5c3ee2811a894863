/*
 * Mirrors the current song, its play state and its place onto the browser's media session and the
 * phone's notification, and leads their buttons back to the player. `publish` waits for the
 * artwork address, then writes the session and after it the notification; `position` touches the
 * session alone, and `bind` hooks up the controls. All `publish` calls share a counter, by which a
 * newer call silences an older one that still waits for its picture. The mark `dismissed` outlives
 * the call that set it and falls once something plays.
 */
import type { Track } from '@/core/db';
import { nowPlayingNotification } from '@/core/platform';
import { playerPorts } from './ports';

export interface NowPlayingReport {
  positionMs?: number;
  live?: boolean;
  canPrev?: boolean;
  canNext?: boolean;
  /** Shown in place of the album. */
  note?: string;
  /** Leave the phone's notification alone. */
  webOnly?: boolean;
  /** Take the phone's notification away. */
  dismiss?: boolean;
}

export interface PlayerControls {
  play(): unknown;
  pause(): unknown;
  stop(): unknown;
  next(): unknown;
  prev(): unknown;
  seek(ms: number): unknown;
  seekBy(deltaMs: number): unknown;
}

const skipSeconds = 10;

/**
 * The displays outside the page: the platform's media session and the phone's notification.
 * Nothing here may fail the player.
 */
export class NowPlaying {
  /**
   * Number of the newest `publish` call, compared again after the wait for the picture.
   */
  private latest = 0;
  /**
   * What the session shows now. Undefined stands for no song, which also fits a session that was
   * never written to.
   */
  private shownKey: string | undefined;
  /**
   * Set while an update is out that no clear has followed, so that calls without a song send one
   * clear and not one each.
   */
  private notified = false;
  /** Taken away with "stop": a song that only loads does not bring it back. */
  private dismissed = false;
  /** Headsets, keyboards and the phone's notification may steer the player. */
  hasKeys = true;
  private readonly session: MediaSession | undefined = globalThis.navigator?.mediaSession;

  async publish(
    track: Track | undefined,
    playing: boolean,
    report: NowPlayingReport = {},
  ): Promise<void> {
    // Taken before the wait: of two quick calls numbered 1 and 2, the first finds `latest` at 2
    // when its picture arrives, and shows nothing.
    const call = ++this.latest;
    // Both marks are set before the wait, so they count even if this call is overtaken. Dismissing
    // comes second and therefore wins over `playing`.
    if (playing) this.dismissed = false;
    if (report.dismiss) this.dismissed = true;
    // A picture that cannot be had leaves the song without one; it does not hold back title and
    // state.
    const artwork = await playerPorts.artworkUrl(track?.artworkId).catch(() => undefined);
    // Pictures come in any order; only the latest call may be seen.
    if (call !== this.latest) return;
    this.showInSession(track, playing, artwork);
    if (report.webOnly) return;

    if (!track || this.dismissed) {
      if (this.notified) void nowPlayingNotification.clear().catch(() => {});
      this.notified = false;
      return;
    }
    this.notified = true;
    const live = report.live ?? track.source === 'stream';
    // Feeds the update only if the caller gave a position: a missing one is left out there, not
    // sent as 0.
    const position = Math.max(0, Math.round(report.positionMs ?? 0));
    const album = report.note ?? track.album;
    void nowPlayingNotification
      .update(
        {
          title: track.title,
          artist: track.artist,
          album,
          ...(!live && track.durationMs > 0 && { durationMs: track.durationMs }),
          ...(artwork && { artworkUrl: artwork }),
        },
        playing,
        {
          ...(!live && report.positionMs !== undefined && { positionMs: position }),
          ...(report.canPrev !== undefined && { canPrev: report.canPrev }),
          ...(report.canNext !== undefined && { canNext: report.canNext }),
        },
      )
      .catch(() => {});
  }

  position(positionMs: number, durationMs: number, live: boolean): void {
    try {
      // Without an argument the session forgets its position, which suits a station or a song of
      // unknown length.
      if (live || durationMs <= 0) this.session?.setPositionState?.();
      else {
        // The session counts in seconds and throws when the position lies past the duration. At
        // 200300 of 200000 ms it is told 200 of 200.
        this.session?.setPositionState?.({
          duration: durationMs / 1000,
          position: Math.max(0, Math.min(positionMs, durationMs)) / 1000,
          playbackRate: 1,
        });
      }
    } catch {
      // A display that refuses a position goes without.
    }
  }

  bind(player: PlayerControls): void {
    // An offset that is missing or 0 becomes 10 seconds, so 10000 ms.
    const seconds = ({ seekOffset }: MediaSessionActionDetails) =>
      (seekOffset || skipSeconds) * 1000;
    // Reads `hasKeys` at the moment of the press, so that switching it takes effect without
    // binding again.
    const press =
      <Details extends unknown[]>(action: (...details: Details) => unknown) =>
      (...details: Details) => {
        if (this.hasKeys) action(...details);
      };
    const actions: Partial<Record<MediaSessionAction, MediaSessionActionHandler>> = {
      play: () => player.play(),
      pause: () => player.pause(),
      stop: () => player.stop(),
      nexttrack: () => player.next(),
      previoustrack: () => player.prev(),
      // Compared with undefined because 0 is a real target: the start of the song.
      seekto: ({ seekTime }) => seekTime !== undefined && player.seek(seekTime * 1000),
      seekforward: (details) => player.seekBy(seconds(details)),
      seekbackward: (details) => player.seekBy(-seconds(details)),
    };
    for (const [action, handler] of Object.entries(actions)) {
      // One try for each action, so that a key the platform does not know leaves the others bound.
      try {
        this.session?.setActionHandler(action as MediaSessionAction, press(handler));
      } catch {
        // Platforms know different sets of keys.
      }
    }
    for (const action of ['play', 'pause', 'next', 'prev', 'stop'] as const) {
      nowPlayingNotification.on(
        action,
        press(() => player[action]()),
      );
    }
    nowPlayingNotification.on('seek', ({ positionMs }) => {
      if (typeof positionMs === 'number' && Number.isFinite(positionMs)) player.seek(positionMs);
    });
  }

  private showInSession(track: Track | undefined, playing: boolean, artwork?: string): void {
    if (!this.session) return;
    try {
      // Play and pause leave this key as it is, so they change only `playbackState` and do not
      // build the metadata anew.
      const key = track && [track.id, track.title, track.artist, artwork].join('|');
      if (key !== this.shownKey) {
        this.session.metadata = track
          ? new MediaMetadata({
              title: track.title,
              artist: track.artist,
              album: track.album,
              artwork: artwork ? [{ src: artwork, sizes: '512x512' }] : [],
            })
          : null;
        // Noted only after the metadata was accepted; after a refusal the next call tries again.
        this.shownKey = key;
      }
      this.session.playbackState = !track ? 'none' : playing ? 'playing' : 'paused';
    } catch {
      // An artwork address that the session refuses, for one.
    }
  }
}
