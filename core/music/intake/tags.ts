import type { IAudioMetadata, IOptions, IPicture } from 'music-metadata';
import { titleFromFileName } from '@/core/text';
import { variousArtists } from '../library/albums';
import { unknownAlbum, unknownArtist } from '../library/unknown';
import { mpegLength } from './mpegLength';

export interface SongTags {
  title: string;
  artist: string;
  album: string;
  albumArtist?: string;
  year?: number;
  genre?: string;
  trackNo?: number;
  discNo?: number;
  /** 0 when no length was found. */
  durationMs: number;
  picture?: { data: Uint8Array<ArrayBuffer>; mime: string };
}

/** The whole file that some first bytes belong to. */
interface WholeFile {
  name: string;
  mime?: string;
  size: number;
}

type TagReader = typeof import('music-metadata');

const options: IOptions = { duration: true, skipPostHeaders: true };
const elementLimitMs = 8000;
/** Two files are read at a time. */
const memoryBytes = 200 * 1024 * 1024;

/**
 * A file without readable tags is named after itself. One in which neither the reader nor the
 * browser finds any sound is no song.
 */
export async function readTagsFromFile(file: File): Promise<SongTags> {
  // Their length is counted frame by frame or stands at the end, and every step into a file is slow.
  const inMemory = /\.(mp3|aac|og[ga]|opus)$/i.test(file.name) && file.size <= memoryBytes;
  const facts = await parse(file.name, async (reader) =>
    inMemory
      ? reader.parseBuffer(
          new Uint8Array(await file.arrayBuffer()),
          { path: file.name, mimeType: file.type, size: file.size },
          options,
        )
      : reader.parseBlob(file, options),
  );
  const tags = songTags(file.name, facts);
  if (tags.durationMs) return tags;
  const url = URL.createObjectURL(file);
  const durationMs = file.size ? await elementLength(url) : undefined;
  URL.revokeObjectURL(url);
  if (durationMs === undefined) throw new Error(`${file.name} could not be read`);
  return { ...tags, durationMs };
}

/** From a file's first bytes; `url` opens the whole of it, where its head does not tell the length. */
export async function readTagsFromBytes(
  bytes: Uint8Array,
  file: WholeFile,
  url: string,
): Promise<SongTags> {
  const { name: path, mime: mimeType, size } = file;
  const facts = await parse(path, (reader) =>
    reader.parseBuffer(bytes, { path, mimeType, size }, options),
  );
  const tags = songTags(path, facts);
  const isPart = bytes.length < size;
  const fromHead = isPart ? mpegLength(bytes, facts?.format ?? {}, size) : undefined;
  if (fromHead) return { ...tags, durationMs: fromHead };
  if (tags.durationMs && !(isPart && needsWholeFile(file, facts))) return tags;
  return { ...tags, durationMs: (await elementLength(url)) || tags.durationMs };
}

async function parse(
  name: string,
  read: (reader: TagReader) => Promise<IAudioMetadata>,
): Promise<IAudioMetadata | undefined> {
  try {
    const facts = await read(await import('music-metadata'));
    // Of bytes in memory the reader takes anything for what their name says.
    const { container, tagTypes } = facts.format;
    return container || tagTypes?.length ? facts : undefined;
  } catch (error) {
    console.warn('[tembrel] could not read tags of', name, error);
    return undefined;
  }
}

/** Of these the length is written at the end, or counted from the size of what is there. */
const needsWholeFile = ({ name, mime = '' }: WholeFile, facts?: IAudioMetadata): boolean =>
  /wav|aiff|ogg|opus|vorbis/i.test(facts?.format.container ?? '') ||
  /\.(wave?|aiff?|og[ga]|opus)$/i.test(name) ||
  /audio\/(x-)?(wave?|aiff|ogg|opus)/.test(mime);

function songTags(fileName: string, facts?: IAudioMetadata): SongTags {
  const { common, format } = facts ?? {};
  const albumArtist =
    text(common?.albumartist) ?? (common?.compilation ? variousArtists : undefined);
  return {
    title: text(common?.title) ?? titleFromFileName(fileName),
    artist:
      text(common?.artist) ?? text(common?.artists) ?? text(common?.albumartist) ?? unknownArtist,
    album: text(common?.album) ?? unknownAlbum,
    albumArtist,
    year: common?.year && common.year > 0 ? common.year : undefined,
    genre: text(common?.genre),
    trackNo: common?.track.no ?? undefined,
    discNo: common?.disk.no ?? undefined,
    durationMs: Math.round((format?.duration ?? 0) * 1000) || 0,
    picture: frontCover(common?.picture),
  };
}

function text(tag: string | readonly string[] | undefined): string | undefined {
  const first = typeof tag === 'string' ? tag : tag?.[0];
  return first?.trim() || undefined;
}

function frontCover(pictures: readonly IPicture[] = []): SongTags['picture'] {
  const picture = pictures.find(({ type }) => /front/i.test(type ?? '')) ?? pictures[0];
  if (!picture?.data.length) return undefined;
  const kind = /png|webp|gif/i.exec(picture.format)?.[0].toLowerCase() ?? 'jpeg';
  return { data: new Uint8Array(picture.data), mime: `image/${kind}` };
}

/** What the browser makes of the file: 0 where it does not answer, nothing where it can't play it. */
function elementLength(url: string): Promise<number | undefined> {
  if (typeof Audio === 'undefined') return Promise.resolve(0);
  const audio = new Audio();
  audio.preload = 'metadata';
  return new Promise<number | undefined>((resolve) => {
    const timer = setTimeout(resolve, elementLimitMs, 0);
    const finish = (ms: number | undefined) => {
      clearTimeout(timer);
      resolve(ms);
    };
    audio.onloadedmetadata = () =>
      finish(Number.isFinite(audio.duration) ? Math.round(audio.duration * 1000) : 0);
    audio.onerror = () => finish(undefined);
    audio.src = url;
  }).finally(() => {
    audio.removeAttribute('src');
    audio.load();
  });
}
