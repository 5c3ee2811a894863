/*
 * Reads one song to the end through the given reader, gathers its pieces into a blob and hands out
 * an object URL for it. A request first looks among the finished addresses, then joins a read of
 * the same ref under way, and only then starts one; reads of other songs are stopped before that.
 * A finished read leaves the running map and its address enters the kept map, where older ones are
 * revoked and dropped.
 */
import { abortable } from '@/core/flow';
import { CodedError } from '../codedError';
import type { SongReader } from './types';

/** What a browser can reasonably hold of one song. */
export const maxWholeSongBytes = 209_715_200;

/**
 * Counts the song just read too: with a current and a previous song that must stay, one place is
 * left for the new one.
 */
const maxKept = 3;

/** Its code is that of the read, or "aborted" or "too_big". */
export class WholeSongError extends CodedError {}

interface Download {
  stop: AbortController;
  address: Promise<string>;
}

const stopped = () => new WholeSongError('aborted', 'Stopped');

/** Songs read whole, for browsers that can't stream them from another device. */
export class WholeSongs {
  private readonly read: SongReader;
  /** Songs that must stay: the current and the previous one. */
  private readonly needed: () => readonly (string | undefined)[];
  /** Object addresses, the one used last at the end. */
  private readonly kept = new Map<string, string>();
  private readonly running = new Map<string, Download>();

  constructor(read: SongReader, needed: () => readonly (string | undefined)[]) {
    this.read = read;
    this.needed = needed;
  }

  /** The address of the whole song. Rejects with a `WholeSongError`. */
  async download(
    ref: string,
    { signal, maxBytes = maxWholeSongBytes }: { signal?: AbortSignal; maxBytes?: number } = {},
  ): Promise<string> {
    if (signal?.aborted) throw stopped();
    const known = this.kept.get(ref);
    if (known) {
      // Taken out and set again to move it to the end, since a Map keeps insertion order and
      // `keep` drops from the front.
      this.kept.delete(ref);
      this.kept.set(ref, known);
      return known;
    }
    this.stopAllBut([ref]);
    // A joined read keeps the byte limit of the caller that started it.
    const download = this.running.get(ref) ?? this.start(ref, maxBytes);
    signal?.addEventListener('abort', () => download.stop.abort());
    return abortable(download.address, signal).catch((error) => {
      throw signal?.aborted ? stopped() : error;
    });
  }

  stopAllBut(refs: readonly (string | undefined)[]): void {
    for (const [ref, { stop }] of [...this.running]) {
      if (refs.includes(ref)) continue;
      this.running.delete(ref);
      stop.abort();
    }
  }

  clear(): void {
    this.stopAllBut([]);
    for (const address of this.kept.values()) URL.revokeObjectURL(address);
    this.kept.clear();
  }

  private start(ref: string, maxBytes: number): Download {
    const stop = new AbortController();
    const address = this.fetch(ref, maxBytes, stop).then((blob) => this.keep(ref, blob));
    const download = { stop, address };
    const forget = () => {
      // After a stop, the same ref may already have a new read, which the late end of the old one
      // must not remove.
      if (this.running.get(ref) === download) this.running.delete(ref);
    };
    stop.signal.addEventListener('abort', forget);
    address.then(forget, forget);
    this.running.set(ref, download);
    return download;
  }

  private async fetch(ref: string, maxBytes: number, stop: AbortController): Promise<Blob> {
    const { signal } = stop;
    const parts: Uint8Array<ArrayBuffer>[] = [];
    let type = 'application/octet-stream';
    let bytes = 0;
    let failure: WholeSongError | undefined;
    const measure = (size: number) => {
      if (size <= maxBytes) return;
      // The usual limit gives 209,715,200 / 1,048,576 = 200 MB in the message. A song of exactly
      // `maxBytes` still passes.
      const limit = Math.round(maxBytes / 1_048_576);
      failure = new WholeSongError('too_big', `The song is bigger than ${limit} MB`);
      stop.abort();
    };
    const request = { req: `blob-${Date.now()}`, song: ref, start: 0 };
    const answer = {
      head({ total, mime }: { total: number; mime: string }) {
        type = mime || type;
        measure(total);
      },
      chunk(piece: Uint8Array<ArrayBuffer>) {
        parts.push(piece);
        bytes += piece.length;
        measure(bytes);
      },
      end() {},
      fail(code: string, message: string) {
        failure ??= new WholeSongError(code, message);
      },
    };
    await abortable(this.read(request, answer, signal), signal).catch(() => {});
    // Checked before the signal, because a song that is too big aborts it too and would otherwise
    // come out as "aborted".
    if (failure) throw failure;
    if (signal.aborted) throw stopped();
    return new Blob(parts, { type });
  }

  private keep(ref: string, blob: Blob): string {
    const address = URL.createObjectURL(blob);
    this.kept.set(ref, address);
    for (const [old, oldAddress] of [...this.kept]) {
      // With a, b and c kept and d new, the size is 4: a goes, or b if a is needed, and at 3 the
      // loop ends. More stay if the needed ones leave nothing to drop.
      if (this.kept.size <= maxKept) break;
      if (old === ref || this.needed().includes(old)) continue;
      URL.revokeObjectURL(oldAddress);
      this.kept.delete(old);
    }
    return address;
  }
}
