import { type db, type Track, watchKeys } from '@/core/db';
import { nextTask, serial } from '@/core/flow';
import { clamp } from '@/core/text';

interface SongTableOptions {
  table: typeof db.tracks;
  /** Called with the new list after changes, at most every `pauseMs`. */
  onChange(tracks: readonly Track[]): void;
  pauseMs?: number;
}

/** Few enough that the page goes on answering while they are read. */
const pageSize = 2000;
/** One by one, songs take far longer to read than in a row. */
const singlesAtOnce = 200;

/** Newest first; the id decides between songs that came together. */
export const newestFirst = (a: Track, b: Track) => b.addedAt - a.addedAt || (a.id < b.id ? 1 : -1);

/**
 * The library in memory. It is read once; after that only the songs that change are read, and the
 * others stay the same objects, so that what was worked out for them stays true.
 */
export class SongTable {
  private tracks: readonly Track[] = [];
  /** Songs that changed: as they are now, where that is known and need not be read. */
  private readonly stale = new Map<string, { song?: Track } | undefined>();
  private readonly inTurn = serial();
  private filled?: Promise<void>;
  private unwatch?: () => void;
  private told?: readonly Track[];
  private toldAt = 0;
  /** How long the last telling took. */
  private tellingMs = 0;
  private telling?: ReturnType<typeof setTimeout>;

  constructor(private readonly options: SongTableOptions) {}

  /** The songs as they are now, with all that was written before this call. */
  async current(): Promise<readonly Track[]> {
    await this.start();
    await this.inTurn(() => this.catchUp());
    return this.tracks;
  }

  start(): Promise<void> {
    this.unwatch ??= watchKeys(this.options.table, (keys, written) => {
      for (const [i, key] of keys.entries()) {
        // Of two changes at once, who knows which was the last one?
        const isOnlyChange = !this.stale.has(key) || this.stale.get(key);
        const known = written && isOnlyChange && { song: written[i] as Track | undefined };
        this.stale.set(key, known || undefined);
      }
      this.tellSoon();
    });
    this.filled ??= this.fill().catch((error) => {
      this.filled = undefined;
      throw error;
    });
    return this.filled;
  }

  stop(): void {
    this.unwatch?.();
    clearTimeout(this.telling);
  }

  private tellSoon(): void {
    // Where telling takes long, as while thousands of songs pour in, it happens less often.
    const pauseMs = clamp(this.tellingMs * 10, this.options.pauseMs ?? 250, 2000);
    // A clock that was set back must not hold up the library, nor a delay far below zero, which
    // browsers fold into 32 bits.
    const delay = clamp(this.toldAt + pauseMs - Date.now(), 0, pauseMs);
    this.telling ??= setTimeout(() => this.tell(), delay);
  }

  private async tell(): Promise<void> {
    // The first time it waits for the library to be read.
    const from = this.told && performance.now();
    try {
      const tracks = await this.current();
      // Whoever hears of it has work to do, too.
      await nextTask();
      if (tracks !== this.told) this.options.onChange(tracks);
      this.told = tracks;
    } catch (error) {
      console.error('[tembrel] could not read the library', error);
    }
    this.toldAt = Date.now();
    this.tellingMs = from === undefined ? 0 : performance.now() - from;
    this.telling = undefined;
    if (this.stale.size) this.tellSoon();
  }

  private async fill(): Promise<void> {
    const { table } = this.options;
    const tracks: Track[] = [];
    for (let page = pageSize; page === pageSize; ) {
      const songs = await table
        .where(':id')
        .above(tracks.at(-1)?.id ?? '')
        .limit(pageSize)
        .toArray();
      for (const song of songs) tracks.push(song);
      page = songs.length;
    }
    this.tracks = tracks.sort(newestFirst);
    this.tellSoon();
  }

  /** What is written meanwhile is for the next call: thousands of songs may still be coming in. */
  private async catchUp(): Promise<void> {
    if (!this.stale.size) return;
    const changes = new Map<string, Track | undefined>();
    const ids: string[] = [];
    for (const [id, known] of this.stale)
      if (known) changes.set(id, known.song);
      else ids.push(id);
    // Before the read: a song that changes while it runs is stale again.
    this.stale.clear();
    try {
      for (let at = 0; at < ids.length; at += singlesAtOnce) {
        if (at) await nextTask();
        const part = ids.slice(at, at + singlesAtOnce);
        const songs = await this.options.table.bulkGet(part);
        for (const [i, id] of part.entries()) changes.set(id, songs[i]);
      }
    } catch (error) {
      for (const id of [...changes.keys(), ...ids]) this.stale.set(id, undefined);
      throw error;
    }
    this.patch(changes);
  }

  private patch(changes: Map<string, Track | undefined>): void {
    let moved = false;
    const tracks: Track[] = [];
    for (const song of this.tracks) {
      const after = changes.has(song.id) ? changes.get(song.id) : song;
      changes.delete(song.id);
      if (!after) continue;
      tracks.push(after);
      moved ||= after.addedAt !== song.addedAt;
    }
    for (const song of changes.values())
      if (song) {
        tracks.push(song);
        moved = true;
      }
    this.tracks = moved ? tracks.sort(newestFirst) : tracks;
  }
}
