/*
 * Writes the outcome of one sync to the shell's log: a line with the counts, a warning if songs
 * are held back, and a line for each folder that has a report. The counts come from the result of
 * the run, and the rest from the facts that the caller gathers around it.
 */
import { logInShell } from '@/core/platform';
import { countNoun } from '@/core/text';
import { type FolderReport, folderSummary } from '../plan/reports';
import type { MusicRoot, ScanGaps } from '../types';
import type { FolderSyncResult } from './run';

interface SyncFacts {
  /**
   * The sync was not started by the listener directly; the log marks it as automatic.
   */
  quiet: boolean;
  /** Gone songs that stay: their place could not be read. */
  unreachable: number;
  /** Gone songs that stay until the listener says so. */
  held: number;
  gaps?: ScanGaps;
  roots: readonly MusicRoot[];
  rootReports?: Record<string, FolderReport>;
}

/** What a sync did, and how it found each folder. */
export function logSync(
  { added, updated, removed, skipped, stopped, left }: FolderSyncResult,
  { quiet, unreachable, held, gaps, roots, rootReports }: SyncFacts,
): void {
  // Gaps inside a folder that could be opened have no name in this list, hence the general words.
  const places = gaps?.missing.join(', ') || 'part of a folder';
  // Parts that don't apply are false and are filtered out before joining.
  const parts = [
    `${added} added, ${updated} updated, ${removed} removed, ${skipped} skipped`,
    unreachable > 0 && `${unreachable} kept (could not read ${places} right now)`,
    stopped && `stopped by the person with ${left} left`,
  ];
  const start = `music folders${quiet ? ' (automatic)' : ''}`;
  logInShell('info', `${start}: ${parts.filter(Boolean).join(', ')}`);
  if (held) {
    logInShell(
      'warn',
      `music folders: ${countNoun(held, 'song')} were not found and were kept until the person confirms (an automatic look never removes that many)`,
    );
  }
  for (const { id, label } of roots) {
    // A folder that is missing or in which nothing was found is logged as a warning.
    const report = rootReports?.[id];
    if (report)
      logInShell(report.missing || !report.found ? 'warn' : 'info', folderSummary(label, report));
  }
}
