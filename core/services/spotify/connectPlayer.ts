/*
 * Plays songs on a distant Spotify device through Web API commands and learns by polling what
 * became of them. Starting, pausing and seeking pass through one serial queue; polls and volume
 * changes do not. Two counters, one raised per song and one per command, let late answers be
 * dropped. Between polls the position is reckoned from the last known progress and the clock. A
 * song must be loaded before it can play, and a seek made before the start is only remembered
 * until then.
 */
import type { Track } from '@/core/db';
import { createEmitter, serial } from '@/core/flow';
import { type AdapterEvents, clamp01, type PlayerAdapter } from '@/core/player';
import { rampValue } from '../shared/outsidePlayer';
import { type SpotifyApi, spotifyApi } from './api';
import { chooseSpotifyDevice } from './devices';
import { SpotifyApiError, SpotifyAuthError } from './errors';
import { classifySpotifyState, type SpotifySnapshot, settleMs } from './playState';

const tickMs = 500;
const failedPollMs = 5000;
/** Spotify tells of the end a moment after it. */
const endDelayMs = 400;
const soonestEndMs = 250;
const rampSteps = 3;

export interface ConnectOptions {
  api?: SpotifyApi;
  preferredDevice?(): Promise<string | undefined>;
  pollPlayingMs?: number;
  pollPausedMs?: number;
}

type Timer = 'poll' | 'end' | 'tick';

const isDeviceGone = (error: unknown) => error instanceof SpotifyApiError && error.status === 404;

/** Plays on one of the listener's own Spotify devices, and asks it now and then how it goes. */
export class SpotifyConnectPlayer implements PlayerAdapter {
  readonly id = 'spotify-connect';
  readonly #events = createEmitter<AdapterEvents>();
  readonly on = this.#events.on;
  readonly #api: SpotifyApi;
  readonly #preferredDevice: () => Promise<string | undefined>;
  readonly #pollPlayingMs: number;
  readonly #pollPausedMs: number;

  #deviceId: string | undefined;
  #takesVolume = true;
  #level = 1;
  /** -1 on a device that has not been told yet; none while every device keeps its own level. */
  #sentPercent: number | undefined;
  #stopRamp = () => {};

  #track: Track | undefined;
  /** Raised with every song, so that a late answer knows that it speaks of another. */
  #song = 0;
  /** Raised with every command: what the device said before it is out of date. */
  #asked = 0;
  /**
   * True once a device has accepted this song, and still true through a pause; it decides between
   * resuming and a full start.
   */
  #started = false;
  #startedAt = 0;
  /**
   * What was asked for, set before the device has answered. #playing changes later and is what the
   * listeners of the events have been told.
   */
  #wanted = false;
  #playing = false;
  #ended = false;
  #durationMs = 0;
  /** Where the song was last seen, or is to start. */
  #progressMs = 0;
  #progressAt = 0;
  readonly #timers: Partial<Record<Timer, ReturnType<typeof setTimeout>>> = {};
  /** A pause must not overtake the start before it. */
  readonly #inOrder = serial();

  constructor(options: ConnectOptions = {}) {
    this.#api = options.api ?? spotifyApi;
    this.#preferredDevice = options.preferredDevice ?? (async () => undefined);
    this.#pollPlayingMs = options.pollPlayingMs ?? 3000;
    this.#pollPausedMs = options.pollPausedMs ?? 5000;
  }

  canPlay({ source }: Track): boolean {
    return source === 'spotify';
  }

  /**
   * Sends nothing to the device; the song goes out with the first "play".
   */
  async load(track: Track): Promise<void> {
    this.#reset(track);
    this.#tellTime();
  }

  async play(): Promise<void> {
    const track = this.#track;
    if (!track) return;
    if (this.#ended) this.#reset(track);
    // Read after the reset above, which raises the counter; read earlier, it would make this very
    // start look out of date.
    const song = this.#song;
    this.#wanted = true;
    this.#asked++;
    try {
      await this.#inOrder(async () => {
        // Checked when the turn in the queue comes, since a pause or another song may have arrived
        // while this start was waiting.
        if (song === this.#song && this.#wanted) await this.#begin(track);
      });
    } catch (error) {
      // The caller gets the error in any case, but the event is only for the song that is still
      // loaded.
      if (song === this.#song) {
        this.#wanted = false;
        this.#events.emit('error', error as Error);
      }
      throw error;
    }
    if (song !== this.#song || !this.#wanted) return;
    this.#progressAt = Date.now();
    this.#setPlaying(true);
    this.#after('poll', this.#pollPlayingMs, () => this.#poll());
    this.#checkEnd();
  }

  pause(): void {
    if (!this.#track) return;
    // The position must be taken while #playing is still true; afterwards the getter no longer
    // adds the time since the last poll.
    this.#progressMs = this.#positionMs;
    // While a start is still under way #wanted is true and #playing false. The pause must be sent
    // then, too, or the song would begin after it.
    const isOn = this.#wanted || this.#playing;
    this.#wanted = false;
    this.#asked++;
    if (isOn) this.#silence();
    this.#setPlaying(false);
    if (this.#started && !this.#ended) this.#after('poll', this.#pollPausedMs, () => this.#poll());
  }

  seek(ms: number): void {
    this.#progressMs = Math.max(0, Math.round(ms));
    this.#progressAt = Date.now();
    if (!this.#started) return;
    // Makes a poll that is already under way stale, as its answer could put back the old position.
    this.#asked++;
    const position_ms = this.#progressMs;
    void this.#inOrder(() => this.#command('seek', { position_ms })).catch(() => {});
    this.#tellTime();
    this.#after('poll', this.#pollPlayingMs, () => this.#poll());
    this.#checkEnd();
  }

  volume(level: number): void {
    this.#stopRamp();
    void this.#sendVolume(level);
  }

  rampVolume(level: number, ms: number): void {
    this.#stopRamp();
    // #sendVolume stores each step in #level, so a ramp that cuts another short begins at the
    // level last reached.
    this.#stopRamp = rampValue(
      this.#level,
      clamp01(level),
      ms,
      (step) => void this.#sendVolume(step),
      rampSteps,
    );
  }

  unload(): void {
    // Must come before the reset, which clears #wanted. The device id outlives the reset, so the
    // queued pause still knows where to go.
    if (this.#wanted) this.#silence();
    this.#reset(undefined);
  }

  #reset(track: Track | undefined): void {
    this.#stopTimers();
    this.#stopRamp();
    this.#song++;
    this.#asked++;
    this.#track = track;
    this.#started = this.#wanted = this.#playing = this.#ended = false;
    this.#progressMs = 0;
    this.#durationMs = track?.durationMs ?? 0;
  }

  /** Starts or resumes the song; where its device is gone, it goes on at the same place on another. */
  async #begin(track: Track): Promise<void> {
    const song = this.#song;
    if (this.#started) {
      try {
        // Without a body the device goes on with the song it holds. Only a 404 leads on to the
        // full start below; other errors go to the caller.
        await this.#command('play');
        return;
      } catch (error) {
        if (!isDeviceGone(error)) throw error;
        this.#started = false;
        this.#deviceId = undefined;
      }
    }
    const start = async () => {
      if (!this.#deviceId) await this.#chooseDevice();
      await this.#command('play', {}, { uris: [track.ref], position_ms: this.#progressMs });
    };
    await start().catch((error) => {
      // Having no device at all is a 404 as well, but then #deviceId is still unset, and a second
      // search would be pointless.
      if (!isDeviceGone(error) || !this.#deviceId) throw error;
      this.#deviceId = undefined;
      return start();
    });
    // Another song was loaded during the request, and #started would now be set for the wrong one.
    if (song !== this.#song) return;
    this.#started = true;
    this.#startedAt = Date.now();
    // A device left on repeat would start the song over instead of ending it. Playing does not
    // wait for this, and a refusal is ignored.
    this.#command('repeat', { state: 'off' }).catch(() => {});
    // A device keeps its own level until the music is first lowered; a muted player never sounds.
    if (this.#sentPercent !== undefined || this.#level === 0) void this.#sendVolume(this.#level);
  }

  async #chooseDevice(): Promise<void> {
    const { id, supports_volume } = await chooseSpotifyDevice(
      this.#api,
      await this.#preferredDevice(),
    );
    // If the old device was told 40, a new one would otherwise never be sent 40, since equal
    // values are skipped.
    if (this.#sentPercent !== undefined) this.#sentPercent = -1;
    this.#deviceId = id;
    this.#takesVolume = supports_volume !== false;
  }

  #command(name: string, query: Record<string, string | number> = {}, body?: unknown) {
    return this.#api(`/me/player/${name}`, {
      method: 'PUT',
      query: { ...query, device_id: this.#deviceId },
      ...(body !== undefined && { body }),
    });
  }

  #silence(): void {
    void this.#inOrder(async () => {
      // Without a device id the command would go to whichever device is active, perhaps one that
      // this player never used.
      if (this.#deviceId) await this.#command('pause');
    }).catch(() => {});
  }

  async #sendVolume(level: number): Promise<void> {
    this.#level = clamp01(level);
    const volume_percent = Math.round(this.#level * 100);
    // The level is stored even if nothing is sent. Ramp steps that round to the same percent, such
    // as 0.4 and 0.404, cost only one request.
    if (!this.#started || !this.#takesVolume || volume_percent === this.#sentPercent) return;
    this.#sentPercent = volume_percent;
    try {
      await this.#command('volume', { volume_percent });
    } catch (error) {
      if (!(error instanceof SpotifyApiError)) return;
      // No more volume commands are sent after such a refusal until a device is chosen again.
      if (error.reason === 'VOLUME_CONTROL_DISALLOW' || error.status === 403)
        this.#takesVolume = false;
    }
  }

  async #poll(): Promise<void> {
    const track = this.#track;
    if (!track || !this.#started || this.#ended) return;
    // A poll raises the counter as well, so of two that overlap only the later one counts.
    const asked = ++this.#asked;
    let seen: SpotifySnapshot | undefined;
    try {
      seen = await this.#api<SpotifySnapshot>('/me/player', {
        query: { additional_types: 'track' },
      });
    } catch (error) {
      if (asked === this.#asked) this.#pollFailed(error);
      return;
    }
    if (asked !== this.#asked) return;

    const item = seen?.item;
    // In some countries Spotify plays another copy of the same song.
    const isOurs = item?.uri === track.ref || item?.linked_from?.uri === track.ref;
    // Runs before the progress is overwritten, as it needs the position reckoned so far. With a
    // song of 200000 ms last at 199000, a stopped device that reports 0 means "ended"; last at
    // 90000, it means "paused".
    const verdict = classifySpotifyState(
      isOurs ? { ...seen, item: { ...item, uri: track.ref } } : seen,
      {
        uri: track.ref,
        durationMs: this.#durationMs,
        lastProgressMs: this.#positionMs,
        startedAt: this.#startedAt,
      },
      Date.now(),
    );
    if (isOurs) {
      this.#durationMs = item?.duration_ms || this.#durationMs;
      this.#progressMs = seen?.progress_ms ?? this.#progressMs;
      this.#progressAt = Date.now();
    }
    if (verdict === 'playing') this.#sawPlaying();
    else if (verdict === 'paused') this.#sawPaused();
    else this.#sawEnd(seen?.is_playing === true);
  }

  #pollFailed(error: unknown): void {
    const isSignedOut =
      error instanceof SpotifyAuthError ||
      (error instanceof SpotifyApiError && error.status === 401);
    // The song is over by now, and nobody will say so.
    if (!isSignedOut && this.#playing && this.#positionMs >= this.#durationMs) {
      this.#sawEnd(false);
      return;
    }
    this.#after('poll', failedPollMs, () => this.#poll());
    if (isSignedOut) this.#events.emit('error', error);
  }

  #sawPlaying(): void {
    // The song may have been resumed on the device itself, so that counts as a wish to play.
    this.#wanted = true;
    this.#setPlaying(true);
    this.#tellTime();
    this.#after('poll', this.#pollPlayingMs, () => this.#poll());
    this.#checkEnd();
  }

  #sawPaused(): void {
    // Within four seconds of a start, "paused" may still speak of the time before it, so the state
    // stays as it is and only the next poll is set.
    if (this.#playing && Date.now() - this.#startedAt > settleMs) {
      this.#wanted = false;
      this.#setPlaying(false);
    }
    this.#after('poll', this.#pollPausedMs, () => this.#poll());
  }

  #sawEnd(isPlaying: boolean): void {
    this.#stopTimers();
    if (!this.#wanted) {
      // Paused here, the device is the listener's to use. The next "play" starts the song anew.
      this.#started = false;
      return;
    }
    this.#ended = true;
    if (isPlaying) this.#silence();
    // Set directly rather than through #setPlaying, so that "ended" is not preceded by a "pause"
    // event.
    this.#wanted = this.#playing = false;
    this.#progressMs = this.#durationMs;
    this.#tellTime();
    this.#events.emit('ended');
  }

  get #positionMs(): number {
    if (!this.#playing) return this.#progressMs;
    // Seen at 60000 and asked 2500 ms later, this gives 62500. A known duration caps it.
    const now = this.#progressMs + Date.now() - this.#progressAt;
    return this.#durationMs > 0 ? Math.min(this.#durationMs, now) : now;
  }

  #setPlaying(playing: boolean): void {
    if (playing === this.#playing) return;
    this.#playing = playing;
    this.#after('tick');
    if (playing) this.#tick();
    else this.#after('end');
    this.#events.emit(playing ? 'play' : 'pause');
  }

  #tick(): void {
    this.#after('tick', tickMs, () => {
      this.#tellTime();
      this.#tick();
    });
  }

  #checkEnd(): void {
    if (!this.#wanted || !this.#durationMs) return;
    // At 150000 of 200000 ms the timer runs for 50400. It only polls; the answer decides whether
    // the song is over.
    const left = this.#durationMs - this.#positionMs + endDelayMs;
    this.#after('end', Math.max(soonestEndMs, left), () => this.#poll());
  }

  #tellTime(): void {
    this.#events.emit('time', { positionMs: this.#positionMs, durationMs: this.#durationMs });
  }

  /** Sets one of the timers anew, or only clears it. */
  #after(name: Timer, ms = 0, then?: () => unknown): void {
    clearTimeout(this.#timers[name]);
    this.#timers[name] = then && setTimeout(then, ms);
  }

  #stopTimers(): void {
    for (const name of ['poll', 'end', 'tick'] as const) this.#after(name);
  }
}
