/*
 * Drives one embedded YouTube player as an adapter of the app's own player. load() only cues a
 * video after a short delay; play() starts it and waits until YouTube reports that it is playing.
 * YouTube's reports come in through changed() and failed(), which settle the awaited start or emit
 * events. A timer retries a start that hangs and gives up in the end, and another tells the time
 * and looks for the end. The ids for cued, started and ended decide which reports count for the
 * current track.
 */
import type { Track } from '@/core/db';
import { createEmitter, sleep } from '@/core/flow';
import {
  type AdapterEvents,
  clamp01,
  PlaybackError,
  type PlayerAdapter,
  ServiceAwayError,
} from '@/core/player';
import { errorMessage } from '@/core/text';
import { rampValue } from '../shared/outsidePlayer';
import {
  createEmbedded,
  type EmbeddedPlayer,
  type EmbeddedPlayerClass,
  embeddedState,
  loadYouTubeApi,
  pageOrigin,
  toYouTubeError,
} from './embedded';
import { EndWatch } from './endWatch';
import { YouTubeScout } from './scout';

/**
 * The pace of both timers: the one that tells the time and the one that watches a start.
 */
const tickMs = 250;
const cueDelayMs = 300;
/** A video that is asked for while another one is being cued may be lost. */
const cueInFlightMs = 1500;
const cueLookMs = 25;
const retriedWaitMs = 3000;

interface YouTubeAdapterOptions {
  /** The element for the player that is seen. */
  mount(): HTMLElement;
  /** The element for the one that tries videos ahead of their turn. */
  scoutMount(): HTMLElement;
  /** Told whether there is a video to show. */
  setActive(active: boolean): void;
  /** YouTube's own buttons in the picture. */
  controls: boolean;
  /**
   * Takes the place of loading YouTube's own script, for the scout as well.
   */
  loadApi?(): Promise<EmbeddedPlayerClass>;
  retryMs?: number;
  startTimeoutMs?: number;
  slowStartTimeoutMs?: number;
}

/**
 * The one start that play() waits for. begun is moved forward on a retry, so it is not always the
 * moment of the call.
 */
interface Start {
  id: string;
  /** Where in the video. */
  seconds: number;
  begun: number;
  retried: boolean;
  done(error?: Error): void;
}

/** Plays YouTube's songs in YouTube's own player, which may stall without saying so. */
export class YouTubeAdapter implements PlayerAdapter {
  readonly id = 'youtube';
  private readonly events = createEmitter<AdapterEvents>();
  readonly on = this.events.on;
  private readonly scout: YouTubeScout;
  private readonly loadApi: () => Promise<EmbeddedPlayerClass>;

  private creating: Promise<EmbeddedPlayer> | undefined;
  private player: EmbeddedPlayer | undefined;
  /**
   * The last state that YouTube reported, whichever video it was for.
   */
  private state: number = embeddedState.unstarted;
  private track: Track | undefined;
  /** The videos that the player was last given, that began to play, and whose end was told. */
  private cuedId = '';
  /**
   * Set when the track is first reported as playing, and emptied by load() and unload(). Seeking,
   * pauses, ends and errors are handled by whether it matches the track.
   */
  private startedId = '';
  private endedId = '';
  private level = 1;
  /** Where the next start begins. */
  private startAtMs = 0;
  private start: Start | undefined;
  /**
   * A cue that YouTube has not confirmed yet. loadInTurn() waits for it.
   */
  private cueSent: { id: string; at: number } | undefined;
  /** What a video reported before it was to play: its start would wait for nothing. */
  private early: { id: string; error: PlaybackError } | undefined;
  private readonly endWatch = new EndWatch();
  private cueTimer: ReturnType<typeof setTimeout> | undefined;
  private ticker: ReturnType<typeof setInterval> | undefined;
  private startWatch: ReturnType<typeof setInterval> | undefined;
  private stopRamp = () => {};

  constructor(private readonly options: YouTubeAdapterOptions) {
    this.loadApi = options.loadApi ?? loadYouTubeApi;
    this.scout = new YouTubeScout({ loadApi: this.loadApi, mount: options.scoutMount });
  }

  canPlay({ source }: Track): boolean {
    return source === 'youtube';
  }

  /**
   * Makes the track current and throws at once if the scout already found that it can't play. The
   * video is cued later and does not sound before play().
   */
  async load(track: Track): Promise<void> {
    clearInterval(this.ticker);
    const { ref } = track;
    this.track = track;
    this.startAtMs = 0;
    this.startedId = '';
    if (this.early?.id !== ref) this.early = undefined;
    this.options.setActive(true);
    this.events.emit('time', { positionMs: 0, durationMs: track.durationMs });

    const verdict = this.scout.known(ref);
    if (verdict && verdict !== 'ok') throw verdict;
    const player = await this.embedded(ref);
    clearTimeout(this.cueTimer);
    // Asked again after each wait, as another load() may have come meanwhile. A player that was
    // just created for this video has it cued already and needs nothing more.
    const isNext = () => this.track === track && this.cuedId !== ref;
    if (!isNext()) return;
    // Who skips through a few songs doesn't have each of them fetched.
    this.cueTimer = setTimeout(() => {
      if (!isNext() || this.start || this.startedId === ref) return;
      player.cueVideoById(ref);
      this.cuedId = ref;
      this.cueSent = { id: ref, at: Date.now() };
    }, cueDelayMs);
  }

  /** Resolves once sound and picture really run. */
  async play(): Promise<void> {
    // Kept from before the wait: if another track was loaded meanwhile, this call resolves without
    // starting anything.
    const { track } = this;
    if (!track) return;
    // A cue that fires now would get in the way of the start.
    clearTimeout(this.cueTimer);
    const player = await this.embedded(track.ref);
    if (this.track === track) await this.begin(player, track.ref);
  }

  pause(): void {
    // A play() that still waits resolves without an error, since a pause is no failure.
    this.settle();
    this.player?.pauseVideo();
  }

  seek(ms: number): void {
    // Before the video has begun there is nothing to seek in, so the place is kept for the next
    // start.
    if (!this.player || !this.track || this.startedId !== this.track.ref) {
      this.startAtMs = Math.max(0, ms);
      return;
    }
    this.player.seekTo(ms / 1000, true);
    this.tellTime();
  }

  volume(level: number): void {
    this.stopRamp();
    this.setLevel(level);
  }

  rampVolume(level: number, ms: number): void {
    this.stopRamp();
    // The ramp goes from the current level and sets each step through setLevel, so one that is
    // stopped halfway leaves the true level behind.
    this.stopRamp = rampValue(this.level, clamp01(level), ms, (next) => this.setLevel(next));
  }

  /**
   * Stops the video but keeps the player, so the next track needs no new one.
   */
  unload(): void {
    clearTimeout(this.cueTimer);
    clearInterval(this.ticker);
    this.stopRamp();
    this.settle();
    this.player?.stopVideo();
    this.track = undefined;
    this.startedId = '';
    this.options.setActive(false);
  }

  async probe(track: Track): Promise<void> {
    if (this.canPlay(track)) await this.scout.check(track.ref);
  }

  /** Without YouTube's player none of its songs plays: the others in the queue don't wait for each. */
  private embedded(firstId: string): Promise<EmbeddedPlayer> {
    // Callers that come while the player is being made share one promise, and only the first one's
    // video is put into it. A failure empties the field, so the next call tries afresh.
    this.creating ??= this.create(firstId).catch((error) => {
      this.creating = undefined;
      throw new ServiceAwayError(errorMessage(error));
    });
    return this.creating;
  }

  private async create(videoId: string): Promise<EmbeddedPlayer> {
    const player = await createEmbedded(
      await this.loadApi(),
      this.options.mount(),
      {
        width: '100%',
        height: '100%',
        videoId,
        playerVars: {
          autoplay: 0,
          controls: this.options.controls ? 1 : 0,
          disablekb: 1,
          fs: 0,
          iv_load_policy: 3,
          playsinline: 1,
          rel: 0,
          origin: pageOrigin(),
        },
        events: {
          onStateChange: ({ data }) => this.changed(data),
          onError: ({ data }) => this.failed(toYouTubeError(data)),
          onAutoplayBlocked: () =>
            this.fail(
              new PlaybackError(
                'The browser paused YouTube until you press play.',
                'needs-gesture',
              ),
            ),
        },
      },
      new Error('YouTube player did not start. Check your connection.'),
    );
    this.player = player;
    // The player was created with this video, which counts as cued, so load() does not cue it a
    // second time.
    this.cuedId = videoId;
    this.setLevel(this.level);
    const frame = player.getIframe();
    frame.title = 'YouTube video player';
    Object.assign(frame.style, { width: '100%', height: '100%' });
    return player;
  }

  private begin(player: EmbeddedPlayer, id: string): Promise<void> {
    // At most one start is awaited: an earlier one resolves here before the new one takes its
    // place.
    this.settle();
    const { early } = this;
    // The video failed before its turn, and YouTube may not report that again. The error is used
    // up here, so a second play() really tries.
    if (early?.id === id) {
      this.early = undefined;
      return Promise.reject(early.error);
    }
    return new Promise((resolve, reject) => {
      const start: Start = {
        id,
        seconds: this.startAtMs / 1000,
        begun: Date.now(),
        retried: false,
        done: (error) => (error ? reject(error) : resolve()),
      };
      this.start = start;
      player.unMute();
      this.setLevel(this.level);
      // The kept place counts for one start only. It was copied into the start above.
      this.startAtMs = 0;
      if (this.startedId === id) {
        if (start.seconds) player.seekTo(start.seconds, true);
        player.playVideo();
        // A player that is already playing reports no change, so its state is handled by hand to
        // settle this start.
        if (this.state === embeddedState.playing) this.changed(this.state);
      } else {
        void this.loadInTurn(player, start);
      }
      clearInterval(this.startWatch);
      // The call above may have settled the start already, and then there is nothing to watch.
      if (this.start) this.startWatch = setInterval(() => this.watchStart(player), tickMs);
    });
  }

  private async loadInTurn(player: EmbeddedPlayer, start: Start): Promise<void> {
    const asked = Date.now();
    const isCuing = () => this.cueSent && this.state !== embeddedState.cued;
    // A cue sent 200 ms ago is waited for, in looks 25 ms apart, until YouTube reports it or 1500
    // ms have gone by. An older cue is not waited for.
    if (this.cueSent && asked - this.cueSent.at < cueInFlightMs) {
      while (isCuing() && Date.now() - asked < cueInFlightMs) await sleep(cueLookMs);
    }
    // A pause, an unload or a newer start during the wait has ended this one, and its video must
    // not be loaded any more.
    if (this.start !== start) return;
    this.cueSent = undefined;
    this.cuedId = start.id;
    player.loadVideoById(start.id, start.seconds);
  }

  private watchStart(player: EmbeddedPlayer): void {
    const { start, state } = this;
    const { retryMs = 3500, startTimeoutMs = 9000, slowStartTimeoutMs = 20_000 } = this.options;
    if (!start) {
      clearInterval(this.startWatch);
      return;
    }
    const elapsed = Date.now() - start.begun;
    const isBuffering = state === embeddedState.buffering;
    // A start that neither buffers nor plays after 3500 ms gets its video loaded once more, and
    // only once.
    if (!start.retried && !isBuffering && state !== embeddedState.playing && elapsed >= retryMs) {
      start.retried = true;
      // The retry counts as 3000 ms old at most. With the limit of 9000 ms that leaves it 6000 ms,
      // also when the video had been buffering for long before.
      start.begun = Date.now() - Math.min(elapsed, retriedWaitMs);
      player.loadVideoById(start.id, start.seconds);
    } else if (isBuffering ? elapsed >= slowStartTimeoutMs : elapsed >= startTimeoutMs) {
      const text = isBuffering
        ? 'YouTube is taking too long to load this video. Check your connection.'
        : 'YouTube did not start playing. Check your connection and try again.';
      // Without a network the next video would be waited for as long.
      const isOffline = globalThis.navigator?.onLine === false;
      this.settle(isOffline ? new ServiceAwayError(text) : new PlaybackError(text, 'failed'));
    }
  }

  /** The start that is awaited is over, one way or the other. */
  private settle(error?: Error): void {
    clearInterval(this.startWatch);
    const { start } = this;
    // Emptied here, so a second call finds no start and does nothing.
    this.start = undefined;
    start?.done(error);
  }

  /**
   * Each report is remembered, also without a track, since loadInTurn() and watchStart() go by the
   * last state.
   */
  private changed(state: number): void {
    const before = this.state;
    this.state = state;
    if (!this.track) return;
    const { ref } = this.track;
    const hasBegun = this.startedId === ref;
    switch (state) {
      case embeddedState.playing:
        // The first report of playing since load() marks the track as begun and lets its end be
        // told again.
        if (!hasBegun) {
          this.startedId = ref;
          this.endedId = '';
          this.endWatch.reset();
        }
        this.settle();
        // Cleared first, as playing is reported again after buffering and a second ticker would
        // run beside the first.
        clearInterval(this.ticker);
        this.ticker = setInterval(() => this.tellTime(), tickMs);
        // A repeated report of the same state emits nothing, but playing that follows buffering
        // does.
        if (before !== state) this.events.emit('play');
        this.tellTime();
        break;
      case embeddedState.cued:
        this.cueSent = undefined;
        break;
      case embeddedState.paused:
        // A pause before the video has begun, or after its end was told, is not the listener's and
        // is not passed on.
        if (!hasBegun || this.endedId === ref) break;
        clearInterval(this.ticker);
        this.tellTime();
        if (before !== state) this.events.emit('pause');
        break;
      case embeddedState.ended:
        if (!hasBegun) break;
        // The last position goes out before the end. tellTime() may notice the end itself, and
        // tellEnd() then ignores the second call.
        this.tellTime();
        this.tellEnd();
        break;
    }
  }

  private tellTime(): void {
    const { player, track } = this;
    if (!player || !track) return;
    // YouTube gives 0 while it doesn't know the length, so the track's own is used until then.
    const durationMs = Math.round(player.getDuration() * 1000) || track.durationMs;
    const positionMs = Math.round(player.getCurrentTime() * 1000);
    this.events.emit('time', { positionMs, durationMs });
    // Whoever listens to the time may have changed the track, and a video that has not begun has
    // no end to look for.
    if (this.track !== track || this.startedId !== track.ref) return;
    const isRunning =
      this.state === embeddedState.playing || this.state === embeddedState.buffering;
    const end = this.endWatch.see(positionMs, durationMs, isRunning);
    if (end) this.tellEnd();
    // The end is told before this pause, so changed() does not pass the pause on as one of the
    // listener's.
    if (end === 'began again') player.pauseVideo();
  }

  /** Once for each time that a video plays. */
  private tellEnd(): void {
    const id = this.track?.ref ?? '';
    if (this.endedId === id) return;
    this.endedId = id;
    clearInterval(this.ticker);
    this.events.emit('ended');
  }

  private failed(error: PlaybackError): void {
    // The error carries no video id, so it is put down to the awaited start, else to the current
    // track, else to the last cued video.
    const id = this.start?.id ?? this.track?.ref ?? this.cuedId;
    // One that broke off while it played may well play the next time.
    if (!this.start && this.startedId !== id) this.early = { id, error };
    this.fail(error);
  }

  /**
   * An awaited play() rejects with the error. Without one, the error is emitted only for a track
   * that has begun; otherwise nothing is told now.
   */
  private fail(error: PlaybackError): void {
    if (this.start) this.settle(error);
    else if (this.track && this.startedId === this.track.ref) this.events.emit('error', error);
  }

  /**
   * The level is kept even without a player, and create() sets it once there is one. YouTube
   * counts from 0 to 100, so 0.456 becomes 46.
   */
  private setLevel(level: number): void {
    this.level = clamp01(level);
    this.player?.setVolume(Math.round(this.level * 100));
  }
}
