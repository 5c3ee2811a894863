/*
 * Lets a screen ask for a dialog without drawing it: libraryDialogs puts a request into the store,
 * and its kind tells which data comes with it. A new request replaces the one before, and closing
 * does not bring that one back.
 */
import type { PlaylistRecord, Track } from '@/core/db';
import { createStore } from '@/core/flow';

export interface ConfirmOptions {
  title: string;
  description?: string;
  /** The button's text. */
  confirm: string;
  danger?: boolean;
  onConfirm(): unknown;
}

export type LibraryDialog =
  | { kind: 'addToPlaylist'; tracks: readonly Track[] }
  | { kind: 'playlist'; tracks?: readonly Track[]; edit?: PlaylistRecord }
  | { kind: 'stream' }
  | { kind: 'device' }
  | ({ kind: 'confirm' } & ConfirmOptions);

/** The one dialog of the library that is open, from whatever screen it was asked for. */
export const libraryDialogStore = createStore<{ dialog?: LibraryDialog }>(() => ({}));

const open = (dialog?: LibraryDialog) => libraryDialogStore.setState({ dialog }, true);

export const libraryDialogs = {
  addToPlaylist: (tracks: readonly Track[]): void => open({ kind: 'addToPlaylist', tracks }),
  // Shares its kind with editPlaylist; a playlist in edit is what tells changing from creating.
  newPlaylist: (tracks?: readonly Track[]): void => open({ kind: 'playlist', tracks }),
  editPlaylist: (edit: PlaylistRecord): void => open({ kind: 'playlist', edit }),
  addStream: (): void => open({ kind: 'stream' }),
  deviceMusic: (): void => open({ kind: 'device' }),
  confirm: (options: ConfirmOptions): void => open({ kind: 'confirm', ...options }),
  close: (): void => open(),
  // Reads the store once without subscribing, so a component that calls it is not rendered again
  // when the dialog changes.
  current: (): LibraryDialog['kind'] | undefined => libraryDialogStore.getState().dialog?.kind,
};
