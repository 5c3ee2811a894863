/*
 * Opens a song of this device, from a stored blob or from an address that serves a file, and gives
 * both the same shape: a total, a type and a generator of pieces. byteRange checks a wanted range
 * against a total, and pieces then yields exactly the bytes of a range or throws. Failures are
 * ServeErrors, whose codes tell a missing file, a bad range, a slow folder and a broken read
 * apart.
 */
import type { Track } from '@/core/db';
import { withFallback } from '@/core/flow';
import { errorMessage } from '@/core/text';
import { ServeError } from '../serveError';

export interface ByteRange {
  start: number;
  /** The last byte. */
  end: number;
}

/** A song of this device, opened to be sent. */
export interface OpenSong {
  total: number;
  mime: string;
  pieces(range: ByteRange): AsyncGenerator<Uint8Array>;
}

const unknownType = 'application/octet-stream';

const endedEarly = () => new ServeError('read_failed', 'The file ended early');

export const missingFile = () =>
  new ServeError('not_found', 'The file is not on this device any more');

/**
 * Both ends are inclusive. With a total of 1000, 900 to 2000 becomes 900 to 999, while a start of
 * 1000 is refused. An empty file has no valid range, and the negated test also refuses a total
 * that is NaN.
 */
export function byteRange(total: number, start: number, end?: number): ByteRange {
  if (!(total > 0) || start >= total || (end !== undefined && end < start)) throw badRange();
  return { start, end: Math.min(end ?? total - 1, total - 1) };
}

const badRange = () => new ServeError('bad_range', 'That part of the file does not exist');

export function openStored({ file }: Track, blob: Blob): OpenSong {
  return {
    total: blob.size,
    mime: file?.mime || blob.type || unknownType,
    async *pieces({ start, end }) {
      // The browser reads a little ahead of what is taken, which slice after slice would not.
      const reader = blob
        .slice(start, end + 1)
        .stream()
        .getReader();
      try {
        // Since the end is inclusive, 100 to 199 counts down from 100 bytes. A stream that runs
        // dry before 0 throws, so a short song does not pass for a whole one.
        for (let left = end - start + 1; left > 0; ) {
          const { value } = await reader.read();
          if (!value) throw endedEarly();
          left -= value.length;
          yield value;
        }
      } finally {
        // Runs as well when the consumer leaves its loop early, so the stream is not left open.
        void reader.cancel().catch(() => {});
      }
    },
  };
}

export interface FileLimits {
  fileStartMs: number;
  fileReadMs: number;
}

/** Opens a song of a music folder at the address where this device's shell serves it. */
export async function openFile(
  { file }: Track,
  asked: { start: number; end?: number },
  load: (headers: HeadersInit) => Promise<Response>,
  { fileStartMs, fileReadMs }: FileLimits,
): Promise<OpenSong> {
  const answer = await withFallback(
    load({ Range: `bytes=${asked.start}-${asked.end ?? ''}` }).catch((error) => {
      const reason = errorMessage(error);
      throw new ServeError('read_failed', `The file could not be opened (${reason})`);
    }),
    fileStartMs,
    undefined,
  );
  if (!answer) throw tooSlow(fileStartMs, 'open');
  if (answer.status === 416) throw badRange();
  if (answer.status === 404) throw missingFile();
  if (!answer.ok || !answer.body) {
    throw new ServeError('read_failed', `The file could not be opened (${answer.status})`);
  }
  const { headers, body } = answer;
  // 'bytes 90000-999999/1000000' gives a first byte of 90000 and a total of 1000000. A total
  // written as * does not match, and the size known from the track is used then.
  const known = /^bytes (\d+)-\d+\/(\d+)$/.exec(headers.get('content-range') ?? '');
  const partial = answer.status === 206;
  const total = Number(partial ? known?.[2] : headers.get('content-length'));
  // Where the server sent the whole file, or does not say what part, it is known all the same.
  const from = partial ? Number(known?.[1] ?? asked.start) : 0;
  return {
    total: total > 0 ? total : (file?.size ?? 0),
    mime: file?.mime || headers.get('content-type') || unknownType,
    async *pieces({ start, end }) {
      // The response's body can be read once, so pieces serves one call here; a stored blob is
      // sliced anew at each call.
      const reader = body.getReader();
      // Asked for 100000 where the answer begins at 90000, this is 10000. A first read of 4000
      // bytes then yields nothing and leaves 6000 to skip.
      let skip = Math.max(0, start - from);
      let left = end - start + 1;
      try {
        while (left > 0) {
          // The limit holds for each read by itself, so a long song may take longer in total.
          const read = await withFallback(reader.read(), fileReadMs, undefined);
          if (!read) throw tooSlow(fileReadMs, 'read');
          if (!read.value) throw endedEarly();
          const piece = read.value.subarray(skip, skip + left);
          skip = Math.max(0, skip - read.value.length);
          left -= piece.length;
          if (piece.length > 0) yield piece;
        }
      } finally {
        void reader.cancel().catch(() => {});
      }
    },
  };
}

const tooSlow = (limitMs: number, what: 'open' | 'read') =>
  new ServeError(
    'read_timeout',
    `The music folder took more than ${Math.round(limitMs / 1000)} s to ${what} the file`,
  );
