/*
 * Turns the events of one WebSocket into handler calls until the connection ends. The owner has to
 * call greeted within 15 seconds, and until then isOpen is false, so that send and ping do
 * nothing. From then on a ping goes out every 30 seconds, and the connection is dropped unless the
 * owner calls ponged within 10. A close event and drop both lead to #end, which clears the timers
 * and tells the handlers once.
 */
import type { Bytes } from '@/core/text';

const greetingWaitMs = 15_000;
const pingEveryMs = 30_000;
const pongWaitMs = 10_000;

export interface HubSocketHandlers {
  text(text: string): void;
  binary(data: Bytes): void;
  /** Comes once. */
  closed(code: number, reason: string): void;
}

/** One connection to the hub, from its opening to its end. It notices when the server is gone. */
export class HubSocket {
  greetedAt?: number;
  /** Until the server has answered it. */
  pingedAt?: number;
  readonly #socket: WebSocket;
  readonly #handlers: HubSocketHandlers;
  readonly #now: () => number;
  #greeting?: ReturnType<typeof setTimeout>;
  #pings?: ReturnType<typeof setInterval>;
  #pong?: ReturnType<typeof setTimeout>;
  #ended = false;

  constructor(socket: WebSocket, handlers: HubSocketHandlers, now: () => number) {
    this.#socket = socket;
    this.#handlers = handlers;
    this.#now = now;
    socket.binaryType = 'arraybuffer';
    socket.onmessage = ({ data }: MessageEvent) => {
      // Messages can still come in while a dropped socket closes. Ignoring them keeps the handlers
      // from hearing anything after closed.
      if (this.#ended) return;
      if (typeof data === 'string') handlers.text(data);
      else handlers.binary(new Uint8Array(data));
    };
    socket.onclose = ({ code, reason }) => this.#end(code, reason);
    this.#greeting = setTimeout(() => this.drop(4001, 'no hello'), greetingWaitMs);
  }

  get isOpen(): boolean {
    return this.greetedAt !== undefined && !this.#ended && this.#socket.readyState === 1;
  }

  get bufferedAmount(): number {
    return this.#socket.bufferedAmount;
  }

  greeted(): void {
    clearTimeout(this.#greeting);
    this.greetedAt = this.#now();
    this.#pings = setInterval(() => this.ping(), pingEveryMs);
  }

  send(data: string | Bytes): boolean {
    if (!this.isOpen) return false;
    this.#socket.send(data);
    return true;
  }

  ping(waitMs = pongWaitMs): void {
    // A second ping during the wait would overwrite pingedAt and lose the first timer's handle,
    // and that timer would then drop a connection that had answered.
    if (!this.isOpen || this.#pong !== undefined) return;
    this.pingedAt = this.#now();
    this.#pong = setTimeout(() => this.drop(4002, 'no pong'), waitMs);
    this.send('{"t":"ping"}');
  }

  /** Gives how long the answer took. */
  ponged(): number {
    clearTimeout(this.#pong);
    this.#pong = undefined;
    const took = this.pingedAt === undefined ? 0 : this.#now() - this.pingedAt;
    this.pingedAt = undefined;
    return took;
  }

  drop(code: number, reason: string): void {
    if (this.#ended) return;
    try {
      this.#socket.close(code, reason);
    } catch {
      // It was never open.
    }
    // A connection that is gone tells of its close only after minutes.
    this.#end(code, reason);
  }

  #end(code: number, reason: string): void {
    if (this.#ended) return;
    // Set before the handler runs, so that a drop from inside it returns at once. The socket's own
    // close event, coming after a drop, changes nothing either: the handlers keep the code that
    // drop gave.
    this.#ended = true;
    clearTimeout(this.#greeting);
    clearInterval(this.#pings);
    clearTimeout(this.#pong);
    this.#handlers.closed(code, reason);
  }
}
