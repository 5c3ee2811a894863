import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join, resolve } from 'node:path';
import { Worker } from 'node:worker_threads';
import { build } from 'vite';
import type { DeviceKey, Order, Reply, Request, Said, StoredTables, Told } from './orders';

/** A device that says nothing for so long is stuck. */
const answerMs = 60_000;
export type OrderBody = Order extends infer One
  ? One extends Order
    ? Omit<One, 'at'>
    : never
  : never;

export interface DeviceCode {
  file: string;
  remove(): void;
}

/** The device's code in one file, which starts at once. */
export async function buildDevice(): Promise<DeviceCode> {
  const dir = mkdtempSync(join(tmpdir(), 'tembrel-device-'));
  await build({
    configFile: false,
    logLevel: 'error',
    resolve: { alias: { '@': resolve('.') } },
    ssr: { noExternal: true },
    build: {
      ssr: 'bench/converge/device.ts',
      outDir: dir,
      emptyOutDir: true,
      rolldownOptions: { output: { entryFileNames: 'device.mjs', codeSplitting: false } },
    },
  });
  return { file: join(dir, 'device.mjs'), remove: () => rmSync(dir, { recursive: true }) };
}

interface DeviceOptions {
  name: string;
  /** By how much its clock is off. */
  skewMs: number;
  code: string;
  session: object;
  seed: number;
  serve(request: Request): Promise<Reply>;
}

/**
 * A device of the account, which may be stopped at any moment. It does nothing by itself: it goes on
 * until it asks the server for something, and waits there until it is given the answer.
 */
export class Device {
  key: DeviceKey | undefined;
  /** What it asked the server, and has no answer to yet. */
  asks: { nth: number; request: Request } | undefined;
  #thread: Worker | undefined;
  #orders = 0;
  #starts = 0;
  #told: ((said: Said) => void) | undefined;
  readonly #said: Said[] = [];

  constructor(private readonly options: DeviceOptions) {}

  get name(): string {
    return this.options.name;
  }

  async open(at: number, stored?: StoredTables): Promise<void> {
    const { code, session, seed, name, serve } = this.options;
    const thread = new Worker(code);
    this.#thread = thread;
    this.#said.length = 0;
    this.asks = undefined;
    thread.on('message', (said: Said) => {
      // Whether the server is there may be asked at any time, beside everything else.
      if ('request' in said && said.request.path === '/api/config')
        void serve(said.request).then((reply) => this.#send({ nth: said.nth, reply, at: 0 }));
      else if (this.#told) this.#told(said);
      else this.#said.push(said);
    });
    thread.on('error', (error) => this.#told?.({ nth: this.#orders, failed: `${error.stack}` }));
    await this.tell(at, {
      do: 'open',
      // Ids differ from device to device, and from start to start.
      seed: seed * 1000 + name.charCodeAt(0) * 100_000 + ++this.#starts,
      session,
      ...(stored && { stored }),
      ...(this.key && { key: this.key }),
    });
  }

  /** What it says to an order that needs no server. */
  async tell<Answer>(at: number, order: OrderBody): Promise<Answer> {
    this.begin(at, order);
    const said = await this.#next();
    if ('answer' in said) return said.answer as Answer;
    throw new Error(`${this.name}, ${order.do}: ${'failed' in said ? said.failed : 'asks'}`);
  }

  begin(at: number, order: OrderBody): void {
    const whole = { ...order, at: at + this.options.skewMs } as Order;
    this.#send({ nth: ++this.#orders, order: whole });
  }

  /** Lets it go on with the answer to what it asked. */
  reply(at: number, reply: Reply): void {
    const { nth } = this.asks ?? { nth: 0 };
    this.#send({ nth, reply, at: at + this.options.skewMs });
  }

  /** Waits until it asks for something, or is done; then gives what it has to say. */
  async goesOn<Answer>(): Promise<Answer | undefined> {
    const said = await this.#next();
    if ('failed' in said) throw new Error(`${this.name}: ${said.failed}`);
    this.asks = 'request' in said ? said : undefined;
    return 'answer' in said ? (said.answer as Answer) : undefined;
  }

  /** As if it were switched off now: what is stored is all that is left. */
  async restart(at: number): Promise<void> {
    const stored = await this.tell<StoredTables>(at, { do: 'store' });
    await this.close();
    await this.open(at, stored);
  }

  async close(): Promise<void> {
    await this.#thread?.terminate();
  }

  #send(told: Told): void {
    this.#thread?.postMessage(told);
  }

  async #next(): Promise<Said> {
    const first = this.#said.shift();
    if (first) return first;
    return new Promise((done) => {
      const finish = (said: Said) => {
        clearTimeout(late);
        this.#told = undefined;
        done(said);
      };
      const late = setTimeout(() => finish({ nth: 0, failed: 'no answer' }), answerMs);
      this.#told = finish;
    });
  }
}
