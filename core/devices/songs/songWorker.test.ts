/*
 * Checks the worker script public/remote-songs.js together with the page's side in workerBridge,
 * without a browser. The script is run with a plain object as its self, and ask passes a client
 * whose postMessage hands the request and its port straight to answerWorkerRequest. A request
 * therefore goes from the worker to a SongReader of the test and comes back as a Response. The
 * cases cover ranges, types, failures before and after the head, the pace of reading, and how page
 * and worker find each other.
 */
import { readFileSync } from 'node:fs';
import { expect, it, vi } from 'vitest';
import { type Bytes, randomBytes } from '@/core/text';
import type { BridgeRequest, SongReader } from './types';
import { answerWorkerRequest, hasSongWorker, serviceWorkerSongBridge } from './workerBridge';

interface Worker {
  respond(
    request: Request,
    client: object,
    options?: { headTimeoutMs?: number; onSettled?: () => void },
  ): Promise<Response>;
  answerPing(event: object): boolean;
  parseRemotePath(path: string): object | null;
}

const scope: { tbRemote?: Worker } = {};
// The script sees scope as its self and leaves its functions there as tbRemote.
new Function('self', readFileSync('public/remote-songs.js', 'utf8'))(scope);
const worker = scope.tbRemote as Worker;

const song = randomBytes(1000);

const serve =
  (mime = 'audio/mpeg', bytes: Bytes = song): SongReader =>
  async ({ start, end = song.length - 1 }, answer) => {
    // The head announces the size of the full song, whatever bytes were given. With bytes cut at
    // 900 the announcement is 1000, which makes a song that ends early.
    await answer.head({ total: song.length, start, end, mime });
    // Sends 300 bytes at a time: a range of 100 to 999 goes out as 100 to 399, 400 to 699 and 700
    // to 999.
    for (let at = start; at <= end && at < bytes.length; at += 300) {
      await answer.chunk(bytes.slice(at, Math.min(at + 300, end + 1)));
    }
    await answer.end();
  };

/** A player's request, answered by a page that reads songs this way. */
function ask(read: SongReader, headers = {}, path = 'kitchen/s1', limits = {}) {
  const running = new Set<() => void>();
  const asks: BridgeRequest[] = [];
  const client = {
    postMessage(request: BridgeRequest, [port]: [MessagePort]) {
      asks.push(request);
      // running is handed in from outside so that a test can see whether a finished read was taken
      // out of it.
      answerWorkerRequest(request, port, read, running, limits);
    },
  };
  const player = new AbortController();
  const request = new Request(`https://tembrel.example/_tb_remote/${path}`, {
    headers,
    signal: player.signal,
  });
  const settled = vi.fn();
  return {
    answer: worker.respond(request, client, { onSettled: settled }),
    running,
    asks,
    settled,
  };
}

// The last two numbers of a row are the slice expected, with its end exclusive, so 100-199 becomes
// 100 to 200. Spaces and capitals in the header are accepted. A range that counts from the end,
// runs backwards or names several parts is answered with the whole song and status 200.
it.each([
  ['bytes=100-199', 206, 'bytes 100-199/1000', 100, 200],
  ['Bytes = 100 -', 206, 'bytes 100-999/1000', 100, 1000],
  ['bytes=-500', 200, null, 0, 1000],
  ['bytes=9-3', 200, null, 0, 1000],
  ['bytes=0-1,5-6', 200, null, 0, 1000],
  [undefined, 200, null, 0, 1000],
])(
  'a player that asks for %s gets %i and the right bytes',
  async (range, status, part, from, to) => {
    const { answer, settled, running } = ask(serve(), range && { range });
    const response = await answer;
    const { headers } = response;
    expect([response.status, headers.get('content-range')]).toEqual([status, part]);
    expect(headers.get('content-length')).toBe(String(to - from));
    expect(new Uint8Array(await response.arrayBuffer())).toEqual(song.slice(from, to));
    // The worker settles and the page clears up independently of the body's end, hence the wait.
    await vi.waitFor(() => expect(settled).toHaveBeenCalledOnce());
    expect(running.size).toBe(0);
  },
);

// The type comes from another device, and the response is served under the page's own origin. A
// type that is no plain audio type, or that carries a comma or a line break, is replaced by
// application/octet-stream.
it.each([
  ['audio/ogg; codecs="opus"', 'audio/ogg; codecs="opus"'],
  ['text/html', 'application/octet-stream'],
  ['audio/mpeg, text/html', 'application/octet-stream'],
  ['audio/mpeg\r\nset-cookie: x', 'application/octet-stream'],
])('a song of type %j comes as %s, never as a page', async (mime, type) => {
  const { headers } = await ask(serve(mime)).answer;
  expect([headers.get('content-type'), headers.get('x-content-type-options')]).toEqual([
    type,
    'nosniff',
  ]);
});

// Nothing has reached the player yet, so a failure can still choose the status: not_found gives
// 404, offline 503 and the others here 502. The last row is a bad head because 5 bytes end at byte
// 4, not 5.
it.each<[number, string, SongReader]>([
  [404, 'Gone', async (_, answer) => answer.fail('not_found', 'Gone')],
  [503, 'Away', async (_, answer) => answer.fail('offline', 'Away')],
  [502, 'The disk is gone', () => Promise.reject(new Error('The disk is gone'))],
  [502, 'The device answered out of order', async (_, answer) => answer.chunk(song.slice())],
  [
    502,
    'The device sent a bad answer',
    async (_, answer) => answer.head({ total: 5, start: 0, end: 5, mime: '' }),
  ],
])('a failure before the song begins is a %i: %s', async (status, text, read) => {
  const response = await ask(read).answer;
  expect([response.status, await response.text()]).toEqual([status, text]);
});

// Once the head is out, the status can't change any more, so the body itself has to fail. The
// first row sends 900 of 1000 bytes, the second 1000 where 9 were announced.
it.each<[string, SongReader]>([
  ['The song ended early', serve('audio/mpeg', song.slice(0, 900))],
  [
    'The device sent more than it announced',
    async (_, answer) => {
      await answer.head({ total: 9, start: 0, end: 8, mime: 'audio/mpeg' });
      await answer.chunk(song.slice());
    },
  ],
])('a song that breaks off is not taken for whole: %s', async (reason, read) => {
  await expect((await ask(read).answer).arrayBuffer()).rejects.toThrow(reason);
});

it('a song is read as fast as the player takes it, until the player is gone', async () => {
  const taken: number[] = [];
  let stopped = false;
  const read: SongReader = (_, answer, signal) =>
    new Promise((resolve) => {
      // Head and chunks are sent without awaiting them, so both chunks are under way before the
      // player has taken any.
      answer.head({ total: 1000, start: 0, end: 999, mime: 'audio/mpeg' });
      answer.chunk(song.slice(0, 300));
      answer.chunk(song.slice(300, 500));
      answer.onConsumed?.((bytes) => taken.push(bytes));
      signal.addEventListener('abort', () => {
        stopped = true;
        resolve();
      });
    });
  // The stall is short and the time for a pong long, so the wait of 100 ms below passes several
  // stalls while the worker can still answer.
  const { answer, running } = ask(read, {}, undefined, { stallMs: 20, pongMs: 1000 });
  const reader = (await answer).body?.getReader();
  expect((await reader?.read())?.value).toHaveLength(300);
  // Longer than a stall: the worker says that it is only the player that waits.
  await new Promise((resolve) => setTimeout(resolve, 100));
  // The second chunk of 200 bytes is not reported, since the player has read just the first.
  expect([taken, stopped]).toEqual([[300], false]);
  await reader?.cancel();
  await vi.waitFor(() => expect([stopped, running.size]).toEqual([true, 0]));
});

it('a worker that is gone costs the other device no more of the song', async () => {
  const { port1, port2 } = new MessageChannel();
  let stopped = false;
  const read: SongReader = async (_, answer, signal) => {
    signal.addEventListener('abort', () => (stopped = true));
    await answer.chunk(song.slice());
    await new Promise(() => {});
  };
  const ask = { req: 'r', song: 'kitchen/s1', start: 0 };
  // Nothing answers at port1, so after a stall of 10 ms and 10 ms without a pong the read has to
  // be aborted.
  answerWorkerRequest(ask, port2, read, new Set(), { stallMs: 10, pongMs: 10 });
  await vi.waitFor(() => expect(stopped).toBe(true));
  port1.close();
});

// Too few or too many segments, a step upwards, an encoded slash and a percent sign without its
// digits are all refused.
it.each(['', 'kitchen', 'kitchen/', 'kitchen/s1/x', 'kitchen/..', 'kitchen/a%2Fb', 'kitchen/%'])(
  'the path "%s" is no song',
  (path) => expect(worker.parseRemotePath(`/_tb_remote/${path}`)).toBeNull(),
);

it('the page finds the worker, and the worker the page', async () => {
  const controller = {
    // Passes the page's ping directly to the worker's answer, so the page gets its pong over the
    // real port.
    postMessage: (data: object, ports: MessagePort[]) => worker.answerPing({ data, ports }),
  };
  const container = Object.assign(new EventTarget(), { controller }) as never;
  expect([await hasSongWorker(100, container), await hasSongWorker(100, {} as never)]).toEqual([
    true,
    false,
  ]);

  // The reader never settles, so a request that gets through can end in no other way than by stop.
  const stop = serviceWorkerSongBridge(() => new Promise(() => {}), container);
  const say = async (start: number) => {
    const { port1, port2 } = new MessageChannel();
    const data = { type: 'tb-remote', req: 'r', song: 'kitchen/s1', start };
    const answer = new Promise((resolve) => {
      port1.onmessage = (event) => resolve(event.data);
    });
    (container as EventTarget).dispatchEvent(
      Object.assign(new Event('message'), { data, ports: [port2] }),
    );
    // A start of -1 is refused without help. A start of 0 begins a read, which this stop breaks
    // off, so the refused request has to be tried first, while the bridge still listens.
    if (start >= 0) stop();
    const said = await answer;
    port1.close();
    return said;
  };
  expect(await say(-1)).toEqual({ fail: { code: 'bad_range', message: 'Bad song request' } });
  expect(await say(0)).toEqual({ fail: { code: 'unreachable', message: 'Stopped' } });
});
