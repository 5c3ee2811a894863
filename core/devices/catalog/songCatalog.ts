import { db, getTrack, type Track, tabLock } from '@/core/db';
import { batches } from '@/core/flow';
import { isOwnTrack, libraryStore, libraryTracks, shareIdOf } from '@/core/music';
import { errorMessage, minuteMs } from '@/core/text';
import type { SharedSongs } from '../account/sharedSongs';
import { sharingDesk } from '../sharingDesk';
import { type SmallCover, smallCover } from '../songs/smallCover';
import type { CoverFetcher } from '../types';
import type { CatalogOptions, CatalogRun } from './context';
import { fetchCovers } from './covers';
import { type OwnSongs, ownIdOf } from './ownSongs';
import { forgetPublished, publishCatalog, unpublishCatalog } from './publishing';
import { pullCatalogs, removeAllDevices } from './pulling';
import { claimKeptStats } from './storing';

const publishDelayMs = 5000;
/** Songs that go on arriving don't hold back those that came first. */
const longestDelayMs = minuteMs;
const givenAtOnce = 500;

/** Tabs are one device: only one at a time sends its list, and fetches those of others. */
const [whilePublishing, whilePulling] = [tabLock('song-list'), tabLock('song-lists')];

/** Who stops while another tab is at work waits for it no longer: a sign-out would, too. */
const inTurn = (lock: typeof whilePulling, signal: AbortSignal, work: () => Promise<void>) =>
  lock(work, signal).catch((error) => {
    if (!signal.aborted) throw error;
  });

/** This device's song list for the others, and their songs in the library here. */
export class SongCatalog implements SharedSongs {
  readonly #options: CatalogOptions;
  #run = new AbortController();
  #fetchCover?: CoverFetcher;
  #unwatch?: () => void;
  /** Made once for all that ask, until the library changes. */
  #list?: Promise<OwnSongs>;
  /** The library that it was made of: screens may get to know that one only afterwards. */
  #listed?: readonly Track[];
  #timer?: ReturnType<typeof setTimeout>;
  #firstChangeAt = 0;
  #pulling?: { signal: AbortSignal; done: Promise<void> };
  #pullAgain = false;

  constructor(options: CatalogOptions) {
    this.#options = options;
  }

  #now = (): number => (this.#options.now ?? Date.now)();

  #context(): CatalogRun {
    const { signal } = this.#run;
    return { ...this.#options, now: this.#now, signal, fetchCover: this.#fetchCover };
  }

  belongTo = claimKeptStats;

  start(): void {
    this.#unwatch ??= libraryStore.subscribe(({ tracks }, before) => {
      // Nobody hears of this device's songs: what changed in thousands of them needs no look.
      const shares = this.#options.context()?.serving;
      if (shares && !ownSongsDiffer(this.#listed ?? before.tracks, tracks)) {
        this.#listed &&= tracks;
        return;
      }
      this.#list = this.#listed = undefined;
      if (shares) this.#publishSoon();
    });
  }

  #stopRun(): void {
    this.#run.abort();
    this.#run = new AbortController();
  }

  stop(): void {
    this.#stopRun();
    this.#unwatch?.();
    this.#unwatch = this.#list = this.#listed = undefined;
    clearTimeout(this.#timer);
    this.#firstChangeAt = 0;
  }

  #publishSoon(): void {
    const now = this.#now();
    this.#firstChangeAt ||= now;
    const delay = this.#options.publishDelayMs ?? publishDelayMs;
    clearTimeout(this.#timer);
    this.#timer = setTimeout(
      () => {
        this.#firstChangeAt = 0;
        this.publish().catch((error) =>
          console.warn('[tembrel] devices: publish failed', errorMessage(error)),
        );
      },
      Math.max(0, Math.min(delay, this.#firstChangeAt + longestDelayMs - now)),
    );
  }

  #ownSongs(): Promise<OwnSongs> {
    if (this.#list) return this.#list;
    const list = libraryTracks().then(async (tracks) => {
      if (this.#list === list) this.#listed = tracks;
      const songs = await sharingDesk.ask('listOwnSongs', this.#options.platform());
      for (const some of batches(songs.given, givenAtOnce)) await db.tracks.bulkUpdate(some);
      return songs;
    });
    this.#list = list;
    list.catch(() => {
      if (this.#list === list) this.#list = this.#listed = undefined;
    });
    return list;
  }

  publish(): Promise<void> {
    const run = this.#context();
    return inTurn(whilePublishing, run.signal, async () => {
      const context = run.context();
      if (!context || run.signal.aborted) return;
      if (!context.serving) return unpublishCatalog(run);
      const list = await this.#ownSongs();
      if (!run.signal.aborted) await publishCatalog(run, list);
    });
  }

  /** Who asks while songs are fetched gets the lists as they are afterwards. */
  pull(): Promise<void> {
    if (this.#pulling && !this.#pulling.signal.aborted) {
      this.#pullAgain = true;
      return this.#pulling.done;
    }
    const run = this.#context();
    const { signal } = run;
    const done = inTurn(whilePulling, signal, async () => {
      do {
        this.#pullAgain = false;
        if (!signal.aborted) await pullCatalogs(run);
      } while (this.#pullAgain && !signal.aborted);
    }).finally(() => {
      if (this.#pulling?.done === done) this.#pulling = undefined;
    });
    this.#pulling = { signal, done };
    return done;
  }

  forgetPublished = forgetPublished;

  rest(): void {
    this.#stopRun();
    // This device's own list may have been on its way out.
    if (this.#options.context()?.serving) this.#publishSoon();
  }

  async removeAll(): Promise<void> {
    this.#stopRun();
    // What it is writing would come back.
    await this.#pulling?.done.catch(() => {});
    await removeAllDevices(this.#now());
  }

  retryCovers = (deviceId: string): Promise<void> => fetchCovers(this.#context(), deviceId);

  setCoverFetcher(fetcher?: CoverFetcher): void {
    this.#fetchCover = fetcher;
  }

  /** The song behind a published id, while this device shares and the song is still what it was. */
  async localSong(shareId: string): Promise<Track | undefined> {
    if (!this.#options.context()?.serving) return undefined;
    const id = ownIdOf((await this.#ownSongs()).ids, shareId);
    const track = id === undefined ? undefined : await getTrack(id);
    return track && isOwnTrack(track) && shareIdOf(track) === shareId ? track : undefined;
  }

  async localArt(artworkId: string): Promise<SmallCover | undefined> {
    if (!this.#options.context()?.serving) return undefined;
    const { arts } = await this.#ownSongs();
    if (!arts.includes(artworkId)) return undefined;
    // Some browsers draw in the page only.
    return typeof OffscreenCanvas === 'undefined'
      ? smallCover(db.backendDB(), artworkId)
      : sharingDesk.ask('smallCover', artworkId);
  }
}

/** Listening to a song and liking it are no business of the other devices. */
const described = ({
  playCount,
  lastPlayedAt,
  liked,
  updatedAt,
  shareId,
  ...song
}: Track): string => JSON.stringify(song);

/** Songs that did not change are the same objects. */
function ownSongsDiffer(before: readonly Track[], after: readonly Track[]): boolean {
  if (before === after) return false;
  const gone = new Set(before);
  const changed = after.filter((track) => !gone.delete(track) && isOwnTrack(track));
  const replaced = new Map([...gone].filter(isOwnTrack).map((track) => [track.id, track]));
  if (changed.length !== replaced.size) return true;
  return changed.some((track) => {
    const former = replaced.get(track.id);
    return !former || described(former) !== described(track);
  });
}
