/*
 * Lists the files of the listener's folders through the desktop bridge and reads their tags over
 * HTTP from the shell. A scan yields just names, sizes and times, so its songs are marked
 * `needsTags`, and `readTags` later fills in one song at a time. The ref "desktop:<root
 * id>/<path>" ties the two together: `scanned` makes it and `address` turns it into a URL.
 */
import { breather } from '@/core/flow';
import { importMimeTypes, readTagsFromBytes } from '@/core/music';
import {
  type DesktopFile,
  type DesktopFolder,
  type DesktopMusic,
  desktopBridge,
} from '@/core/platform';
import { concatBytes, fileExtension } from '@/core/text';
import { type MusicScanner, noGaps, type ScannedSong } from '../types';
import { headBytes, mp4TagBytes, tagBytesNeeded } from './tagBytes';

function music(): DesktopMusic {
  const bridge = desktopBridge?.music;
  if (!bridge) throw new Error('This version of the desktop app cannot open music folders');
  return bridge;
}

/**
 * "D:\Music\" gives "Music"; for "/" nothing is left, so the path itself is used.
 */
const lastPart = (path: string) =>
  path
    .replace(/[\\/]+$/, '')
    .split(/[\\/]/)
    .at(-1) || path;

/**
 * The label is the full path, the same text that `gaps.missing` holds; reports compare the two.
 */
const rootOf = ({ id, path }: DesktopFolder) => ({ id, label: path });

async function scanned(
  files: readonly DesktopFile[],
  folders: readonly DesktopFolder[],
): Promise<ScannedSong[]> {
  const names = new Map(folders.map(({ id, path }) => [id, lastPart(path)]));
  const breathe = breather();
  const songs: ScannedSong[] = [];
  for (const { folder: root, rel, size, modifiedAt } of files) {
    await breathe();
    const inside = rel.split('/');
    const name = inside.pop() ?? rel;
    // For a root at "/home/Music", "Dusk/a.mp3" lies in the folder "Music/Dusk".
    const folder = [names.get(root) ?? root, ...inside].join('/');
    songs.push({
      folder,
      name,
      size,
      modifiedAt,
      ref: `desktop:${root}/${rel}`,
      path: `${folder}/${name}`,
      mime: importMimeTypes[fileExtension(name)] ?? 'audio/mpeg',
      durationMs: 0,
      kind: 'music',
      needsTags: true,
    });
  }
  return songs;
}

/** The desktop shell serves the files, by ranges, at the page's own origin. */
function address(ref: string): string {
  // Each part is encoded by itself, so the slashes stay while a "#" or "?" in a name can't cut the
  // URL short.
  const path = ref.slice('desktop:'.length).split('/').map(encodeURIComponent).join('/');
  return `${location.origin}/_device/${path}`;
}

/**
 * `last` is included, as in HTTP: 0 to 99 are 100 bytes.
 */
async function range(url: string, first: number, last: number): Promise<Uint8Array> {
  const answer = await fetch(url, { headers: { Range: `bytes=${first}-${last}` } });
  if (!answer.ok) throw new Error(`could not read ${url}`);
  return new Uint8Array(await answer.arrayBuffer());
}

async function tagBytes({ name, size }: ScannedSong, url: string): Promise<Uint8Array> {
  const read = (first: number, last: number) => range(url, first, last);
  // An empty file is asked for its byte 0, since a range can't end at -1.
  const head = await read(0, Math.min(headBytes, Math.max(1, size)) - 1);
  if (/^(m4a|m4b|mp4)$/.test(fileExtension(name))) {
    // If this finds no parts, the general way below is tried.
    const parts = await mp4TagBytes(head, size || head.length, read);
    if (parts) return concatBytes(...parts);
  }
  const needed = tagBytesNeeded(name, head, size);
  // With 1,000 bytes at hand and 5,000 needed, just 1,000 to 4,999 are fetched and joined on.
  return needed > head.length ? concatBytes(head, await read(head.length, needed - 1)) : head;
}

/**
 * Access means having at least one folder; asking for it opens nothing and gives the same answer.
 */
const access = async () => ((await music().folders()).length ? 'granted' : 'prompt');

/** The folders that the listener added in the desktop app. */
export const desktopScanner: MusicScanner = {
  platform: 'desktop',
  access,
  requestAccess: access,
  async scan() {
    const [files, folders] = await Promise.all([music().scan(), music().folders()]);
    return scanned(files, folders);
  },
  async scanFull() {
    const report = await music().scanReport?.();
    // Without a report nothing is known of gaps, so none are given.
    if (!report) return { songs: await desktopScanner.scan(), gaps: noGaps(), unsupported: [] };
    const folders = await music().folders();
    const gaps = noGaps();
    for (const { folder, rel, file } of report.problems) {
      // A folder "A" becomes "desktop:r/A/", whose slash makes it cover what lies in it; a file
      // gets no slash and stands for itself. An empty `rel` is the whole root, "desktop:r/".
      gaps.unreachable.push(`desktop:${folder}/${rel ? rel + (file ? '' : '/') : ''}`);
      if (!rel) gaps.missing.push(folders.find(({ id }) => id === folder)?.path ?? folder);
    }
    return {
      songs: await scanned(report.files, folders),
      gaps,
      unsupported: report.unsupported ?? [],
    };
  },
  // Returns a new song and leaves the given one as it was. An error names the file and keeps its
  // cause.
  async readTags(song) {
    const url = address(song.ref);
    try {
      const tags = await readTagsFromBytes(await tagBytes(song, url), song, url);
      return { ...song, ...tags, needsTags: false };
    } catch (error) {
      throw new Error(`${song.name} could not be read`, { cause: error });
    }
  },
  url: async (ref) => address(ref),
  roots: async () => (await music().folders()).map(rootOf),
  async addRoot(path) {
    const folder = await music().addFolder(path);
    // Without a folder in the answer, that answer is passed on as it is.
    return folder && rootOf(folder);
  },
  removeRoot: (id) => music().removeFolder(id),
  async relocateRoot(id) {
    const { relocateFolder } = music();
    if (!relocateFolder) throw new Error('Update the Tembrel desktop app to move a music folder');
    const folder = await relocateFolder(id);
    return folder && rootOf(folder);
  },
  suggestedRoot: () => music().suggested(),
};
