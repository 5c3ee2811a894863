/*
 * Turns what a listener picks or drops into a flat list of files with their paths, and sorts such
 * a list into audio, playlists and a count of the rest. A drop is walked folder by folder through
 * the browser's entries, or read as a plain file list where there are none. Both ways end in the
 * same items.
 */
import { audioExtensions, fileExtension, playlistExtensions } from '@/core/text';

/** A picked or dropped file, with its path inside the folder it came in. */
export interface ImportItem {
  file: File;
  path?: string;
}

export const audioAccept = ['audio/*', ...audioExtensions.map((one) => `.${one}`)].join(',');
export const playlistAccept = '.m3u,.m3u8,.pls,audio/x-mpegurl,audio/mpegurl,audio/x-scpls';

/** For files that come without a type. */
export const importMimeTypes: Readonly<Record<string, string>> = {
  mp3: 'audio/mpeg',
  m4a: 'audio/mp4',
  m4b: 'audio/mp4',
  mp4: 'audio/mp4',
  aac: 'audio/aac',
  ogg: 'audio/ogg',
  oga: 'audio/ogg',
  opus: 'audio/ogg',
  flac: 'audio/flac',
  wav: 'audio/wav',
  wave: 'audio/wav',
  webm: 'audio/webm',
  weba: 'audio/webm',
  aif: 'audio/aiff',
  aiff: 'audio/aiff',
  caf: 'audio/x-caf',
};

const isOneOf = (extensions: readonly string[], name: string) =>
  extensions.includes(fileExtension(name));

function kindOf({ name, type }: File): 'audio' | 'playlists' | undefined {
  // This comes before the type is looked at, so a hidden `._song.mp3` is ignored even if the
  // browser calls it audio.
  if (name.startsWith('.')) return undefined;
  if (isOneOf(playlistExtensions, name)) return 'playlists';
  // Playlists may carry types such as `audio/x-mpegurl`, so the prefix alone does not prove sound.
  const isAudio = type.startsWith('audio/') && !type.includes('mpegurl');
  return isAudio || isOneOf(audioExtensions, name) ? 'audio' : undefined;
}

export function sortImportFiles<T extends ImportItem>(
  items: readonly T[],
): { audio: T[]; playlists: T[]; ignored: number } {
  const sorted = { audio: [] as T[], playlists: [] as T[], ignored: 0 };
  for (const item of items) {
    const kind = kindOf(item.file);
    if (kind) sorted[kind].push(item);
    else sorted.ignored++;
  }
  return sorted;
}

export const filesWithPaths = (files: Iterable<File>): ImportItem[] =>
  Array.from(files, (file) =>
    file.webkitRelativePath ? { file, path: file.webkitRelativePath } : { file },
  );

/** iPhones and iPads know the property, but pick single files. */
export const canPickFolders = (): boolean =>
  typeof document !== 'undefined' &&
  'webkitdirectory' in document.createElement('input') &&
  !/iPhone|iPad|iPod/.test(navigator.userAgent);

/**
 * What was dropped itself has depth 0. Files at depth 12 are still taken, but folders there are
 * not opened.
 */
const maxDepth = 12;

/** Call it inside the drop event: afterwards the browser takes the entries away. */
export async function droppedFiles(data: DataTransfer): Promise<ImportItem[]> {
  // All entries are taken before the first wait. An item that gives no entry becomes an empty
  // list, which `flatMap` drops.
  const entries = Array.from(data.items ?? [])
    .filter(({ kind }) => kind === 'file')
    .flatMap((item) => item.webkitGetAsEntry?.() ?? []);
  return entries.length ? filesIn(entries, 0) : filesWithPaths(data.files ?? []);
}

async function filesIn(entries: readonly FileSystemEntry[], depth: number): Promise<ImportItem[]> {
  const found: ImportItem[] = [];
  for (const entry of entries)
    if (isFile(entry)) {
      // `done` holds resolve and reject, in the order in which `file` takes its two callbacks. A
      // file that can't be opened is skipped, and the walk goes on.
      const file = await new Promise<File>((...done) => entry.file(...done)).catch(() => undefined);
      if (file) found.push({ file, path: entry.fullPath.replace(/^\//, '') });
    } else if (isFolder(entry) && depth < maxDepth)
      for (const item of await filesIn(await children(entry), depth + 1)) found.push(item);
  return found;
}

const isFile = (entry: FileSystemEntry): entry is FileSystemFileEntry => entry.isFile;
const isFolder = (entry: FileSystemEntry): entry is FileSystemDirectoryEntry => entry.isDirectory;

/** A folder gives its entries in batches, the last of which is empty. */
async function children(folder: FileSystemDirectoryEntry): Promise<FileSystemEntry[]> {
  // One reader serves the whole loop, for it goes on where its last batch ended. A new one would
  // start at the first entry again.
  const reader = folder.createReader();
  const all: FileSystemEntry[] = [];
  for (;;) {
    // A failed read counts as the empty last batch, so the entries found until then are kept.
    const batch = await new Promise<FileSystemEntry[]>((...done) =>
      reader.readEntries(...done),
    ).catch(() => []);
    if (!batch.length) return all;
    all.push(...batch);
  }
}
