/*
 * Connects a shell's player with a SongReader. A request event starts a read in ShellReads, whose
 * answers go back to the shell under the same req; consumed and cancel events find their read by
 * that req. The two bridges differ in how they talk to the shell: the desktop takes bytes
 * directly, while the phone takes base64 and can refuse a head or a chunk. Each gives undefined
 * where its shell is absent, and otherwise a function that takes the listeners off and aborts the
 * reads still running.
 */
import {
  base64Encode,
  type DesktopRemote,
  desktopRemote,
  plugin,
  type RemotePlugin,
} from '@/core/platform';
import { errorMessage } from '@/core/text';
import type { BridgeAnswer, BridgeRequest, SongReader } from './types';

/**
 * The listener for consumed bytes is left out because ShellReads holds it itself.
 */
type ShellAnswer = Omit<BridgeAnswer, 'onConsumed'>;

interface Reading {
  stop: AbortController;
  consumed?: (bytes: number) => void;
}

/** The reads that one shell's player has asked for. */
class ShellReads {
  private readonly read: SongReader;
  private readonly readings = new Map<string, Reading>();

  constructor(read: SongReader) {
    this.read = read;
  }

  async run(request: BridgeRequest, shell: (stop: () => void) => ShellAnswer): Promise<void> {
    const reading: Reading = { stop: new AbortController() };
    this.readings.set(request.req, reading);
    const to = shell(() => reading.stop.abort());
    let finished = false;
    // Lets one closing answer through. The flag is set before the call is awaited, so a fail that
    // follows an end, even one still under way, is dropped.
    const last = async (call: () => void | Promise<void>) => {
      if (finished) return;
      finished = true;
      await call();
    };
    const answer: BridgeAnswer = {
      head: (head) => (finished ? undefined : to.head(head)),
      chunk: (bytes) => (finished ? undefined : to.chunk(bytes)),
      end: () => last(() => to.end()),
      fail: (code, message) => last(() => to.fail(code, message)),
      onConsumed: (listener) => {
        reading.consumed = listener;
      },
    };
    try {
      await this.read(request, answer, reading.stop.signal);
    } catch (error) {
      // A failure to tell the shell is swallowed here, since the bridges start run without waiting
      // for its result.
      await Promise.resolve(answer.fail('read_failed', errorMessage(error))).catch(() => {});
    }
    finished = true;
    // The same req may have been taken by a newer read in the meantime, whose entry has to stay.
    if (this.readings.get(request.req) === reading) this.readings.delete(request.req);
  }

  consumed(req: string, bytes: number) {
    this.readings.get(req)?.consumed?.(bytes);
  }

  cancel(req: string) {
    const reading = this.readings.get(req);
    // The entry goes before the abort, so consumed events that come later find no listener.
    this.readings.delete(req);
    reading?.stop.abort();
  }

  stop() {
    for (const req of [...this.readings.keys()]) this.cancel(req);
  }
}

/** Hands songs to the desktop shell's player. Gives the function that stops it. */
export function desktopSongBridge(
  read: SongReader,
  remote: DesktopRemote | undefined = desktopRemote,
): (() => void) | undefined {
  if (!remote) return undefined;
  const reads = new ShellReads(read);
  const offs = [
    remote.onRequest((request) => {
      const { req } = request;
      void reads.run(request, () => ({
        head: (head) => remote.head(req, head),
        // The shell may take the whole of what a view stands on.
        chunk: (bytes) => remote.chunk(req, bytes.slice()),
        end: () => remote.end(req),
        fail: (code, message) => remote.fail(req, code, message),
      }));
    }),
    remote.onConsumed(({ req, bytes }) => reads.consumed(req, bytes)),
    remote.onCancel(({ req }) => reads.cancel(req)),
  ];
  return () => {
    for (const off of offs) off();
    reads.stop();
  };
}

/**
 * What is not a number counts as 0, so a request without a start reads from the first byte.
 */
const toNumber = (value: unknown) => (typeof value === 'number' ? value : 0);

/** Hands songs to the phone's player. Gives the function that stops it. */
export function nativeSongBridge(
  read: SongReader,
  phone: RemotePlugin | undefined = plugin('TembrelRemote'),
): (() => void) | undefined {
  if (!phone) return undefined;
  const reads = new ShellReads(read);
  const answerTo = (req: string) => (stop: () => void) => ({
    async head(head: Parameters<BridgeAnswer['head']>[0]) {
      // A head that fails counts as refused. The read is stopped through its signal, not by an
      // error.
      const taken = await phone.head({ req, ...head }).catch(() => ({ ok: false }));
      if (taken?.ok === false) stop();
    },
    async chunk(bytes: Uint8Array) {
      const taken = await phone.chunk({ req, data: base64Encode(bytes) });
      // An answer without ok counts as taken. A refusal aborts the read and also throws, which
      // ends a reader that awaits its chunk.
      if (taken?.ok !== false) return;
      stop();
      throw new Error('The player let go of the song');
    },
    end: () => phone.end({ req }).catch(() => {}),
    fail: (code: string, message: string) => phone.fail({ req, code, message }).catch(() => {}),
  });
  const listening = [
    phone.addListener('request', ({ req: id, song, start, end }) => {
      const req = String(id);
      // A negative or missing end is left out, which leaves the range open.
      const last = typeof end === 'number' && end >= 0 ? { end } : {};
      const request = { req, song: String(song), start: toNumber(start), ...last };
      void reads.run(request, answerTo(req));
    }),
    phone.addListener('consumed', ({ req, bytes }) => reads.consumed(String(req), toNumber(bytes))),
    phone.addListener('cancel', ({ req }) => reads.cancel(String(req))),
  ];
  return () => {
    // addListener gives its handle as a promise, so each listener is removed once its handle is
    // there.
    for (const handle of listening) handle.then(({ remove }) => remove()).catch(() => {});
    reads.stop();
  };
}
