/*
 * Sends the reply to one numbered request as a head or resp, data pieces and a closing end or
 * error, while spending a byte credit that the asking device refills. A responder's write goes
 * through ready and wire.room(), so both the reader's credit and the outgoing buffer can hold it
 * back. The done flag is shared by these paths: once it is set, further frames are dropped and a
 * waiting write rejects.
 */
import type { SongHead } from '../songs/types';
import type { LinkErrorCode, LinkFrame, RespBody } from './frames';
import { abortError, type LinkWire } from './linkWire';

/** Answers one request of another device, no faster than that device takes the bytes. */
export class AnswerWriter {
  readonly req: number;
  readonly song: boolean;
  private credit: number;
  private done = false;
  private readonly wire: LinkWire;
  private readonly creditWaitMs: number;
  private readonly over: () => void;
  private readonly stop = new AbortController();
  private waiting: (() => void)[] = [];

  constructor(options: {
    wire: LinkWire;
    req: number;
    song: boolean;
    credit: number;
    creditWaitMs: number;
    /** The answer is complete, or given up. */
    over: () => void;
  }) {
    this.wire = options.wire;
    this.req = options.req;
    this.song = options.song;
    this.credit = options.credit;
    this.creditWaitMs = options.creditWaitMs;
    this.over = options.over;
  }

  /** Fires when nobody waits for the answer any more. */
  get signal(): AbortSignal {
    return this.stop.signal;
  }

  head(body: SongHead) {
    if (!this.done) this.wire.send({ type: 'head', req: this.req, body });
  }

  respond(body: RespBody) {
    if (!this.done) this.wire.send({ type: 'resp', req: this.req, body });
  }

  /** Waits until bytes may go out, and tells how many in one piece. */
  async ready(): Promise<number> {
    if (!this.done && this.credit === 0) await this.newCredit();
    this.throwIfDone();
    return Math.min(this.credit, this.wire.chunkSize);
  }

  async write(bytes: Uint8Array): Promise<void> {
    let at = 0;
    while (at < bytes.length) {
      const size = await this.ready();
      await this.wire.room();
      this.throwIfDone();
      const piece = bytes.subarray(at, at + size);
      // Credit falls by what is really sent, not by size: with 262,144 granted and 10 bytes left,
      // it falls by 10.
      this.credit -= piece.length;
      this.wire.sendContent('data', this.req, piece);
      at += piece.length;
    }
  }

  end() {
    this.finish({ type: 'end', req: this.req });
  }

  error(code: LinkErrorCode, message: string) {
    this.finish({ type: 'error', req: this.req, body: { code, message } });
  }

  grant(bytes: number) {
    this.credit += bytes;
    this.wake();
  }

  abort(message = 'Cancelled') {
    this.done = true;
    this.stop.abort(abortError(message));
    this.wake();
  }

  /**
   * Since done is set before the last frame goes out, the over callback runs at most once, and an
   * end() after an error sends nothing.
   */
  private finish(last: LinkFrame) {
    if (this.done) return;
    this.done = true;
    this.wake();
    this.wire.send(last);
    this.over();
  }

  private async newCredit() {
    const giveUp = () => {
      // The error must go first: abort() sets done, after which error() would send nothing and the
      // reader would not hear why.
      this.error('read_failed', 'The player stopped reading this song');
      this.abort('No credit');
    };
    const timer = this.creditWaitMs > 0 ? setTimeout(giveUp, this.creditWaitMs) : undefined;
    // A wake may come from abort() or finish() as well as from grant(), so both conditions are
    // looked at again.
    while (this.credit === 0 && !this.done) {
      await new Promise<void>((resolve) => this.waiting.push(resolve));
    }
    clearTimeout(timer);
  }

  private wake() {
    for (const resolve of this.waiting.splice(0)) resolve();
  }

  private throwIfDone() {
    if (this.done) throw abortError('Cancelled');
  }
}
