/*
 * Chooses the sheet for the dialog in the store and keeps the last one rendered after closing,
 * with open set to false, so it can leave with its content in place.
 */
import { useState } from 'react';
import { type LibraryDialog, libraryDialogStore } from '@/stores';
import { MusicFoldersDialog } from '../slots';
import { AddStreamSheet } from './addStreamSheet';
import { AddToPlaylistSheet } from './addToPlaylistSheet';
import { LibraryConfirmSheet } from './libraryConfirmSheet';
import { PlaylistSheet } from './playlistSheet';

/** The open dialog; after it was closed, the same one on its way out. */
export function LibraryDialogs() {
  const { dialog } = libraryDialogStore();
  const [last, setLast] = useState({ dialog, opened: 0 });
  // Set during render, which makes React render again at once with the new dialog. The second pass
  // finds both equal and stops. Closing changes nothing here; the next dialog raises opened, say
  // from 0 to 1, and the new key remounts the sheet.
  if (dialog && dialog !== last.dialog) setLast({ dialog, opened: last.opened + 1 });
  return (
    last.dialog && (
      // Each opening starts with empty fields.
      <DialogSheet key={last.opened} dialog={last.dialog} open={last.dialog === dialog} />
    )
  );
}

/**
 * The kind narrows the type, so each sheet gets the fields of its own dialog. A new kind needs a
 * case here to show up.
 */
function DialogSheet({ dialog, open }: { dialog: LibraryDialog; open: boolean }) {
  switch (dialog.kind) {
    case 'addToPlaylist':
      return <AddToPlaylistSheet open={open} tracks={dialog.tracks} />;
    case 'playlist':
      return <PlaylistSheet open={open} dialog={dialog} />;
    case 'stream':
      return <AddStreamSheet open={open} />;
    case 'device':
      return <MusicFoldersDialog open={open} />;
    case 'confirm':
      return <LibraryConfirmSheet open={open} dialog={dialog} />;
  }
}
