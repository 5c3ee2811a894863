/*
 * Asks a Subsonic server over HTTP and evens out its loosely written JSON into songs, albums,
 * playlists and artists. Methods that fetch go through call(), which builds the address with url()
 * and rejects with a SubsonicError when the network, the HTTP status, the format or the server's
 * own status says no. The answer then passes through listOf or withList, so callers get arrays and
 * string ids. streamUrl and coverArtUrl only build an address and send nothing. A client changes
 * nothing in itself after construction, so another sign-in means another client.
 */
import { platformFetch } from '@/core/server';
import { SubsonicError, subsonicErrorText } from './errors';

/**
 * The kind decides which query parameters url() sends: u, t and s for a token, u and p for a
 * password, apiKey alone for a key.
 */
export type SubsonicAuth =
  | { kind: 'token'; username: string; salt: string; token: string }
  | { kind: 'password'; username: string; encPassword: string }
  | { kind: 'apiKey'; apiKey: string };

export interface SubsonicServerInfo {
  version?: string;
  type?: string;
  serverVersion?: string;
  openSubsonic?: boolean;
}

export interface SubsonicSong {
  id: string;
  title?: string;
  artist?: string;
  album?: string;
  displayAlbumArtist?: string;
  year?: number;
  genre?: string;
  /** Seconds. */
  duration?: number;
  coverArt?: string;
  starred?: string;
  isVideo?: boolean;
  type?: string;
}

export interface SubsonicAlbum {
  id: string;
  name?: string;
  title?: string;
  artist?: string;
  year?: number;
  coverArt?: string;
  songCount?: number;
  duration?: number;
  /**
   * Filled in by album(), which makes it an array even when the server sends none. Albums out of a
   * list keep what the server wrote, which may be no songs at all.
   */
  song: SubsonicSong[];
}

export interface SubsonicPlaylist {
  id: string;
  name: string;
  comment?: string;
  coverArt?: string;
  songCount?: number;
  duration?: number;
  entry: SubsonicSong[];
}

export interface SubsonicArtist {
  id: string;
  name: string;
  albumCount?: number;
  coverArt?: string;
  artistImageUrl?: string;
  album: SubsonicAlbum[];
}

export interface SubsonicFinds {
  artists: SubsonicArtist[];
  albums: SubsonicAlbum[];
  songs: SubsonicSong[];
}

/**
 * An undefined or empty value is left out of the address, so optional arguments can be passed on
 * as they are.
 */
type Params = Record<string, string | number | boolean | undefined>;
type Answer = Record<string, unknown>;

const protocolVersion = '1.16.1';
const clientName = 'Tembrel';
const defaultTimeoutMs = 15_000;

/**
 * Null, text and numbers become an empty object, so reading a field of a missing part gives
 * undefined and does not throw. Arrays pass through as they are.
 */
const objectOf = (value: unknown): Answer =>
  typeof value === 'object' && value !== null ? (value as Answer) : {};

/**
 * The fields that stay numbers. entryOf turns every other numeric field into text, so a new
 * numeric field of an entry has to be named here too.
 */
const numbers: readonly string[] = ['duration', 'year', 'songCount', 'albumCount'];

/** Some servers write an album called "1989", and their ids, as numbers. */
const entryOf = (value: object): Answer =>
  Object.fromEntries(
    Object.entries(value).map(([key, field]) => [
      key,
      typeof field === 'number' && !numbers.includes(key) ? String(field) : field,
    ]),
  );

/** Servers leave empty lists out, and write a list of one as the one. */
const listOf = <T>(value: unknown): T[] =>
  (Array.isArray(value) ? value : [value])
    .filter((entry) => typeof entry === 'object' && entry !== null)
    .map((entry) => entryOf(entry) as T);

/**
 * The record's own fields go through entryOf, and the list under the key becomes an array. A
 * missing record gives just that empty array, without an id or a name.
 */
const withList = <T>(value: unknown, key: string): T => {
  const record = entryOf(objectOf(value));
  return { ...record, [key]: listOf(record[key]) } as T;
};

/** One music server and who is signed in there. */
export class SubsonicClient {
  constructor(
    readonly baseUrl: string,
    readonly auth: SubsonicAuth,
    private readonly fetch: typeof platformFetch = platformFetch,
    private readonly timeoutMs = defaultTimeoutMs,
  ) {}

  /** It carries the sign-in: never store or show it. */
  url(method: string, params: Params = {}): string {
    const { auth } = this;
    const signIn: Record<string, string> =
      auth.kind === 'token'
        ? { u: auth.username, t: auth.token, s: auth.salt }
        : auth.kind === 'password'
          ? { u: auth.username, p: auth.encPassword }
          : { apiKey: auth.apiKey };
    const query = new URLSearchParams({ v: protocolVersion, c: clientName, ...signIn });
    // Only undefined and empty text are skipped: offset 0 and submission false are still sent, as
    // "0" and "false".
    for (const [name, value] of Object.entries(params))
      if (value !== undefined && value !== '') query.set(name, String(value));
    return `${this.baseUrl}/rest/${method}?${query}`;
  }

  async call(method: string, params: Params = {}): Promise<Answer> {
    // One time limit covers the request and the reading of its body, since both happen inside the
    // try below.
    const signal = AbortSignal.timeout(this.timeoutMs);
    let answer: Response;
    let text: string;
    try {
      answer = await this.fetch(this.url(method, { ...params, f: 'json' }), {
        signal,
        credentials: 'omit',
      });
      text = await answer.text();
    } catch {
      // The signal is aborted only by its own timer, so this tells a slow server from one that
      // refused or that the browser kept away.
      const what = signal.aborted ? 'timed out' : 'could not be reached';
      throw new SubsonicError(
        `The server ${what}. Check the address, and that it allows this app (CORS).`,
      );
    }
    if (!answer.ok) {
      const hint = answer.status === 404 ? ' Is this a Subsonic-compatible server?' : '';
      // Code -1 marks a failure without a Subsonic error in it, and the HTTP status goes along for
      // callers that need it.
      throw new SubsonicError(`The server answered ${answer.status}.${hint}`, -1, answer.status);
    }
    let json: Answer;
    try {
      // Valid JSON that is no object, such as null or 5, becomes an empty object here and fails
      // the next check with a clear message.
      json = objectOf(JSON.parse(text));
    } catch {
      throw new SubsonicError(
        'The server did not answer with Subsonic JSON. Is this the right address?',
      );
    }
    if (!json['subsonic-response']) {
      throw new SubsonicError('Not a Subsonic response. Is this the right address?');
    }
    const response = objectOf(json['subsonic-response']);
    // Subsonic reports its failures inside the body, also under HTTP 200, so this field decides
    // and not answer.ok.
    if (response.status === 'ok') return response;
    const { code, message } = objectOf(response.error);
    // A missing or unreadable code becomes 0, the generic one, and so differs from the -1 of an
    // answer that was not Subsonic's.
    const number = Number(code) || 0;
    throw new SubsonicError(subsonicErrorText(number, message as string | undefined), number);
  }

  async ping(): Promise<SubsonicServerInfo> {
    const { version, type, serverVersion, openSubsonic } = await this.call('ping');
    return { version, type, serverVersion, openSubsonic } as SubsonicServerInfo;
  }

  async playlists(): Promise<SubsonicPlaylist[]> {
    return listOf(objectOf((await this.call('getPlaylists')).playlists).playlist);
  }

  async playlist(id: string): Promise<SubsonicPlaylist> {
    return withList((await this.call('getPlaylist', { id })).playlist, 'entry');
  }

  async albumList(type: string, size = 40, offset = 0): Promise<SubsonicAlbum[]> {
    const { albumList2 } = await this.call('getAlbumList2', { type, size, offset });
    return listOf(objectOf(albumList2).album);
  }

  async album(id: string): Promise<SubsonicAlbum> {
    return withList((await this.call('getAlbum', { id })).album, 'song');
  }

  /**
   * Artists come grouped under index entries. Both levels go through listOf, since either may be a
   * single object, and the groups are joined into one flat list in the server's order.
   */
  async artists(): Promise<SubsonicArtist[]> {
    const { index } = objectOf((await this.call('getArtists')).artists);
    return listOf(index).flatMap((letter) => listOf<SubsonicArtist>(objectOf(letter).artist));
  }

  async artist(id: string): Promise<SubsonicArtist> {
    return withList((await this.call('getArtist', { id })).artist, 'album');
  }

  async starred(): Promise<SubsonicFinds> {
    return finds((await this.call('getStarred2')).starred2);
  }

  async search(
    query: string,
    counts: { artist?: number; album?: number; song?: number } = {},
  ): Promise<SubsonicFinds> {
    const { artist = 8, album = 12, song = 40 } = counts;
    const { searchResult3 } = await this.call('search3', {
      query,
      artistCount: artist,
      albumCount: album,
      songCount: song,
    });
    return finds(searchResult3);
  }

  async randomSongs(size = 50): Promise<SubsonicSong[]> {
    return listOf(objectOf((await this.call('getRandomSongs', { size })).randomSongs).song);
  }

  /**
   * A failure is swallowed, so playback does not suffer from a play count that could not be sent.
   * The time is now, in milliseconds.
   */
  async scrobble(id: string, submission = true): Promise<void> {
    await this.call('scrobble', { id, submission, time: Date.now() }).catch(() => {});
  }

  streamUrl(id: string, options: { maxBitRate?: number; format?: string } = {}): string {
    return this.url('stream', { id, ...options });
  }

  coverArtUrl(id: string, size?: number): string {
    return this.url('getCoverArt', { id, size });
  }
}

function finds(value: unknown): SubsonicFinds {
  const { artist, album, song } = objectOf(value);
  return { artists: listOf(artist), albums: listOf(album), songs: listOf(song) };
}
