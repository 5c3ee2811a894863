/*
 * Turns a song request into one promise, whichever bridge the shell uses. `read` files a reading
 * under a new id and announces the request to the desktop handlers and the phone plugin. The shell
 * then answers with a head, chunks and an end or a failure, and both bridges lead to the same
 * three functions, which find the reading by its id. Bytes are gathered as a string with one
 * character per byte, so base64 is made just once, at the end.
 */
import type { BridgeRequest, DesktopRemote, SongHead } from '@/core/platform';
import type { BenchPhone } from './phone';

/** What a shell's player got of a song; `failure` is the code in place of it. */
export interface ShellPart {
  head?: SongHead;
  /** As base64. */
  data: string;
  failure?: string;
}

/** The shell's end of songs from other devices: `window.benchRemote`. */
export interface BenchRemote {
  read(song: string, start: number, end: number): Promise<ShellPart>;
}

/**
 * Lets a shell's player ask the page for songs of other devices, through whichever shell is on the
 * window. Written without imports, since the browser gets this function as text.
 */
export function installRemote(base: string): void {
  interface Reading extends ShellPart {
    bytes: string;
    done(part: ShellPart): void;
  }
  const readings = new Map<string, Reading>();
  const handlers = new Map<string, Set<(payload: never) => void>>();
  // Gives back the function that unsubscribes. The handlers form a set, so adding the same one
  // twice still calls it once.
  const on = (event: string) => (handler: (payload: never) => void) => {
    const set = handlers.get(event) ?? new Set();
    handlers.set(event, set.add(handler));
    return () => void set.delete(handler);
  };
  const { tembrelDesktop: desktop, benchPhone: phone } = window as unknown as {
    tembrelDesktop?: { remote?: DesktopRemote };
    benchPhone?: BenchPhone;
  };
  const tell = (event: string, payload: object) => {
    for (const handler of handlers.get(event) ?? []) handler(payload as never);
    phone?.emit('TembrelRemote', event, payload);
  };

  // Reports the size of this piece, not the total, once it has been added. An id that is unknown
  // or already finished gets `ok: false`, and nothing is told.
  const take = (req: string, bytes: string) => {
    const reading = readings.get(req);
    if (!reading) return { ok: false };
    reading.bytes += bytes;
    tell('consumed', { req, bytes: bytes.length });
    return { ok: true };
  };
  const finish = (req: string, failure?: string) => {
    const reading = readings.get(req);
    // Removed before the promise settles, so a late chunk or a second end finds no reading. After
    // a failure, `data` still holds what had arrived.
    readings.delete(req);
    reading?.done({ head: reading.head, data: btoa(reading.bytes), failure });
  };
  const begin = (req: string, head: SongHead) => {
    const reading = readings.get(req);
    if (reading) reading.head = head;
    return { ok: reading !== undefined };
  };

  if (desktop)
    desktop.remote = {
      onRequest: on('request'),
      onConsumed: on('consumed'),
      onCancel: on('cancel'),
      head: (req, head) => void begin(req, head),
      chunk(req, bytes) {
        let text = '';
        // One byte at a time, which keeps every character below 256 as `btoa` demands.
        for (const byte of bytes) text += String.fromCharCode(byte);
        take(req, text);
      },
      end: (req) => finish(req),
      fail: (req, code) => finish(req, code),
    };
  const answers = {
    status: () => ({ base }),
    head: ({ req, ...head }: { req: string } & SongHead) => begin(req, head),
    // The phone's pieces come as base64 and are decoded first, so that both bridges count raw
    // bytes.
    chunk: ({ req, data }: { req: string; data: string }) => take(req, atob(data)),
    end: ({ req }: { req: string }) => finish(req),
    fail: ({ req, code }: { req: string; code: string }) => finish(req, code),
  };
  for (const [method, answer] of Object.entries(answers))
    phone?.answer('TembrelRemote', method, answer);

  let asked = 0;
  const remote: BenchRemote = {
    read: (song, start, end) =>
      new Promise((done) => {
        const req = `shell-${++asked}`;
        // Filed before the request is told, because a handler may answer within that very call.
        // The promise settles only through `finish`.
        readings.set(req, { bytes: '', data: '', done });
        const request: BridgeRequest = { req, song, start, end };
        tell('request', request);
      }),
  };
  Object.assign(window, { benchRemote: remote });
}
