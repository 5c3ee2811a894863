/*
 * Puts two players behind one `PlayerAdapter`; one at a time is attached and has its events passed
 * on. `load` checks the sign-in and picks the player by the stored mode, and the other calls go to
 * that one. `play` may still switch to the devices, taking song, position and level along. Both
 * compare `#track` after waiting, since another song may have been asked for meanwhile.
 */
import type { Track } from '@/core/db';
import { createEmitter, withDoubt } from '@/core/flow';
import { type AdapterEvents, type PlayerAdapter, ServiceAwayError } from '@/core/player';
import { SpotifyConnectPlayer } from './connectPlayer';
import { spotifyDevices } from './devices';
import { SpotifyApiError, SpotifyAuthError, SpotifySdkError } from './errors';
import { spotifyPrefs } from './prefs';
import { spotifySdkSupported } from './sdk';
import { SpotifySdkPlayer } from './sdkPlayer';
import { spotifyAccessToken } from './tokens';

/** A start that takes longer makes sure that Spotify answers at all. */
const doubtMs = 1000;

export interface SpotifyAdapterOptions {
  /**
   * Once `fatal` is set, the mode 'auto' no longer picks this player.
   */
  sdk?: PlayerAdapter & { readonly fatal?: Error };
  connect?: PlayerAdapter;
  supported?(): boolean;
  /** Fails when no song of Spotify's would play. */
  signedIn?(): Promise<unknown>;
  /** Any question to Spotify. */
  ask?(): Promise<unknown>;
}

/** Plays Spotify's songs in the page where that works, else on the listener's Spotify devices. */
export class SpotifyAdapter implements PlayerAdapter {
  readonly id = 'spotify';
  readonly #events = createEmitter<AdapterEvents>();
  readonly on = this.#events.on;
  readonly #sdk: PlayerAdapter & { readonly fatal?: Error };
  readonly #connect: PlayerAdapter;
  readonly #supported: () => boolean;
  readonly #signedIn: () => Promise<unknown>;
  readonly #ask: () => Promise<unknown>;
  #current: PlayerAdapter | undefined;
  #forwarding: (() => void)[] = [];
  #track: Track | undefined;
  /** What the other player needs to know when it takes over. */
  #positionMs = 0;
  #level = 1;

  constructor(options: SpotifyAdapterOptions = {}) {
    this.#sdk = options.sdk ?? new SpotifySdkPlayer();
    this.#connect =
      options.connect ??
      new SpotifyConnectPlayer({ preferredDevice: async () => (await spotifyPrefs()).deviceId });
    this.#supported = options.supported ?? spotifySdkSupported;
    this.#signedIn = options.signedIn ?? spotifyAccessToken;
    this.#ask = options.ask ?? (() => spotifyDevices());
  }

  canPlay({ source }: Track): boolean {
    return source === 'spotify';
  }

  async load(track: Track): Promise<void> {
    // Set before the first wait, so that of two overlapping loads only the later one passes the
    // check below. `unload` clears it and stops a pending load in the same way.
    this.#track = track;
    this.#positionMs = 0;
    const [{ mode }] = await Promise.all([spotifyPrefs(), this.#signedIn()]).catch(fail);
    if (track !== this.#track) return;
    // 'browser' insists on the page even where it seems unsupported, 'auto' needs support and no
    // fatal error, and another mode means the devices.
    const playsHere =
      mode === 'browser' || (mode === 'auto' && this.#supported() && !this.#sdk.fatal);
    this.#attach(playsHere ? this.#sdk : this.#connect);
    await this.#current?.load(track);
  }

  async play(): Promise<void> {
    const track = this.#track;
    const player = this.#current;
    if (!player) return;
    try {
      // The player in the page waits long for its script, then for Spotify, and then tries the
      // devices: all the while no other song would play.
      await withDoubt(Promise.resolve(player.play()), doubtMs, () =>
        this.#ask().catch((error) => {
          // An error with a status is still an answer, so only silence is passed on as a failure.
          if (isSilent(error)) throw error;
        }),
      );
    } catch (error) {
      // The same player may hold a newer song by now, which must not be unloaded.
      if (isSilent(error) && track === this.#track) player.unload?.();
      // A 'premium' fault of the page's player moves the song in the mode 'auto', but in 'browser'
      // it ends as `ServiceAwayError`. A 'playback' fault never moves it.
      const mayMove =
        this.#current === this.#sdk &&
        error instanceof SpotifySdkError &&
        error.kind !== 'playback' &&
        (await spotifyPrefs()).mode === 'auto';
      if (!track || !mayMove) fail(error);
      // Reading the preferences took time; if the song changed meanwhile, this start ends quietly.
      if (track === this.#track) await this.#moveToDevice(track).catch(fail);
    }
  }

  pause(): void {
    this.#current?.pause();
  }

  seek(ms: number): void {
    // Kept even while no player is attached.
    this.#positionMs = ms;
    this.#current?.seek(ms);
  }

  volume(level: number): void {
    this.#level = level;
    this.#current?.volume(level);
  }

  rampVolume(level: number, ms: number): void {
    this.#level = level;
    this.#current?.rampVolume?.(level, ms);
  }

  unload(): void {
    this.#track = undefined;
    this.#current?.unload?.();
  }

  async #moveToDevice(track: Track): Promise<void> {
    // Taken before the switch, because time events of the new player overwrite the field.
    const positionMs = this.#positionMs;
    this.#attach(this.#connect);
    await this.#connect.load(track);
    // The level comes before `play`, so that a muted song doesn't start loud.
    this.#connect.volume(this.#level);
    if (positionMs > 0) this.#connect.seek(positionMs);
    await this.#connect.play();
  }

  #attach(player: PlayerAdapter): void {
    // Attaching the same player again would pass each event on twice.
    if (player === this.#current) return;
    // Stops listening before the unload, so that nothing the old player reports while it closes
    // gets out.
    for (const stop of this.#forwarding) stop();
    this.#current?.unload?.();
    this.#current = player;
    this.#forwarding = [
      player.on('play', () => this.#events.emit('play')),
      player.on('pause', () => this.#events.emit('pause')),
      player.on('ended', () => this.#events.emit('ended')),
      player.on('time', (time) => {
        this.#positionMs = time.positionMs;
        this.#events.emit('time', time);
      }),
      player.on('error', (error) => this.#events.emit('error', asAway(error) as Error)),
    ];
  }
}

/**
 * Status 0 is taken to mean that no answer came.
 */
const isSilent = (error: unknown) => error instanceof SpotifyApiError && error.status === 0;

/**
 * Returning `never` tells the compiler that `track` is set after the check in `play`.
 */
function fail(error: unknown): never {
  throw asAway(error);
}

/** What keeps every song of Spotify's from playing, and not only the one that was asked for. */
function asAway(error: unknown): unknown {
  // A status of 401 or the reason 'PREMIUM_REQUIRED' counts, while a 404 without that reason stays
  // an error of the one song.
  const isAway =
    error instanceof SpotifyAuthError ||
    (error instanceof SpotifySdkError && error.kind !== 'playback') ||
    (error instanceof SpotifyApiError &&
      (error.reason === 'PREMIUM_REQUIRED' || isSilent(error) || error.status === 401));
  return isAway ? new ServiceAwayError(error.message) : error;
}
