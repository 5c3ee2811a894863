/*
 * Builds the rows for choosing which playlists take some songs, with locked playlists apart from
 * the others. The query filters first, then recent use and name set the order, which both lists
 * keep.
 */
import type { PlaylistRecord } from '@/core/db';
import { normalizeText } from '@/core/text';
import { compareTexts } from '../library/order';
import { type PlaylistMembership, playlistLockReason, playlistMembership } from './playlists';

/** A row of the sheet that adds songs to playlists. */
export interface PickerRow {
  playlist: PlaylistRecord;
  state: PlaylistMembership;
  lockedReason?: string;
}

const searchableFrom = 8;

/** Playlists that were used last come first. */
export function playlistPickerRows(
  playlists: readonly PlaylistRecord[],
  trackIds: readonly string[],
  query = '',
  recentIds: readonly string[] = [],
): { rows: PickerRow[]; locked: PickerRow[]; searchable: boolean } {
  const words = normalizeText(query);
  // Playlists missing from recentIds share its length as their place, so they follow the recent
  // ones and go by name.
  const place = ({ id }: PlaylistRecord) =>
    recentIds.includes(id) ? recentIds.indexOf(id) : recentIds.length;
  const all = playlists
    .filter(({ name }) => normalizeText(name).includes(words))
    .sort((a, b) => place(a) - place(b) || compareTexts(a.name, b.name))
    .map((playlist) => ({
      playlist,
      state: playlistMembership(playlist.trackIds, trackIds),
      lockedReason: playlistLockReason(playlist),
    }));
  // The count is taken before filtering, so a query that leaves few rows doesn't switch searchable
  // off.
  return {
    rows: all.filter(({ lockedReason }) => !lockedReason),
    locked: all.filter(({ lockedReason }) => lockedReason),
    searchable: playlists.length >= searchableFrom,
  };
}
