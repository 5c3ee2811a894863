import { fileExtension } from '@/core/text';

export const headBytes = 131_072;
const mostBytes = 4_194_304;
const usualBytes = 1_048_576;
const soundAfterTags = 65_536;

const textAt = (bytes: Uint8Array, at: number, length: number) =>
  String.fromCharCode(...bytes.subarray(at, at + length));

/** How many bytes of a file hold its tags, judged by its first ones. */
export function tagBytesNeeded(name: string, head: Uint8Array, size: number): number {
  const needed = needs(fileExtension(name), head);
  return Math.max(head.length, Math.min(needed, mostBytes, size || head.length));
}

function needs(extension: string, head: Uint8Array): number {
  if (extension === 'mp3' || extension === 'aac') {
    if (head.length < 10 || textAt(head, 0, 3) !== 'ID3') return headBytes;
    const [flags = 0, ...parts] = head.subarray(5, 10);
    const tag = parts.reduce((sum, byte) => sum * 128 + (byte & 0x7f), 0);
    return 10 + tag + (flags & 0x10 ? 10 : 0) + soundAfterTags;
  }
  return extension === 'flac' ? flacNeeds(head) : usualBytes;
}

const flacBlocks = 64;

function flacNeeds(head: Uint8Array): number {
  if (textAt(head, 0, 4) !== 'fLaC') return usualBytes;
  let at = 4;
  for (let block = 0; block < flacBlocks; block++) {
    if (at + 4 > head.length) return Math.max(usualBytes, at + soundAfterTags);
    const [kind = 0, high = 0, middle = 0, low = 0] = head.subarray(at, at + 4);
    at += 4 + high * 65_536 + middle * 256 + low;
    if (kind & 0x80) return at + 16_384;
  }
  return usualBytes;
}

export interface Atom {
  type: string;
  start: number;
  size: number;
}

/** The top-level part of an MP4 file that begins at an offset, from its first 16 bytes. */
function atomAt(header: Uint8Array, start: number, fileSize: number): Atom | undefined {
  if (header.length < 8) return undefined;
  const view = new DataView(header.buffer, header.byteOffset, header.byteLength);
  const short = view.getUint32(0);
  const long = short === 1 && header.length >= 16 ? Number(view.getBigUint64(8)) : short;
  const size = long === 0 ? fileSize - start : long;
  return size < 8 ? undefined : { type: textAt(header, 4, 4), start, size };
}

type Read = (first: number, last: number) => Promise<Uint8Array>;

/**
 * The beginning and the index of an MP4 file: most programs write the index, with the tags in it,
 * behind the sound. Nothing where there is none of a likely size.
 */
export async function mp4TagBytes(
  head: Uint8Array,
  size: number,
  read: Read,
): Promise<Uint8Array[] | undefined> {
  const parts: Uint8Array[] = [];
  let at = 0;
  for (let count = 0; at < size && count < flacBlocks; count++) {
    const header =
      at + 16 <= head.length
        ? head.subarray(at, at + 16)
        : await read(at, Math.min(size, at + 16) - 1);
    const atom = atomAt(header, at, size);
    if (!atom) return undefined;
    if (atom.type === 'ftyp' || atom.type === 'moov') {
      if (atom.size > mostBytes) return undefined;
      const end = at + atom.size;
      parts.push(end <= head.length ? head.subarray(at, end) : await read(at, end - 1));
      if (atom.type === 'moov') return parts;
    }
    at += atom.size;
  }
  return undefined;
}
