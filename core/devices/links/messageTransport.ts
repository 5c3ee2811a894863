import type { Bytes } from '@/core/text';
import type { LinkTransport } from './types';

/** Below this much waiting to go out, a sender goes on. */
export const lowWaterBytes = 131_072;

const maxHeldMessages = 4096;

/** What all transports share: messages that come early, waiting for room, closing once. */
export abstract class MessageTransport implements LinkTransport {
  abstract readonly kind: LinkTransport['kind'];
  abstract readonly chunkSize: number;
  abstract readonly bufferedAmount: number;
  closed = false;
  onclose: LinkTransport['onclose'];
  private handler: LinkTransport['onmessage'];
  private held: Bytes[] = [];
  private waiting: (() => void)[] = [];

  get onmessage(): LinkTransport['onmessage'] {
    return this.handler;
  }

  set onmessage(handler) {
    this.handler = handler;
    if (!handler) return;
    for (const message of this.held.splice(0)) handler(message);
  }

  abstract send(message: Bytes): void;

  async whenLow(): Promise<void> {
    while (!this.closed && this.bufferedAmount > lowWaterBytes) await this.nextRoom();
  }

  /** Something went out; whoever waits looks again. */
  protected nextRoom(): Promise<void> {
    return new Promise((resolve) => this.waiting.push(resolve));
  }

  protected wake() {
    for (const resolve of this.waiting.splice(0)) resolve();
  }

  protected deliver(message: Bytes) {
    if (this.handler) this.handler(message);
    else if (this.held.length < maxHeldMessages) this.held.push(message);
  }

  close(reason = 'closed') {
    if (this.closed) return;
    this.closed = true;
    this.wake();
    this.release();
    this.onclose?.(reason);
  }

  /** Lets go of what the transport stands on. */
  protected release() {}
}
