/*
 * Finds and reads music in folders that the listener picked in the browser. The picked folders are
 * stored as roots with their handles; a scan walks each root that may be read and gives every song
 * a ref of the form web:rootId/path. Handles found on the way are remembered by ref, so that
 * reading tags or making an address can go straight to the file, and without one the path in the
 * ref is walked again. Scans never ask for permission: only requestAccess does.
 */
import { changeKv, getKv } from '@/core/db';
import { readTagsFromFile } from '@/core/music';
import { randomBytes } from '@/core/text';
import { hasAudioName } from '../plan/skips';
import { refRoot } from '../refs';
import {
  type MusicAccess,
  type MusicScanner,
  noGaps,
  type ScannedSong,
  type ScanReport,
} from '../types';

const rootsKey = 'devicemusic:webRoots';
const mostSongs = 50_000;
const deepest = 12;
/** Each file is asked for its size; one after the other a large collection would take minutes. */
const looksAtOnce = 32;

/** Browsers ask for each folder by itself; types of the page's library lack these calls. */
interface FolderHandle extends FileSystemDirectoryHandle {
  queryPermission?(options: { mode: 'read' }): Promise<PermissionState>;
  requestPermission?(options: { mode: 'read' }): Promise<PermissionState>;
  values(): AsyncIterableIterator<FolderHandle | FileSystemFileHandle>;
}

type Picker = (options: { id: string; mode: 'read'; startIn: string }) => Promise<FolderHandle>;

interface WebRoot {
  id: string;
  name: string;
  handle: FolderHandle;
}

/**
 * Nothing stored yet counts as an empty list.
 */
const savedRoots = async () => (await getKv<WebRoot[]>(rootsKey))?.value ?? [];

async function permission({ handle }: WebRoot, ask = false): Promise<PermissionState> {
  try {
    // A browser without this call has no permission to ask about, so the folder counts as granted.
    // Without requestPermission the answer further down is 'denied' instead.
    const state = (await handle.queryPermission?.({ mode: 'read' })) ?? 'granted';
    if (state === 'granted' || !ask) return state;
    return (await handle.requestPermission?.({ mode: 'read' })) ?? 'denied';
  } catch {
    return 'denied';
  }
}

async function access(ask: boolean): Promise<MusicAccess> {
  const roots = await savedRoots();
  const states: PermissionState[] = [];
  for (const root of roots) states.push(await permission(root, ask));
  // One answer stands for all roots, and the worst one wins: 'granted' with 'prompt' gives
  // 'prompt', and one 'denied' outweighs both. No roots at all gives 'prompt', too.
  if (states.includes('denied')) return 'denied';
  return !states.length || states.includes('prompt') ? 'prompt' : 'granted';
}

/**
 * By ref, filled by scans and by open.
 */
const handles = new Map<string, FileSystemFileHandle>();
/**
 * The field "of" holds the time of change of the file that the address was made for.
 */
const urls = new Map<string, { url: string; of: number }>();

function forget(ref: string): void {
  const known = urls.get(ref);
  if (known) URL.revokeObjectURL(known.url);
  urls.delete(ref);
  handles.delete(ref);
}

async function scanFull(): Promise<ScanReport> {
  const report: ScanReport = { songs: [], gaps: noGaps(), unsupported: [] };
  for (const root of await savedRoots()) {
    const place = `web:${root.id}/`;
    if ((await permission(root)) === 'granted')
      await walk(report, root.handle, place, root.name, 0);
    else {
      // The whole root becomes a gap under its ref prefix, and its name goes to the list of places
      // that are missing.
      report.gaps.unreachable.push(place);
      report.gaps.missing.push(root.name);
    }
  }
  return report;
}

/** What can't be looked at counts as a gap: its songs are not gone. */
async function walk(
  report: ScanReport,
  folder: FolderHandle,
  place: string,
  label: string,
  depth: number,
): Promise<void> {
  const { songs, gaps } = report;
  let files: FileSystemFileHandle[] = [];
  const look = async () => {
    // The batch leaves the shared variable before the wait. Its order stays that of the results,
    // so index i still names the file that gave no song.
    const handles = files;
    files = [];
    const found = await Promise.all(
      handles.map((handle) => scanned(handle, place + handle.name, label)),
    );
    for (const [i, song] of found.entries()) {
      if (song) songs.push(song);
      else gaps.unreachable.push(`${place}${handles[i]?.name}`);
    }
  };
  try {
    for await (const entry of folder.values()) {
      // Files that still wait count towards the limit, so they are looked at before it is judged.
      // If some of them can't be read, there is room again and the walk goes on.
      if (songs.length + files.length >= mostSongs) await look();
      if (songs.length >= mostSongs) {
        gaps.unreachable.push(place);
        return;
      }
      if (entry.name.startsWith('.')) continue;
      if (entry.kind === 'directory') {
        // Waiting files go first: the songs stay in the order of the listing, and the walk inside
        // counts them towards the limit.
        await look();
        if (depth < deepest) {
          const [inside, name] = [`${place}${entry.name}/`, `${label}/${entry.name}`];
          await walk(report, entry, inside, name, depth + 1);
        }
      } else if (hasAudioName(entry.name)) {
        files.push(entry);
        if (files.length === looksAtOnce) await look();
      }
    }
    // The last batch is mostly smaller than 32 and would otherwise be left out.
    await look();
  } catch {
    // Songs listed before the failure stay in the report. Files that still waited are covered by
    // the gap for the whole folder.
    gaps.unreachable.push(place);
  }
}

async function scanned(
  handle: FileSystemFileHandle,
  ref: string,
  folder: string,
): Promise<ScannedSong | undefined> {
  try {
    const { name, size, type, lastModified } = await handle.getFile();
    handles.set(ref, handle);
    // The length of 0 is a placeholder: needsTags says that readTags has yet to fill in the rest.
    return {
      ref,
      folder,
      name,
      size,
      path: `${folder}/${name}`,
      mime: type || 'audio/mpeg',
      modifiedAt: lastModified,
      durationMs: 0,
      kind: 'music',
      needsTags: true,
    };
  } catch {
    return undefined;
  }
}

async function open(ref: string): Promise<File> {
  const known = handles.get(ref);
  if (known) return known.getFile();
  const root = (await savedRoots()).find(({ id }) => id === refRoot(ref));
  if (!root) throw new Error('This music folder is no longer added');
  if ((await permission(root)) !== 'granted') {
    throw new Error(
      'Allow Tembrel to open your music folder again (Library, Add music, Music folder)',
    );
  }
  // For the root "r", web:r/B/b.mp3 becomes "B" and "b.mp3": the last part is the file, and those
  // before it are folders to go through one by one.
  const folders = ref.slice(`web:${root.id}/`.length).split('/');
  const name = folders.pop() ?? '';
  let folder: FileSystemDirectoryHandle = root.handle;
  for (const part of folders) folder = await folder.getDirectoryHandle(part);
  const handle = await folder.getFileHandle(name);
  handles.set(ref, handle);
  return handle.getFile();
}

/**
 * Eight characters from 0-9 and a-z: a byte of 46 leaves 10, which is "a". None of them is a slash
 * or a colon, so a ref can be split again.
 */
const rootId = () => Array.from(randomBytes(8), (byte) => (byte % 36).toString(36)).join('');

const asRoot = ({ id, name }: WebRoot) => ({ id, label: name });

/** Folders that the listener picked in a browser that hands them out. */
export const webScanner: MusicScanner = {
  platform: 'web',
  access: () => access(false),
  requestAccess: () => access(true),
  scan: async () => (await scanFull()).songs,
  scanFull,
  async readTags(song) {
    const tags = await readTagsFromFile(await open(song.ref));
    return { ...song, ...tags, needsTags: false };
  },
  async url(ref) {
    const file = await open(ref);
    const known = urls.get(ref);
    // An address leads to the file as it was, and to nothing once that has changed.
    if (known?.of === file.lastModified) return known.url;
    if (known) URL.revokeObjectURL(known.url);
    const url = URL.createObjectURL(file);
    urls.set(ref, { url, of: file.lastModified });
    return url;
  },
  forget,
  roots: async () => (await savedRoots()).map(asRoot),
  async addRoot() {
    const pick = (globalThis as { showDirectoryPicker?: Picker }).showDirectoryPicker;
    if (!pick) return undefined;
    let handle: FolderHandle;
    try {
      handle = await pick({ id: 'tembrel-music', mode: 'read', startIn: 'music' });
    } catch (error) {
      // Closing the picker without a choice is no failure.
      if ((error as Error).name === 'AbortError') return undefined;
      throw error;
    }
    // A folder picked twice keeps its first id. A second one would list the same files again under
    // other refs.
    for (const root of await savedRoots())
      if (await root.handle.isSameEntry(handle)) return asRoot(root);
    const added: WebRoot = { id: rootId(), name: handle.name, handle };
    await changeKv<WebRoot[]>(rootsKey, (roots = []) => [...roots, added]);
    return asRoot(added);
  },
  async removeRoot(id) {
    await changeKv<WebRoot[]>(rootsKey, (roots = []) => roots.filter((root) => root.id !== id));
    // Every ref with an address has a handle as well, since url goes through open, so these keys
    // are enough to release both.
    for (const ref of [...handles.keys()]) if (ref.startsWith(`web:${id}/`)) forget(ref);
  },
};
