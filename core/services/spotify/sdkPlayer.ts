/*
 * Plays Spotify tracks in the page itself: the web API starts a track on the page's own device,
 * and Spotify's browser player then resumes, pauses, seeks and sets the volume. play() first needs
 * a device id, for which it connects if there is none. From then on states arrive both as pushed
 * events and from a half-second poll, and both go through #saw, which turns them into position,
 * play, pause and ended events. The counters #song and #asked let code that waited drop an answer
 * that a newer song or command has overtaken.
 */
import type { Track } from '@/core/db';
import { createEmitter } from '@/core/flow';
import { type AdapterEvents, clamp01, type PlayerAdapter } from '@/core/player';
import { rampValue } from '../shared/outsidePlayer';
import { type SpotifyApi, spotifyApi } from './api';
import { premiumText, SpotifyApiError, SpotifySdkError } from './errors';
import { classifySpotifyState } from './playState';
import { loadSpotifySdk, type SdkPlayer, type SdkPlayerClass, type SdkState } from './sdk';
import { spotifyAccessToken } from './tokens';

const tickMs = 500;
const readyMs = 15_000;
/** So long after a start a pause is not the listener's. */
const settleMs = 2000;
/** Spotify's player takes no 0. */
const softest = 0.0001;

export interface SdkOptions {
  api?: SpotifyApi;
  loadSdk?(): Promise<SdkPlayerClass>;
  playerName?: string;
}

const ignore = () => {};

/** Makes the page itself one of the listener's Spotify devices. */
export class SpotifySdkPlayer implements PlayerAdapter {
  readonly id = 'spotify-sdk';
  readonly #events = createEmitter<AdapterEvents>();
  readonly on = this.#events.on;
  readonly #api: SpotifyApi;
  readonly #loadSdk: () => Promise<SdkPlayerClass>;
  readonly #name: string;

  #sdk: SdkPlayer | undefined;
  #deviceId: string | undefined;
  #ready: Promise<string> | undefined;
  /** Why the page plays no Spotify for as long as it lives. */
  #fatal: SpotifySdkError | undefined;
  #level = 1;
  #stopRamp = () => {};

  #track: Track | undefined;
  /** Raised with every song, so that a late answer knows that it speaks of another. */
  #song = 0;
  /** Raised with every command: what Spotify's player said before it is out of date. */
  #asked = 0;
  /**
   * What the listener last asked for, while #playing is what was last reported. play() checks it
   * after its waits, so a pause during a slow start still counts.
   */
  #wanted = false;
  /**
   * True once the web API has accepted the start. Until then #saw ignores states and seek() only
   * stores the position.
   */
  #started = false;
  #startedAt = 0;
  #playing = false;
  #ended = false;
  #positionMs = 0;
  #durationMs = 0;
  #ticker: ReturnType<typeof setInterval> | undefined;

  constructor({
    api = spotifyApi,
    loadSdk = loadSpotifySdk,
    playerName = 'Tembrel',
  }: SdkOptions = {}) {
    this.#api = api;
    this.#loadSdk = loadSdk;
    this.#name = playerName;
  }

  get fatal(): SpotifySdkError | undefined {
    return this.#fatal;
  }

  canPlay({ source }: Track): boolean {
    return source === 'spotify';
  }

  async load(track: Track): Promise<void> {
    this.#reset(track);
    this.#tellTime();
  }

  async play(): Promise<void> {
    const track = this.#track;
    if (!track) return;
    // After the end the position stands at the full duration, so a replay must go back to 0 first.
    // The reset also raises #song, which is why the number is read only afterwards.
    if (this.#ended) this.#reset(track);
    const song = this.#song;
    this.#wanted = true;
    const device = await this.#device();
    const isWanted = () => song === this.#song && this.#wanted;
    // Connecting can take many seconds, and a pause, an unload or another load in that time must
    // keep this song from starting.
    if (!isWanted()) return;
    try {
      await this.#sdk?.activateElement?.().catch(ignore);
      // Another device may have taken over meanwhile; then there is nothing to resume here.
      if (this.#started && (await this.#sdk?.getCurrentState())) await this.#sdk?.resume();
      else if (isWanted()) await this.#start(track, device);
    } catch (error) {
      // Once #fatal is set, #device() throws it at once, so later calls to play() fail without
      // asking Spotify again.
      if (error instanceof SpotifyApiError && error.reason === 'PREMIUM_REQUIRED')
        this.#fatal = new SpotifySdkError(premiumText, 'premium');
      if (song === this.#song) this.#events.emit('error', error as Error);
      throw error;
    }
    // It was stopped while it started.
    if (!this.#wanted) this.#sdk?.pause().catch(ignore);
    else if (song === this.#song) this.#setPlaying(true);
  }

  pause(): void {
    if (!this.#track) return;
    // A poll that was sent before the pause could still answer "playing"; the raised number makes
    // #look() drop it.
    this.#asked++;
    this.#wanted = false;
    if (this.#started) this.#sdk?.pause().catch(ignore);
    this.#setPlaying(false);
  }

  seek(ms: number): void {
    this.#asked++;
    // Before the start this is only remembered, and #start() sends it as position_ms: seek(30_000)
    // and then play() begins at 30 seconds. A negative value becomes 0.
    this.#positionMs = Math.max(0, Math.round(ms));
    if (!this.#started) return;
    this.#sdk?.seek(this.#positionMs).catch(ignore);
    this.#tellTime();
  }

  volume(level: number): void {
    // A ramp still running would overwrite the new level at its next step.
    this.#stopRamp();
    this.#setVolume(level);
  }

  rampVolume(level: number, ms: number): void {
    this.#stopRamp();
    this.#stopRamp = rampValue(this.#level, clamp01(level), ms, (step) => this.#setVolume(step));
  }

  unload(): void {
    // Has to come before the reset, which clears #playing.
    if (this.#playing) this.#sdk?.pause().catch(ignore);
    this.#reset(undefined);
  }

  /**
   * Emits nothing and leaves the device, the connection and the volume level alone, so the next
   * song can use them. Raising #song makes every play, start or poll still waiting see that its
   * song is gone.
   */
  #reset(track: Track | undefined): void {
    clearInterval(this.#ticker);
    this.#stopRamp();
    this.#song++;
    this.#track = track;
    this.#wanted = this.#started = this.#playing = this.#ended = false;
    this.#positionMs = 0;
    this.#durationMs = track?.durationMs ?? 0;
  }

  async #start({ ref }: Track, device_id: string): Promise<void> {
    const song = this.#song;
    await this.#api('/me/player/play', {
      method: 'PUT',
      query: { device_id },
      body: { uris: [ref], position_ms: this.#positionMs },
    });
    // Another song may have been loaded during the request; marking that one as started would let
    // #saw() judge it by states that belong to this one.
    if (song !== this.#song) return;
    this.#started = true;
    this.#startedAt = Date.now();
    const query = { state: 'off', device_id };
    // A repeat setting left on would play the single song again instead of letting it end. The
    // song goes on even if this request fails.
    this.#api('/me/player/repeat', { method: 'PUT', query }).catch(ignore);
  }

  #setVolume(level: number): void {
    // Keeps the true level, also 0, and raises only what is sent. #connect() passes the same level
    // to a new player, so a volume set before connecting is not lost.
    this.#level = clamp01(level);
    this.#sdk?.setVolume(Math.max(softest, this.#level)).catch(ignore);
  }

  async #device(): Promise<string> {
    if (this.#fatal) throw this.#fatal;
    if (this.#deviceId) return this.#deviceId;
    // Callers that arrive during a connect share the one attempt. It is cleared when it settles: a
    // success lives on in #deviceId, and after a timeout the next call can try again.
    this.#ready ??= this.#connect().finally(() => {
      this.#ready = undefined;
    });
    return this.#ready;
  }

  /** Resolves to the name under which Spotify knows the page. */
  async #connect(): Promise<string> {
    // Drops the player of an earlier attempt, so that a reconnect does not leave the page
    // registered as two devices.
    this.#sdk?.disconnect?.();
    const Player = await this.#loadSdk();
    const sdk = new Player({
      name: this.#name,
      volume: Math.max(softest, this.#level),
      getOAuthToken: (use) => void spotifyAccessToken().then(use, () => use('')),
    });
    this.#sdk = sdk;
    let timer: ReturnType<typeof setTimeout> | undefined;
    try {
      return await new Promise<string>((resolve, reject) => {
        const fail = (kind: SpotifySdkError['kind'], message: string) => {
          // A player that has been replaced may still send events; they must not condemn its
          // successor.
          if (this.#sdk !== sdk) return;
          this.#fatal = new SpotifySdkError(message, kind);
          this.#deviceId = undefined;
          reject(this.#fatal);
          // Once the promise has settled, reject() does nothing, so a failure that comes later is
          // heard only through this event.
          this.#events.emit('error', this.#fatal);
        };
        // Unlike fail(), the timeout leaves #fatal unset. A "ready" that comes after it still
        // stores the device id for the next play().
        timer = setTimeout(
          () => reject(new SpotifySdkError('Spotify player did not start.', 'unsupported')),
          readyMs,
        );
        sdk.addListener('ready', ({ device_id }) => {
          if (this.#sdk !== sdk) return;
          this.#deviceId = device_id;
          resolve(device_id);
        });
        sdk.addListener('not_ready', () => {
          if (this.#sdk === sdk) this.#deviceId = undefined;
        });
        sdk.addListener('account_error', () =>
          fail('premium', 'Playing Spotify in the browser needs Spotify Premium.'),
        );
        sdk.addListener('initialization_error', ({ message }) =>
          fail('unsupported', `This browser cannot play Spotify (${message}).`),
        );
        sdk.addListener('authentication_error', ({ message }) =>
          fail(
            'auth',
            /scope/i.test(message)
              ? 'Spotify needs one more permission to play here: reconnect Spotify in Settings, Music services.'
              : `Spotify sign-in problem: ${message}`,
          ),
        );
        sdk.addListener('playback_error', ({ message }) => {
          const text = message || 'Spotify could not play this track.';
          this.#events.emit('error', new SpotifySdkError(text, 'playback'));
        });
        sdk.addListener('player_state_changed', (state) => this.#saw(state));
        // A true answer is not enough to go on: the device id comes only with "ready", which
        // resolves the promise.
        sdk.connect().then((isConnected) => {
          if (!isConnected) fail('unsupported', 'Spotify player could not connect.');
        }, reject);
      });
    } finally {
      clearTimeout(timer);
    }
  }

  #saw(state: SdkState | null): void {
    const track = this.#track;
    if (!track || !this.#started || this.#ended) return;
    const { current_track: current, previous_tracks: previous = [] } = state?.track_window ?? {};
    // A substitute counts as the song asked for: with ref A, a current track B whose linked_from
    // is A is ours, and is handed on below under A.
    const isOurs = (other?: typeof current) =>
      other?.uri === track.ref || other?.linked_from?.uri === track.ref;
    // Spotify leaves a finished song among the previous tracks, with the player paused at 0. That
    // is taken as the end without asking classifySpotifyState.
    const hasMovedOn = state?.paused && state.position === 0 && previous.some(isOurs);
    const verdict = hasMovedOn
      ? 'ended'
      : classifySpotifyState(
          state
            ? {
                is_playing: !state.paused,
                progress_ms: state.position,
                item: current && {
                  uri: isOurs(current) ? track.ref : current.uri,
                  duration_ms: state.duration,
                },
              }
            : undefined,
          {
            uri: track.ref,
            durationMs: this.#durationMs,
            lastProgressMs: this.#positionMs,
            startedAt: this.#startedAt,
          },
          Date.now(),
        );
    // Done only after the verdict, which needs the earlier position: a jump from 197 of 200
    // seconds back to 0 is an end, and storing the 0 first would hide it. Another song's position
    // is never taken over.
    if (state && isOurs(current) && !hasMovedOn) {
      this.#positionMs = state.position;
      this.#durationMs = state.duration || this.#durationMs;
    }
    if (verdict === 'ended' || verdict === 'away') {
      this.#end(state?.paused === false);
      return;
    }
    // A pause seen 500 ms after the start is passed over, since Spotify may still be switching
    // songs; one seen after more than 2000 ms is believed.
    if (verdict === 'playing') this.#setPlaying(true);
    else if (Date.now() - this.#startedAt > settleMs) this.#setPlaying(false);
    this.#tellTime();
  }

  #end(isPlaying: boolean): void {
    // Paused here, the listener may play something else; the next "play" starts the song anew.
    if (!this.#playing) {
      // The next play() then goes through #start() with the stored position instead of resuming
      // whatever the player holds now.
      this.#started = false;
      return;
    }
    // Makes #saw() ignore further states until the next reset, so 'ended' goes out once for each
    // run of the song.
    this.#ended = true;
    this.#wanted = this.#playing = false;
    clearInterval(this.#ticker);
    if (isPlaying) this.#sdk?.pause().catch(ignore);
    this.#positionMs = this.#durationMs;
    this.#tellTime();
    this.#events.emit('ended');
  }

  #setPlaying(playing: boolean): void {
    if (playing === this.#playing) return;
    // A pause or play made from another Spotify app thus also becomes the current wish. The poll
    // runs only while playing; in a pause, news comes from player_state_changed alone.
    this.#playing = this.#wanted = playing;
    clearInterval(this.#ticker);
    if (playing) this.#ticker = setInterval(() => void this.#look(), tickMs);
    this.#events.emit(playing ? 'play' : 'pause');
  }

  async #look(): Promise<void> {
    const song = this.#song;
    const asked = this.#asked;
    const state = await this.#sdk?.getCurrentState().catch(() => undefined);
    // Undefined means that the question failed and says nothing about the song. Null is a real
    // answer, that this player holds no playback, and goes on to #saw().
    if (state === undefined || song !== this.#song || asked !== this.#asked) return;
    this.#saw(state);
  }

  #tellTime(): void {
    this.#events.emit('time', { positionMs: this.#positionMs, durationMs: this.#durationMs });
  }
}
