/*
 * Turns sync results and scan plans into the wording of the folder dialog, and picks its main
 * button, with pure functions that hold no state.
 */
import type { FolderSyncResult, MusicFoldersState, ScanPlan } from '@/core/folders';
import { countNoun } from '@/core/text';

export const songs = (count: number): string => countNoun(count, 'song');

export const stoppedSummary = ({ added, left }: FolderSyncResult): string =>
  `${added} song${added === 1 ? '' : 's'} added${left ? `, ${left} left` : ''}.`;

/** What else came of a sync, besides new songs. */
export const syncDetails = ({ skipped, removed, updated }: FolderSyncResult): string =>
  [
    skipped > 0 && `${skipped} skipped (already in your library or too short)`,
    removed > 0 && `${removed} removed`,
    updated > 0 && `${updated} updated`,
  ]
    .filter(Boolean)
    .join(' · ');

const changes = ({ add, remove, update }: ScanPlan): boolean =>
  add.length + remove.length + update.length > 0;

export interface MainAction {
  label: string;
  disabled?: boolean;
  /** Otherwise it closes the dialog. */
  syncs: boolean;
}

/** The one button that ends the dialog. */
export function mainAction({ settings, result }: MusicFoldersState, plan: ScanPlan): MainAction {
  const syncs = changes(plan) || !settings.enabled;
  // Stands before the check of `enabled`, so what a stopped run left over sets the label whether
  // or not the folders are switched on.
  if (result?.stopped && plan.add.length)
    return { label: `Add the other ${songs(plan.add.length)}`, syncs };
  if (settings.enabled) return { label: changes(plan) ? 'Update library' : 'Done', syncs };
  return plan.add.length
    ? { label: `Add ${songs(plan.add.length)}`, syncs }
    : { label: 'Nothing to add', disabled: true, syncs };
}

/**
 * 'Music/Rock' gives 'Rock'. A key that ends in a slash has an empty last part and is shown whole,
 * and an empty key becomes 'Top folder'.
 */
export const folderName = (key: string): string => key.split('/').at(-1) || key || 'Top folder';
