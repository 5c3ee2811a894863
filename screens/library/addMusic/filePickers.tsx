/*
 * Opens the browser's file dialogs through hidden input fields and hands what was picked to the
 * importers. Refs, fields and functions are made together as one object; the pick functions click
 * the fields through the refs, so they do nothing until `inputs` is rendered.
 */
import { type ChangeEvent, createRef, type ReactNode, useState } from 'react';
import { audioAccept, canPickFolders, filesWithPaths, playlistAccept } from '@/core/music';
import { importFiles, importPlaylistFiles } from './importFiles';

export interface FilePickers {
  /** The unseen fields behind the pickers; the screen puts them into its page. */
  inputs: ReactNode;
  pickFiles(): void;
  pickFolder(): void;
  pickPlaylist(): void;
  canPickFolder: boolean;
}

/**
 * The function itself goes to useState, so the object from the first render is kept. Made anew on
 * each render, the refs would change under the mounted fields.
 */
export const useFilePickers = (): FilePickers => useState(filePickers)[0];

function filePickers(): FilePickers {
  const songs = createRef<HTMLInputElement>();
  const folder = createRef<HTMLInputElement>();
  const playlists = createRef<HTMLInputElement>();
  const importPicked = (files: File[]) => importFiles(filesWithPaths(files));
  return {
    inputs: (
      <>
        <input ref={songs} accept={audioAccept} {...picker(importPicked)} />
        <input ref={folder} webkitdirectory="" {...picker(importPicked)} />
        <input ref={playlists} accept={playlistAccept} {...picker(importPlaylistFiles)} />
      </>
    ),
    // Browsers open the dialog only shortly after a press by the user; a long wait ahead of this
    // click could lose that.
    pickFiles: () => songs.current?.click(),
    pickFolder: () => folder.current?.click(),
    pickPlaylist: () => playlists.current?.click(),
    canPickFolder: canPickFolders(),
  };
}

const picker = (onPick: (files: File[]) => Promise<void>) => ({
  type: 'file',
  multiple: true,
  hidden: true,
  onChange({ currentTarget }: ChangeEvent<HTMLInputElement>) {
    // Copied first, since clearing the value below also empties the field's selection.
    const files = [...(currentTarget.files ?? [])];
    // So that the same files can be picked again.
    currentTarget.value = '';
    void onPick(files);
  },
});
