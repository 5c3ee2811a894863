import { abortable } from '@/core/flow';
import { parseRemoteRef } from '@/core/music';
import { concatBytes } from '@/core/text';
import type { LinkOpener } from '../links/deviceLinks';

/** The beginning of a song, read before its turn. */
export interface SongStart {
  total: number;
  mime: string;
  bytes: Uint8Array<ArrayBuffer>;
}

interface Entry {
  stop: AbortController;
  start: Promise<SongStart | undefined>;
  /** The other device is sending. */
  coming: boolean;
  over: boolean;
}

const startBytes = 524_288;

/** Reads the beginnings of songs on other devices ahead, so that they start at once. */
export class ReadAhead {
  private readonly links: LinkOpener;
  private readonly entries = new Map<string, Entry>();

  constructor(links: LinkOpener) {
    this.links = links;
  }

  prefetch(ref: string, size = startBytes): void {
    const at = parseRemoteRef(ref);
    if (!at || this.entries.has(ref)) return;
    const stop = new AbortController();
    const onHead = () => {
      entry.coming = true;
    };
    const start = readSongStart(this.links, { ...at, size, signal: stop.signal, onHead });
    const entry: Entry = { stop, start, coming: false, over: false };
    this.entries.set(ref, entry);
    void start.then((read) => {
      entry.over = true;
      if (!read && this.entries.get(ref) === entry) this.entries.delete(ref);
    });
  }

  /** What was read ahead, when it covers the byte; one that has not begun to come is no help. */
  async take(ref: string, at: number, signal: AbortSignal): Promise<SongStart | undefined> {
    const entry = this.entries.get(ref);
    if (!entry || !(entry.coming || entry.over)) return undefined;
    const start = await abortable(entry.start, signal).catch(() => undefined);
    return start && at < start.bytes.length && at < start.total ? start : undefined;
  }

  drop(ref: string): void {
    this.entries.get(ref)?.stop.abort();
    this.entries.delete(ref);
  }

  keepOnly(refs: readonly (string | undefined)[]): void {
    for (const ref of [...this.entries.keys()]) if (!refs.includes(ref)) this.drop(ref);
  }
}

/** Gives nothing on any failure: the song is then read when its turn comes. */
async function readSongStart(
  links: LinkOpener,
  song: {
    deviceId: string;
    songId: string;
    size: number;
    signal: AbortSignal;
    onHead: () => void;
  },
): Promise<SongStart | undefined> {
  const { signal, size } = song;
  const link = await links.open(song.deviceId).catch(() => undefined);
  if (!link || signal.aborted) return undefined;
  return new Promise((resolve) => {
    const parts: Uint8Array[] = [];
    let head: { total: number; mime: string; length: number } | undefined;
    // All of it fits the window, so it needs no credit.
    const range = { song: song.songId, start: 0, end: size - 1, window: size };
    const reading = link.read(range, {
      head({ total, mime, start, end }) {
        head = { total, mime, length: end - start + 1 };
        song.onHead();
      },
      data: (bytes) => void parts.push(bytes.slice()),
      end() {
        const bytes = concatBytes(...parts);
        resolve(head?.length === bytes.length ? { ...head, bytes } : undefined);
      },
      error: () => resolve(undefined),
    });
    signal.addEventListener('abort', () => {
      reading.cancel();
      resolve(undefined);
    });
  });
}
