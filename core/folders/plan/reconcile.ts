/*
 * Compares the library with a scan of the device and works out what to add, update, move and
 * remove, without carrying it out. The scan is first cut down to the files that count, then the
 * songs without a file and an index of those that stay are gathered. After that each file is
 * matched by ref, then as a moved song, then as a copy, and is new if nothing fits. Gone songs
 * that no file claimed come last, so the loop over the files must be through before they are
 * removed.
 */
import type { Track } from '@/core/db';
import { breather } from '@/core/flow';
import { SongIndex } from '@/core/music';
import { isUnder, refPlatform } from '../refs';
import type { ScannedSong, ScannerPlatform } from '../types';
import { GoneSongs, knownSong, nameSizeKey, rememberSong } from './moved';
import { type SkipRecords, scanSignature, skipReason } from './skips';

interface SongPair {
  track: Track;
  song: ScannedSong;
}

export interface ScanPlan {
  add: ScannedSong[];
  remove: Track[];
  /** Their files changed. */
  update: SongPair[];
  /** Their files lie elsewhere now. */
  move: SongPair[];
  /** Files that the library has already. */
  duplicates: number;
  /** Gone songs that stay, since their place could not be read. */
  unreachable: number;
  /**
   * Excluded folders are listed too, with their counts.
   */
  folders: { key: string; count: number; included: boolean }[];
  /** Songs that the included folders give the library. */
  total: number;
}

export interface ReconcileOptions {
  platform: ScannerPlatform;
  /**
   * Matched exactly against a song's folder: excluding "Music" leaves "Music/Dusk" in.
   */
  excluded?: readonly string[];
  skipped?: SkipRecords;
  unreachable?: readonly string[];
  /** A scan without any file is rather a drive that isn't there. */
  keepOnEmpty?: boolean;
}

/**
 * A path without a slash gives an empty folder; without `Math.max` the -1 would cut off just its
 * last letter.
 */
const trackFolder = ({ file }: Track): string =>
  file?.path?.slice(0, Math.max(0, file.path.lastIndexOf('/'))) ?? '';

const mostBitsPerSecond = 340_000;

/** An older reading of tags took some MP3s for far shorter than they are. */
function needsDurationReread({ durationMs, file }: Track): boolean {
  if ((file?.lengthV ?? 0) >= 2 || !durationMs || !file?.size) return false;
  const isMp3 = /\.(mp[23]|mpga)$/i.test(file.name) || file.mime === 'audio/mpeg';
  // 6,000,000 bytes in 60 s would be 800,000 bits a second, so the duration is wrong; in 200 s
  // they are 240,000, which is fine.
  return isMp3 && (file.size * 8) / (durationMs / 1000) > mostBitsPerSecond;
}

/**
 * A scanned time of 0 means that it isn't known, and is no change.
 */
const hasChanged = (track: Track, { size, modifiedAt }: ScannedSong): boolean =>
  track.file?.size !== size ||
  (modifiedAt > 0 && modifiedAt !== track.file.modifiedAt) ||
  needsDurationReread(track);

/**
 * What a sync must do for the library to hold the music of this device. Worked out in steps, between
 * which the page answers.
 */
export async function reconcileScan(
  library: readonly Track[],
  scanned: readonly ScannedSong[],
  options: ReconcileOptions,
): Promise<ScanPlan> {
  const breathe = breather();
  const { platform, excluded = [], skipped = {}, unreachable = [], keepOnEmpty = true } = options;
  const out = new Set(excluded);
  // A record counts while size and time are the same; a changed file is judged afresh.
  const remembered = (song: ScannedSong) => {
    const record = skipped[song.ref];
    return record?.sig === scanSignature(song) ? record : undefined;
  };
  const counts = new Map<string, number>();
  const included: ScannedSong[] = [];
  for (const song of scanned) {
    await breathe();
    // The desktop scan gives a duration of 0, so there a short file is known by its record alone.
    if (skipReason(song) || remembered(song)?.why === 'short') continue;
    counts.set(song.folder, (counts.get(song.folder) ?? 0) + 1);
    if (!out.has(song.folder)) included.push(song);
  }
  const folders = [...counts]
    .map(([key, count]) => ({ key, count, included: !out.has(key) }))
    .sort((a, b) => a.key.localeCompare(b.key));

  // Holds no files of excluded folders, so their songs count as gone below.
  const found = new Set(included.map(({ ref }) => ref));
  const own = new Map<string, Track>();
  for (const track of library)
    if (track.source === 'device' && refPlatform(track.ref) === platform) own.set(track.ref, track);
  // Asks for the whole scan: if files were found but all are excluded, their songs still go.
  const nothingFound = keepOnEmpty && !scanned.length;
  const gone = new GoneSongs(
    nothingFound ? [] : [...own.values()].filter(({ ref }) => !found.has(ref)),
  );

  const index = new SongIndex();
  const staying = new Set<string>();
  for (const track of library) {
    await breathe();
    const { source, ref } = track;
    // Songs that are about to go must not make their own copies look like duplicates.
    if (source === 'remote' || (source === 'device' && !found.has(ref))) continue;
    index.add(track);
    staying.add(ref);
  }
  // A copy is left out as long as its original stays or may still exist.
  const isCopy = (song: ScannedSong) => {
    const { why, of } = remembered(song) ?? {};
    return why === 'duplicate' && (!of || staying.has(of) || isUnder(of, unreachable));
  };
  const localFiles = new Set(
    library.flatMap(({ source, file }) =>
      source === 'local' && file ? nameSizeKey(file.name, file.size) : [],
    ),
  );
  const plan: ScanPlan = {
    add: [],
    remove: [],
    update: [],
    move: [],
    duplicates: 0,
    unreachable: 0,
    folders,
    total: 0,
  };
  for (const song of included) {
    await breathe();
    const stored = own.get(song.ref);
    if (stored) {
      if (hasChanged(stored, song)) plan.update.push({ track: stored, song });
      continue;
    }
    // Name and size come first, since they need no tags. Taking the song keeps a second file from
    // claiming it too.
    const moved = gone.take(gone.named(song) ?? gone.tagged(song));
    if (moved) {
      plan.move.push({ track: moved, song });
      // From here on another copy of the moved song is a duplicate.
      index.add(moved);
    } else if (
      isCopy(song) ||
      localFiles.has(nameSizeKey(song.name, song.size)) ||
      knownSong(index, song)
    ) {
      plan.duplicates++;
    } else {
      if (song.title) rememberSong(index, song);
      plan.add.push(song);
    }
  }
  for (const track of gone.left) {
    // Songs of an excluded folder go even if it can't be read.
    if (isUnder(track.ref, unreachable) && !out.has(trackFolder(track))) plan.unreachable++;
    else plan.remove.push(track);
  }
  plan.total = included.length - plan.duplicates;
  return plan;
}
