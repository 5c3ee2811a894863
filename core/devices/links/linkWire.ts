import type { Bytes } from '@/core/text';
import { contentFrame, encodeFrame, type LinkFrame, prefixBytes } from './frames';
import type { LinkTransport } from './types';

/** More than this waiting to go out, and a sender waits. */
const highWaterBytes = 262_144;

export const abortError = (message: string) => new DOMException(message, 'AbortError');

interface WireEvents {
  close(reason: string): void;
  /** A request or an answer begins. */
  used(): void;
  /** It is over. */
  finished(song: boolean): void;
}

/** The sending end of a link, as requests and answers use it. */
export class LinkWire {
  closed = false;
  readonly close: WireEvents['close'];
  readonly used: WireEvents['used'];
  readonly finished: WireEvents['finished'];
  private readonly transport: LinkTransport;
  private readonly bufferHigh: number;
  /** Content is put together here, since new memory for each piece costs a twentieth of the pace. */
  private readonly desk: Bytes;

  constructor(transport: LinkTransport, events: WireEvents, bufferHigh = highWaterBytes) {
    this.transport = transport;
    this.close = events.close;
    this.used = events.used;
    this.finished = events.finished;
    this.bufferHigh = bufferHigh;
    this.desk = new Uint8Array(transport.chunkSize + prefixBytes);
  }

  get chunkSize() {
    return this.transport.chunkSize;
  }

  /** On a closed link nobody hears it, and nobody is told. */
  send(frame: LinkFrame) {
    this.sendBytes(encodeFrame(frame));
  }

  /** Unlike other messages, content that can't go out stops its sender. */
  sendContent(type: 'data' | 'body', req: number, content: Uint8Array) {
    if (!this.closed) this.sendBytes(contentFrame(type, req, content, this.desk));
    this.throwIfClosed();
  }

  async room(): Promise<void> {
    if (!this.closed && this.transport.bufferedAmount > this.bufferHigh) {
      await this.transport.whenLow();
    }
    this.throwIfClosed();
  }

  private throwIfClosed() {
    if (this.closed) throw abortError('Link closed');
  }

  private sendBytes(message: Bytes) {
    if (this.closed || this.transport.closed) return;
    try {
      this.transport.send(message);
    } catch {
      this.close('send-failed');
    }
  }
}
