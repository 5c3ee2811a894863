/*
 * Runs a local server that answers for three Spotify hosts, and sends a browser context's requests
 * for them to it. Sign-in gives out access tokens, which the guard wants on `/v1/` paths. The
 * route handlers and the returned service share the same maps and lists, so a song or playlist
 * that a test adds shows in the next answer. Devices have no timer: their position is worked out
 * from the clock when somebody looks or commands. The web player script is sent as source text,
 * runs in the page and drives its device through the same routes.
 */
import { createHash } from 'node:crypto';
import type { BrowserContext } from 'playwright-core';
import { type Call, type Peer, type Reply, type Routes, startPeer } from './peer';

const spotifyHosts = ['accounts.spotify.com', 'api.spotify.com', 'sdk.scdn.co'] as const;
const api = 'https://api.spotify.com/v1';

export interface SpotifySong {
  uri: string;
  name: string;
  duration_ms: number;
  type?: string;
  is_local?: boolean;
}

/**
 * Songs whose numbers end in the same digit share an album id: 3 and 13 both get `album3`. `more`
 * is spread last, so it can replace any field.
 */
export const spotifySong = (
  number: number,
  more: Partial<SpotifySong> = {},
): SpotifySong & Record<string, unknown> => ({
  uri: `spotify:track:song${number}`,
  name: `Song ${number}`,
  type: 'track',
  duration_ms: 200_000,
  artists: [{ name: 'Harbour Lights' }],
  album: {
    id: `album${number % 10}`,
    name: 'Slow Weather',
    release_date: '2019-05-01',
    artists: [{ name: 'Harbour Lights' }],
    images: [],
  },
  ...more,
});

/** A device as Spotify knows it: it plays on by itself, and may be gone at any time. */
export interface SpotifyDevice {
  id: string;
  name: string;
  volume: number;
  song?: SpotifySong;
  playing: boolean;
  /**
   * Holds for the moment in `at`; while the device plays, the time since then has to be added.
   */
  positionMs: number;
  at: number;
}

export interface SpotifyService extends Peer {
  devices: Map<string, SpotifyDevice>;
  addDevice(name: string): SpotifyDevice;
  /** What a device plays now, and where. */
  hears(name: string): { uri?: string; playing: boolean; positionMs: number };
  songs: Map<string, SpotifySong>;
  playlists: Map<string, { name: string; ownerId: string; songs: (SpotifySong | null)[] }>;
  liked: SpotifySong[];
  /** Ends the access tokens given so far. */
  expireTokens(): void;
  /** Sends what the browser asks of Spotify here. */
  standIn(context: BrowserContext): Promise<void>;
}

const refuse = (status: number, message: string, reason?: string): Reply => ({
  status,
  json: { error: { status, message, ...(reason && { reason }) } },
});

const empty: Reply = { status: 204 };

/** Spotify's sign-in, Web API and web player, as far as the app uses them. */
export async function startSpotify(port?: number): Promise<SpotifyService> {
  const codes = new Map<string, { challenge: string; redirect: string; clientId: string }>();
  const accessTokens = new Set<string>();
  let refreshToken = '';
  // One counter for codes, tokens and devices, so no number comes twice: a first sign-in gives
  // `code-1`, then `access-2` with `refresh-2`, and a device added next is `device-3`.
  let given = 0;
  const devices = new Map<string, SpotifyDevice>();
  const songs = new Map<string, SpotifySong>();
  const playlists: SpotifyService['playlists'] = new Map();
  const liked: SpotifySong[] = [];
  // The id of the device that last got a play command. Pausing doesn't clear it.
  let active: string | undefined;

  // Earlier access tokens stay valid until `expireTokens`, but the refresh token is replaced, so
  // only the newest one can be exchanged.
  const tokens = (): Reply => {
    const access_token = `access-${++given}`;
    accessTokens.add(access_token);
    refreshToken = `refresh-${given}`;
    return {
      json: {
        access_token,
        refresh_token: refreshToken,
        expires_in: 3600,
        token_type: 'Bearer',
        scope:
          'user-read-private user-read-email playlist-read-private playlist-read-collaborative user-library-read streaming user-read-playback-state user-modify-playback-state user-read-currently-playing',
      },
    };
  };

  const token = ({ body }: Call): Reply => {
    const form = new URLSearchParams(body.toString());
    const invalid = (why: string) => ({
      status: 400,
      json: { error: 'invalid_grant', error_description: why },
    });
    if (form.get('grant_type') === 'refresh_token')
      return form.get('refresh_token') === refreshToken
        ? tokens()
        : invalid('Refresh token revoked');
    const code = codes.get(form.get('code') ?? '');
    // Taken out before the checks below, so a code works once, and a failed attempt uses it up
    // too.
    codes.delete(form.get('code') ?? '');
    // This is PKCE: the hash of the verifier has to equal the challenge that `authorize` stored
    // with the code.
    const proof = createHash('sha256')
      .update(form.get('code_verifier') ?? '')
      .digest('base64url');
    if (
      !code ||
      code.redirect !== form.get('redirect_uri') ||
      code.clientId !== form.get('client_id')
    )
      return invalid('Invalid authorization code');
    return proof === code.challenge ? tokens() : invalid('code_verifier was incorrect');
  };

  const authorize = ({ query }: Call): Reply => {
    const code = `code-${++given}`;
    const redirect = query.get('redirect_uri') ?? '';
    codes.set(code, {
      redirect,
      challenge: query.get('code_challenge') ?? '',
      clientId: query.get('client_id') ?? '',
    });
    const back = (answer: Record<string, string>) =>
      `${redirect}?${new URLSearchParams({ ...answer, state: query.get('state') ?? '' })}`;
    return {
      headers: { 'Content-Type': 'text/html' },
      body: `<!doctype html><title>Spotify</title>
        <a href="${back({ code })}">Agree</a> <a href="${back({ error: 'access_denied' })}">Cancel</a>`,
    };
  };

  /** The device goes on without anyone asking, and stops when its song is over. */
  const state = (device: SpotifyDevice) => {
    const now = Date.now();
    // Time played since the last look is added first. A song of 200 s that stood at 195 s and is
    // looked at 10 s later comes to 205 s, so it stops and goes back to 0.
    if (device.playing) device.positionMs += now - device.at;
    // Moved on for a paused device as well; otherwise the pause would count as playing time after
    // the next play command.
    device.at = now;
    if (device.song && device.positionMs >= device.song.duration_ms) {
      device.playing = false;
      device.positionMs = 0;
    }
    return device;
  };

  const page = (path: string, all: readonly unknown[], { query }: Call): Reply => {
    const limit = Number(query.get('limit') ?? 20);
    const offset = Number(query.get('offset') ?? 0);
    // With 45 entries and a limit of 20, offset 20 gives entries 20 to 39 and a `next` at offset
    // 40. There 40 + 20 is past 45, so `next` is null.
    const rest = offset + limit < all.length;
    return {
      json: {
        items: all.slice(offset, offset + limit),
        total: all.length,
        next: rest ? `${api}${path}?limit=${limit}&offset=${offset + limit}` : null,
      },
    };
  };

  /** A command for a device that is on. */
  const command =
    (run: (device: SpotifyDevice, call: Call) => void) =>
    (call: Call): Reply => {
      // A missing `device_id` falls back to the active device. An empty one doesn't, since `??`
      // replaces only null and undefined, so it ends in the 404.
      const device = devices.get(call.query.get('device_id') ?? active ?? '');
      if (!device) return refuse(404, 'Device not found');
      // The device is brought up to date before the change, so time until now counts under the old
      // state and the command takes effect from here.
      run(state(device), call);
      return empty;
    };

  const routes: Routes = {
    'GET /authorize': authorize,
    'POST /api/token': token,
    'GET /spotify-player.js': () => ({
      headers: { 'Content-Type': 'text/javascript' },
      body: `(${webPlayer})()`,
    }),
    'GET /v1/me': () => ({ json: { id: 'ada', display_name: 'Ada' } }),
    'GET /v1/me/playlists': (call) =>
      page(
        '/me/playlists',
        [...playlists].map(([id, { name, ownerId, songs }]) => ({
          id,
          name,
          images: [],
          owner: { id: ownerId, display_name: ownerId },
          items: { total: songs.length },
        })),
        call,
      ),
    'GET /v1/playlists/:id/items': (call) => {
      const { id = '' } = call.params;
      const list = playlists.get(id);
      if (!list) return refuse(404, 'Not found');
      if (list.ownerId !== 'ada') return refuse(403, 'Forbidden');
      const entries = list.songs.map((item) => ({ item }));
      return page(`/playlists/${id}/items`, entries, call);
    },
    'GET /v1/me/tracks': (call) =>
      page(
        '/me/tracks',
        liked.map((track) => ({ track })),
        call,
      ),
    'GET /v1/search': ({ query }) => {
      const found = [...songs.values()].filter(({ name }) =>
        name.toLowerCase().includes(query.get('q')?.toLowerCase() ?? ''),
      );
      return { json: { tracks: { items: found.slice(0, Number(query.get('limit'))) } } };
    },
    'GET /v1/me/player/devices': () => ({
      json: {
        devices: [...devices.values()].map(({ id, name, volume }) => ({
          id,
          name,
          type: 'Speaker',
          is_active: id === active,
          supports_volume: true,
          volume_percent: volume,
        })),
      },
    }),
    'GET /v1/me/player': () => {
      const device = devices.get(active ?? '');
      if (!device?.song) return empty;
      const { playing, positionMs, song } = state(device);
      return { json: { is_playing: playing, progress_ms: positionMs, item: song } };
    },
    'PUT /v1/me/player/play': command((device, { json }) => {
      const { uris, position_ms = 0 } = (json ?? {}) as { uris?: string[]; position_ms?: number };
      // Only the first uri is played. Without one the device goes on with its song from where it
      // stands, which is what the web player's `resume` relies on.
      const uri = uris?.[0];
      if (uri) {
        // An unknown uri still plays: it gets the made-up Song 0, 200 s long, under the uri that
        // was asked for.
        device.song = songs.get(uri) ?? { ...spotifySong(0), uri };
        device.positionMs = position_ms;
      }
      device.playing = true;
      active = device.id;
    }),
    'PUT /v1/me/player/pause': command((device) => {
      device.playing = false;
    }),
    'PUT /v1/me/player/seek': command((device, { query }) => {
      device.positionMs = Number(query.get('position_ms'));
    }),
    'PUT /v1/me/player/volume': command((device, { query }) => {
      device.volume = Number(query.get('volume_percent'));
    }),
    'PUT /v1/me/player/repeat': command(() => {}),
    'POST /v1/web-player': ({ json }) => {
      const { name } = json as { name: string };
      return { json: { id: addDevice(name).id } };
    },
    'GET /v1/web-player/:id': ({ params }) => {
      const device = devices.get(params.id ?? '');
      // Null unless this device is the active one and has a song, so a player sees no state once
      // another device has taken over.
      if (!device?.song || device.id !== active) return { json: null };
      const { playing, positionMs, song } = state(device);
      const current_track = { uri: song?.uri };
      return {
        json: {
          paused: !playing,
          position: positionMs,
          duration: song?.duration_ms,
          track_window: { current_track, previous_tracks: [] },
        },
      };
    },
  };

  // Sign-in and the player script lie outside `/v1/` and need no token. A missing header becomes
  // an empty string, which is never in the set.
  const isKnown = ({ path, headers }: Call) =>
    !path.startsWith('/v1/') ||
    accessTokens.has(headers.authorization?.replace(/^Bearer /, '') ?? '');

  const addDevice = (name: string): SpotifyDevice => {
    const id = `device-${++given}`;
    const device = { id, name, volume: 40, playing: false, positionMs: 0, at: Date.now() };
    devices.set(id, device);
    return device;
  };

  const peer = await startPeer(routes, {
    port,
    cors: true,
    guard: (call) => (isKnown(call) ? undefined : refuse(401, 'The access token expired')),
  });

  return Object.assign(peer, {
    devices,
    addDevice,
    hears(name: string) {
      const device = [...devices.values()].find((other) => other.name === name);
      if (!device) return { playing: false, positionMs: 0 };
      const { song, playing, positionMs } = state(device);
      return { uri: song?.uri, playing, positionMs };
    },
    songs,
    playlists,
    liked,
    // Leaves the refresh token valid, so the app can get a new access token without another
    // sign-in.
    expireTokens: () => accessTokens.clear(),
    async standIn(context: BrowserContext) {
      await context.route(
        ({ hostname }) => spotifyHosts.some((host) => host === hostname),
        async (route) => {
          const { pathname, search } = new URL(route.request().url());
          try {
            // Method, headers and body stay as the page sent them; only the host changes, so the
            // paths of all three hosts share one route table.
            const response = await route.fetch({ url: peer.url + pathname + search });
            await route.fulfill({ response });
          } catch {
            // It was cut off, or the page has gone.
            await route.abort().catch(() => {});
          }
        },
      );
    },
  });
}

/** Spotify's script for web pages: here the device itself is on the server's side. */
function webPlayer(): void {
  // `startSpotify` sends this function as text, so its body may use only its own declarations and
  // the browser's globals, nothing from the module around it.
  type Handler = (news: unknown) => void;
  class Player {
    private readonly handlers = new Map<string, Handler>();
    private id = '';

    constructor(
      private readonly options: { name: string; getOAuthToken(use: (token: string) => void): void },
    ) {}

    private async ask(method: string, path: string, body?: unknown): Promise<unknown> {
      const token = await new Promise<string>((use) => this.options.getOAuthToken(use));
      const answer = await fetch(`https://api.spotify.com/v1${path}`, {
        method,
        headers: { Authorization: `Bearer ${token}`, 'Content-Type': 'application/json' },
        ...(body !== undefined && { body: JSON.stringify(body) }),
      });
      // A 204 has no body, and parsing it as JSON would throw. A refusal isn't thrown: its error
      // JSON becomes the result.
      return answer.status === 204 ? null : answer.json();
    }
    private command = (name: string, query = '') =>
      this.ask('PUT', `/me/player/${name}?device_id=${this.id}${query}`);

    addListener(event: string, handler: Handler): void {
      this.handlers.set(event, handler);
    }
    async connect(): Promise<boolean> {
      const { id } = (await this.ask('POST', '/web-player', { name: this.options.name })) as {
        id: string;
      };
      // Set before `ready` goes out, so that its handler can already send commands to this device.
      this.id = id;
      this.handlers.get('ready')?.({ device_id: id });
      return true;
    }
    disconnect(): void {}
    async activateElement(): Promise<void> {}
    resume = () => this.command('play');
    pause = () => this.command('pause');
    seek = (ms: number) => this.command('seek', `&position_ms=${ms}`);
    /**
     * The page counts from 0 to 1, the Web API in whole percent: 0.4 becomes 40.
     */
    setVolume = (level: number) =>
      this.command('volume', `&volume_percent=${Math.round(level * 100)}`);
    getCurrentState = () => this.ask('GET', `/web-player/${this.id}`);
  }
  const page = window as unknown as Record<string, unknown>;
  // Has to be on `window` before the callback below runs, since that is where a page makes its
  // player.
  page.Spotify = { Player };
  (page.onSpotifyWebPlaybackSDKReady as (() => void) | undefined)?.();
}
