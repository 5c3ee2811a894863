/*
 * Carries out a scan plan against the track database in a fixed order: renamed files, new songs,
 * removals, changed files. New songs come one by one from `readInOrder`, which reads tags ahead,
 * and end up as a skip, a patch to a row that was due to leave, or a row in the next batch. The
 * songs on their way out and the index of known songs are shared between these steps, so removals
 * have to wait until the new songs are through.
 */
import { addTracks, db, editTime, type Track } from '@/core/db';
import { batches, breather } from '@/core/flow';
import { deleteTracks, SongIndex, shareHash, storeWithCovers, uniqueShareId } from '@/core/music';
import type { ImportProgress } from '@/core/text';
import { GoneSongs, knownSong, rememberSong } from '../plan/moved';
import type { ScanPlan } from '../plan/reconcile';
import { type SkipRecords, scanSignature, skipReason, skipRules } from '../plan/skips';
import type { MusicScanner, ScannedSong } from '../types';
import { Covers, deviceSongTrack, movedSongPatch } from './deviceSongs';

const batchSize = 50;
const readsAtOnce = 16;

/**
 * `updated` counts moved songs as well as changed ones. `skipped` takes in short songs, duplicates
 * and new songs that failed to be read, but not failed updates.
 */
export interface FolderSyncResult {
  added: number;
  removed: number;
  updated: number;
  skipped: number;
  /** The listener stopped it, and so many songs were left. */
  stopped?: true;
  left?: number;
}

interface SyncRun {
  scanner: MusicScanner;
  plan: ScanPlan;
  library: readonly Track[];
  /**
   * Filled in place by the run, under the ref of the skipped song.
   */
  skipped: SkipRecords;
  progress: ImportProgress;
  /** Too many songs are gone at once for an automatic look to remove them. */
  keepsGone: boolean;
  /**
   * Asked again between songs, so a stop takes hold at the next song and not in the middle of one.
   */
  isStopped(): boolean;
  onStep(): void;
}

/**
 * A failed read is a value too, so one bad file doesn't end the run.
 */
type Read = { song: ScannedSong } | { error: unknown };

/** Carries out a plan. Songs read are applied strictly in its order. */
export async function runSync(run: SyncRun): Promise<FolderSyncResult> {
  const { scanner, plan, library, progress, skipped, isStopped, onStep } = run;
  const result: FolderSyncResult = { added: 0, removed: 0, updated: 0, skipped: 0 };
  const covers = new Covers(scanner);
  const breathe = breather();

  const change = async (...songs: (readonly [Track, Partial<Track>])[]) => {
    for (const [{ ref }] of songs) scanner.forget?.(ref);
    const changes = songs.map(([track, patch]) => ({
      key: track.id,
      changes: { ...patch, updatedAt: editTime(track) },
    }));
    await storeWithCovers(covers.fresh, () => db.tracks.bulkUpdate(changes));
    result.updated += songs.length;
  };
  // A folder that was renamed moves all songs in it.
  for (const moved of batches(plan.move, batchSize))
    await change(...moved.map(({ track, song }) => [track, movedSongPatch(track, song)] as const));

  const gone = new GoneSongs(plan.remove);
  // Songs about to leave stay out of the index, or a file that merely moved would pass for a
  // duplicate of its own old row. Their share ids still count as taken.
  const leaving = new Set(plan.remove.map(({ id }) => id));
  const index = new SongIndex();
  const shareIds = new Set<string>();
  for (const track of library) {
    await breathe();
    shareIds.add(track.shareId ?? shareHash(track));
    if (track.source !== 'remote' && !leaving.has(track.id)) index.add(track);
  }

  let batch: Track[] = [];
  const write = async () => {
    // The batch is swapped before the wait, and fresh covers are cleared only once the write has
    // succeeded.
    const songs = batch;
    batch = [];
    result.added += (await storeWithCovers(covers.fresh, () => addTracks(songs))).length;
    covers.fresh.clear();
  };
  const add = async (song: ScannedSong): Promise<string> => {
    // Tags must be known for a match: `needsTags` left undefined doesn't count as false here. A
    // match keeps its row and id, and is no longer among the songs to remove.
    const moved = song.needsTags === false ? gone.take(gone.tagged(song)) : undefined;
    if (moved) {
      await change([moved, movedSongPatch(moved, song, await covers.of(song))]);
      // The song stays after all, so later files have to be compared with it.
      index.add(moved);
      return 'updated';
    }
    const isShort = skipReason(song) === 'short';
    const same = song.needsTags === false && !isShort ? knownSong(index, song) : undefined;
    if (isShort || same) {
      const why = isShort ? 'short' : 'duplicate';
      skipped[song.ref] = { sig: scanSignature(song), why, v: skipRules, of: same?.ref };
      result.skipped++;
      return why;
    }
    // Done before the row is written: a second copy in the same batch of 50 has to find the first.
    if (song.needsTags === false) rememberSong(index, song);
    const track = deviceSongTrack(song, await covers.of(song));
    // Two songs with the same hash need different share ids. The one chosen is noted at once, for
    // the songs that follow.
    if (shareIds.has(shareHash(track))) track.shareId = uniqueShareId(track, shareIds);
    shareIds.add(track.shareId ?? shareHash(track));
    batch.push(track);
    if (batch.length >= batchSize) await write();
    return 'added';
  };

  for await (const [song, read] of readInOrder(plan.add, run)) {
    if ('error' in read) {
      result.skipped++;
      progress.finish(song.ref, 'failed');
    } else progress.finish(song.ref, await add(read.song), read.song);
    onStep();
  }
  // Stores the last, partly filled batch: 120 new songs go in as 50, 50 and 20. After a stop it
  // still keeps what was already read.
  await write();

  // After a stop some new files are unread, and any of them could be a gone song in its new place,
  // so nothing is removed.
  if (!isStopped() && !run.keepsGone) {
    const ids = gone.left.map(({ id }) => id);
    await deleteTracks(ids);
    result.removed = ids.length;
  }
  const tracks = new Map(plan.update.map(({ track, song }) => [song.ref, track]));
  const changed = plan.update.map(({ song }) => song);
  // `readInOrder` begins its first reads before it looks for a stop, hence the empty list.
  for await (const [song, read] of isStopped() ? [] : readInOrder(changed, run)) {
    const track = tracks.get(song.ref);
    if ('error' in read || !track) progress.finish(song.ref, 'failed');
    else {
      // These four fields are taken out of the patch so that the stored row keeps its own. The old
      // artwork stays where no new cover is found.
      const { id, createdAt, addedAt, playCount, ...fresh } = deviceSongTrack(
        read.song,
        (await covers.of(read.song)) ?? track.artworkId,
      );
      await change([track, fresh]);
      covers.fresh.clear();
      progress.finish(song.ref, 'updated', read.song);
    }
    onStep();
  }
  if (isStopped()) {
    progress.dropReading();
    const { total, done } = progress.snapshot();
    return { ...result, stopped: true, left: Math.max(0, total - done) };
  }
  return result;
}

/** Reads ahead, so many files at once, and gives them one by one. After a stop no other is begun. */
async function* readInOrder(
  songs: readonly ScannedSong[],
  { scanner, progress, isStopped, onStep }: SyncRun,
): AsyncGenerator<[ScannedSong, Read]> {
  const reading: { song: ScannedSong; read: Promise<Read> }[] = [];
  let next = 0;
  // Does nothing past the end of the list, so it can be called after each song.
  const begin = () => {
    const song = songs[next++];
    if (!song) return;
    progress.start(song.ref, song.name, song.folder);
    const tagged = song.needsTags && scanner.readTags ? scanner.readTags(song) : song;
    // Both outcomes are handled right away, since a read can fail long before its turn comes.
    const read = Promise.resolve(tagged).then(
      (song) => ({ song }),
      (error: unknown) => ({ error }),
    );
    reading.push({ song, read });
  };
  while (next < Math.min(readsAtOnce, songs.length)) begin();
  // A slow drive takes a while for the first one.
  onStep();
  for (let first = reading.shift(); first && !isStopped(); first = reading.shift()) {
    const read = await first.read;
    // One begins for each one taken, so at most 16 are open. Of 40 songs, 16 start at once and the
    // 40th starts when the 24th is done.
    if (!isStopped()) begin();
    yield [first.song, read];
  }
}
