import { useState } from 'react';
import { runAction } from '@/components';
import type { PlaylistRecord } from '@/core/db';
import { movePlaylistEntry, removePlaylistEntry } from '@/core/music';

interface Edits {
  /** The entries as the listener left them, shown until the stored ones follow. */
  trackIds: readonly string[];
  /** The playlist as it was when they were last looked at. */
  seen: PlaylistRecord;
  /** Edits that are still being stored. */
  running: number;
}

export interface EntryEdits {
  trackIds: readonly string[];
  move(from: number, to: number): void;
  remove(index: number): void;
}

/** Moves and removes a playlist's entries; the list shows it at once, not when it is stored. */
export function useEntryEdits(playlist: PlaylistRecord): EntryEdits {
  const [edits, setEdits] = useState<Edits>();
  const { id } = playlist;
  const trackIds = edits?.trackIds ?? playlist.trackIds;

  // Once nothing is on its way any more, the next record says how things stand.
  if (edits && edits.seen !== playlist) {
    setEdits(edits.running ? { ...edits, seen: playlist } : undefined);
  }

  async function edit(edited: readonly string[], store: () => Promise<void>): Promise<void> {
    setEdits((before) => ({
      trackIds: edited,
      seen: playlist,
      running: (before?.running ?? 0) + 1,
    }));
    const stored = await runAction(store);
    setEdits((now) => (stored && now ? { ...now, running: now.running - 1 } : undefined));
  }

  return {
    trackIds,
    move(from, to) {
      const moved = trackIds[from];
      if (moved === undefined) return;
      void edit(trackIds.toSpliced(from, 1).toSpliced(to, 0, moved), () =>
        movePlaylistEntry(id, from, to),
      );
    },
    remove(index) {
      void edit(trackIds.toSpliced(index, 1), () =>
        removePlaylistEntry(id, index, trackIds[index]),
      );
    },
  };
}
