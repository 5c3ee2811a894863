/*
 * Counts for each music folder what a scan found and what the library holds, and puts the counts
 * into words. `folderStats` sorts songs, files and skip records by the root id in their refs. The
 * log line and the dialog text are then made from its report alone.
 */
import type { Track } from '@/core/db';
import { andList, countNoun } from '@/core/text';
import { refPlatform, refRoot } from '../refs';
import type { MusicRoot, ScanGaps, ScannedSong, ScannerPlatform, UnsupportedFiles } from '../types';
import type { SkipRecords } from './skips';

/** What a look found in one music folder. */
export interface FolderReport {
  /**
   * Includes songs whose files the scan did not find.
   */
  songs: number;
  /**
   * Files as scanned, before any is left out, so short ones and copies are among them.
   */
  found: number;
  /**
   * Taken from the skip records, as are the duplicates.
   */
  short: number;
  duplicates: number;
  /**
   * Places inside the folder; the folder itself counts as `missing` instead.
   */
  unreadable: number;
  /** The whole folder was out of reach. */
  missing: boolean;
  unsupported: { ext: string; count: number }[];
}

interface ScanFacts {
  library: readonly Track[];
  scanned: readonly ScannedSong[];
  skipped: SkipRecords;
  gaps: ScanGaps;
  unsupported: readonly UnsupportedFiles[];
  platform: ScannerPlatform;
}

/**
 * The root of "desktop:r/A/a.mp3" is "r". A root without items has no entry, hence the `?? 0`
 * below.
 */
const countBy = <T>(items: Iterable<T>, rootOf: (item: T) => string): Map<string, number> => {
  const counts = new Map<string, number>();
  for (const item of items) counts.set(rootOf(item), (counts.get(rootOf(item)) ?? 0) + 1);
  return counts;
};

export function folderStats(
  roots: readonly MusicRoot[],
  { library, scanned, skipped, gaps, unsupported, platform }: ScanFacts,
): Record<string, FolderReport> {
  // A root id means something only together with its platform.
  const own = library.filter(
    ({ source, ref }) => source === 'device' && refPlatform(ref) === platform,
  );
  const songs = countBy(own, ({ ref }) => refRoot(ref));
  const found = countBy(scanned, ({ ref }) => refRoot(ref));
  const skips = Object.entries(skipped);
  const short = countBy(
    skips.filter(([, { why }]) => why === 'short'),
    ([ref]) => refRoot(ref),
  );
  const duplicates = countBy(
    skips.filter(([, { why }]) => why !== 'short'),
    ([ref]) => refRoot(ref),
  );
  return Object.fromEntries(
    roots.map(({ id, label }) => {
      // The ref of the whole root. With root "r", "desktop:r/" is left out of `unreadable`, while
      // "desktop:r/A/" counts as one.
      const place = `${platform}:${id}/`;
      const report: FolderReport = {
        songs: songs.get(id) ?? 0,
        found: found.get(id) ?? 0,
        short: short.get(id) ?? 0,
        duplicates: duplicates.get(id) ?? 0,
        unreadable: gaps.unreachable.filter((ref) => ref !== place && refRoot(ref) === id).length,
        missing: gaps.missing.includes(label),
        unsupported: unsupported
          .filter(({ folder }) => folder === id)
          .map(({ ext, count }) => ({ ext, count }))
          .sort((a, b) => b.count - a.count),
      };
      return [id, report];
    }),
  );
}

/** The line of the log. */
export function folderSummary(label: string, report: FolderReport): string {
  const { songs, found, short, duplicates, unreadable, missing, unsupported } = report;
  const start = `music folder ${label}:`;
  // The other counts would say nothing of a folder that was not read.
  if (missing)
    return `${start} not reachable (its ${countNoun(songs, 'song')} ${songs === 1 ? 'stays' : 'stay'})`;
  // The first two parts stand even at 0; the others turn into `false` at 0 and are filtered out.
  const parts = [
    `${countNoun(songs, 'song')} in the library`,
    `${countNoun(found, 'song file')} found`,
    short > 0 && `${short} shorter than 30 s`,
    duplicates > 0 && `${duplicates} already in the library`,
    unreadable > 0 && `${countNoun(unreadable, 'place')} could not be read`,
    ...unsupported.map(
      ({ ext, count }) => `${countNoun(count, `${ext} file`)} (type not supported)`,
    ),
  ];
  return `${start} ${parts.filter(Boolean).join(', ')}`;
}

/** What the dialog says of one folder. */
export function folderReportText(report: FolderReport): { line: string; warnings: string[] } {
  const { songs, found, short, duplicates, unreadable, missing, unsupported } = report;
  const line = [
    `${countNoun(found, 'song file')} found`,
    `${songs.toLocaleString('en-US')} in your library`,
    short > 0 && `${countNoun(short, 'file')} left out as shorter than 30 seconds`,
    duplicates > 0 && `${countNoun(duplicates, 'song')} you already have`,
  ]
    .filter(Boolean)
    .join(' · ');
  // The warnings below test this text for being empty.
  const kinds = andList(unsupported.map(({ ext, count }) => countNoun(count, `${ext} file`)));
  const folders = countNoun(unreadable, 'folder');
  // If a folder that could be read gave no songs, the first warning names one reason: unsupported
  // files before unreadable places, and those before an empty folder. With 3 unsupported files and
  // 2 unreadable places, the second warning adds the places, which the first left out. In the
  // other case these are side notes, and a missing folder without either gets no warning here.
  const warnings: (string | false)[] =
    !found && !missing
      ? [
          kinds
            ? `No songs Tembrel can play here: it has ${kinds}, a kind of music file it cannot play.`
            : unreadable > 0
              ? `No songs found: ${folders} in it could not be opened (no permission, or the network did not answer).`
              : 'No songs found in this folder or the folders in it.',
          kinds !== '' && unreadable > 0 && `${folders} in it could not be opened.`,
        ]
      : [
          kinds !== '' && `${kinds} here cannot play (not a supported kind of music file).`,
          unreadable > 0 &&
            `${countNoun(unreadable, 'place')} in it could not be read right now. Its songs stay.`,
        ];
  // Comparing with `false` also narrows the list to strings, which `filter(Boolean)` would not do.
  return { line, warnings: warnings.filter((text) => text !== false) };
}
