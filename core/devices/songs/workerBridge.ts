import { errorMessage } from '@/core/text';
import type { BridgeAnswer, BridgeRequest, SongReader } from './types';

/** Of the messages between page and worker. */
const bridgeVersion = 2;

interface BridgeLimits {
  /** So long the player may take nothing before the worker is asked whether it is there. */
  stallMs: number;
  pongMs: number;
}

const usualLimits: BridgeLimits = { stallMs: 45_000, pongMs: 5000 };

const isWhole = (value: unknown): value is number =>
  Number.isSafeInteger(value) && Number(value) >= 0;

function readAsk({ req, song, start, end }: Record<string, unknown>): BridgeRequest | undefined {
  if (typeof req !== 'string' || typeof song !== 'string' || !isWhole(start)) return undefined;
  if (end === undefined) return { req, song, start };
  return isWhole(end) && end >= start ? { req, song, start, end } : undefined;
}

/** Hands songs to the worker that answers the browser's player. Gives the function that stops it. */
export function serviceWorkerSongBridge(
  read: SongReader,
  container: ServiceWorkerContainer | undefined = globalThis.navigator?.serviceWorker,
  limits?: Partial<BridgeLimits>,
): () => void {
  const running = new Set<() => void>();
  const listen = ({ data, ports: [port] }: MessageEvent) => {
    if (data?.type !== 'tb-remote' || !port) return;
    const ask = readAsk(data);
    if (ask) answerWorkerRequest(ask, port, read, running, limits);
    else port.postMessage({ fail: { code: 'bad_range', message: 'Bad song request' } });
  };
  container?.addEventListener('message', listen);
  container?.startMessages?.();
  return () => {
    container?.removeEventListener('message', listen);
    for (const stop of [...running]) stop();
  };
}

/** Reads what one request of the player wants, as fast as the player takes it. */
export function answerWorkerRequest(
  ask: BridgeRequest,
  port: MessagePort,
  read: SongReader,
  running: Set<() => void>,
  limits?: Partial<BridgeLimits>,
): void {
  const { stallMs, pongMs } = { ...usualLimits, ...limits };
  const over = new AbortController();
  let open = true;
  let sent = 0;
  let consumed = 0;
  let told = 0;
  let onConsumed: ((bytes: number) => void) | undefined;
  let pings = 0;
  let watch: ReturnType<typeof setTimeout> | undefined;

  const post = (message: object, transfer: Transferable[] = []) => {
    if (open) port.postMessage(message, transfer);
  };
  const close = () => {
    open = false;
    clearTimeout(watch);
    running.delete(stop);
    port.close();
  };
  const giveUp = () => {
    close();
    over.abort();
  };
  const fail = (code: string, message: string) => {
    post({ fail: { code, message } });
    if (open) close();
  };
  const stop = () => {
    fail('unreachable', 'Stopped');
    over.abort();
  };
  // A paused player takes nothing for as long as it likes; a worker that is gone never answers.
  const arm = () => {
    clearTimeout(watch);
    watch = undefined;
    if (!open || sent <= consumed) return;
    watch = setTimeout(() => {
      post({ ping: ++pings });
      watch = setTimeout(giveUp, pongMs);
    }, stallMs);
  };
  const tellConsumed = () => {
    const bytes = consumed - told;
    if (!onConsumed || bytes === 0) return;
    told = consumed;
    onConsumed(bytes);
  };

  const answer: BridgeAnswer = {
    head: (head) => post({ head }),
    chunk(bytes) {
      if (bytes.length === 0) return;
      sent += bytes.length;
      // Given away as it came: a copy of each piece would cost a twentieth of the pace.
      post({ chunk: bytes }, [bytes.buffer]);
      if (watch === undefined) arm();
    },
    end() {
      post({ end: true });
      if (open) close();
    },
    fail,
    onConsumed(listener) {
      onConsumed = listener;
      tellConsumed();
    },
  };

  port.onmessage = ({ data }) => {
    if (!open) return;
    if (data?.cancel) giveUp();
    else if (isWhole(data?.consumed) && data.consumed > 0) {
      consumed += data.consumed;
      arm();
      tellConsumed();
    } else if (data?.pong === pings && pings > 0) arm();
  };
  running.add(stop);
  void read(ask, answer, over.signal).catch((error) =>
    fail('read_failed', errorMessage(error) || 'Could not read the song'),
  );
}

const known = new WeakMap<ServiceWorker, Promise<boolean>>();

/** Whether the worker in charge of this page can stream songs; an old one is asked again later. */
export async function hasSongWorker(
  timeoutMs = 1500,
  container: ServiceWorkerContainer | undefined = globalThis.navigator?.serviceWorker,
): Promise<boolean> {
  const worker = container?.controller;
  if (!worker) return false;
  const asked = known.get(worker) ?? askVersion(worker, timeoutMs);
  known.set(worker, asked);
  const can = await asked;
  if (!can) known.delete(worker);
  return can;
}

function askVersion(worker: ServiceWorker, timeoutMs: number): Promise<boolean> {
  return new Promise((resolve) => {
    const { port1, port2 } = new MessageChannel();
    const finish = (can: boolean) => {
      clearTimeout(late);
      port1.close();
      resolve(can);
    };
    const late = setTimeout(() => finish(false), timeoutMs);
    port1.onmessage = ({ data }) =>
      finish(data?.type === 'tb-remote-pong' && data.v === bridgeVersion);
    try {
      worker.postMessage({ type: 'tb-remote-ping' }, [port2]);
    } catch {
      finish(false);
    }
  });
}
