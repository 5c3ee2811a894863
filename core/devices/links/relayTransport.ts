import { boundLabel, keyLabels, relayDecrypt, relayEncrypt, sha256 } from '@/core/account';
import { serial, sleep } from '@/core/flow';
import { type Bytes, concatBytes, encodeUtf8 } from '@/core/text';
import { lowWaterBytes, MessageTransport } from './messageTransport';
import type { LinkHub } from './types';

export const relayTagBytes = 8;
/** Tag and counter stand before the sealed message. */
const prefixBytes = relayTagBytes + 8;
const sealBytes = 16;

/** Tells apart what goes between two devices through the server, one attempt from the next. */
export async function relayTag(sid: string): Promise<Bytes> {
  const digest = await sha256(encodeUtf8(boundLabel(keyLabels.relayTag, sid)));
  return digest.slice(0, relayTagBytes);
}

interface RelayOptions {
  hub: LinkHub;
  device: string;
  tag: Bytes;
  /** Not known yet; what is sent or arrives before waits for it. */
  key: Promise<CryptoKey>;
  /** This device began. */
  initiator: boolean;
}

/**
 * Sends through the account's server, which can read nothing of it. A message that is lost,
 * changed, repeated or out of order ends the transport, since nothing could be trusted after it.
 */
export class RelayTransport extends MessageTransport {
  readonly kind = 'relay';
  readonly chunkSize = 65_536;
  readonly device: string;
  readonly tag: Bytes;
  private readonly hub: LinkHub;
  private readonly key: Promise<CryptoKey>;
  private readonly streams: { out: number; in: number };
  private readonly sending = serial();
  private readonly receiving = serial();
  private nextOut = 0;
  private nextIn = 0;
  private pendingBytes = 0;

  constructor({ hub, device, tag, key, initiator }: RelayOptions) {
    super();
    this.hub = hub;
    this.device = device;
    this.tag = tag;
    this.key = key;
    this.streams = initiator ? { out: 1, in: 2 } : { out: 2, in: 1 };
    key.catch(() => this.close('relay-key'));
  }

  get bufferedAmount() {
    return this.pendingBytes + (this.closed ? 0 : this.hub.bufferedAmount);
  }

  send(message: Bytes) {
    if (this.closed) throw new Error('Relay closed');
    // Numbered now: encrypting ends later, and nothing may overtake.
    const counter = this.nextOut++;
    const copy = message.slice();
    this.pendingBytes += copy.length;
    void this.sending(async () => {
      await this.sendSealed(copy, counter).catch(() => this.close('relay-send'));
      this.pendingBytes -= copy.length;
      if (this.pendingBytes <= lowWaterBytes) this.wake();
    });
  }

  receive(frame: Bytes) {
    if (this.closed) return;
    if (frame.length < prefixBytes + sealBytes) return this.close('relay-bad-frame');
    const view = new DataView(frame.buffer, frame.byteOffset, frame.byteLength);
    const counter = view.getBigUint64(relayTagBytes);
    const expected = this.nextIn++;
    if (counter < expected) return this.close('relay-replay');
    if (counter > expected) return this.close('relay-gap');
    const sealed = frame.slice(prefixBytes);
    void this.receiving(async () => {
      const message = await this.open(sealed, expected);
      if (this.closed) return;
      if (!message) return this.close('relay-bad-frame');
      this.wake();
      this.deliver(message);
    });
  }

  /**
   * The socket doesn't tell when it has sent what it holds. A hidden page's timers hardly run, but
   * it hears from the other device, whose next word tells that something has arrived.
   */
  protected override async nextRoom(): Promise<void> {
    const woken = super.nextRoom();
    await (this.pendingBytes > lowWaterBytes ? woken : Promise.race([woken, sleep(20)]));
  }

  private async sendSealed(message: Bytes, counter: number) {
    if (this.closed) return;
    const sealed = await relayEncrypt(await this.key, this.streams.out, counter, message);
    if (this.closed) return;
    const number = new Uint8Array(8);
    new DataView(number.buffer).setBigUint64(0, BigInt(counter));
    const sent = this.hub.sendBinary(this.device, concatBytes(this.tag, number, sealed));
    if (!sent) this.close('hub-closed');
  }

  private async open(sealed: Bytes, counter: number): Promise<Bytes | undefined> {
    try {
      return await relayDecrypt(await this.key, this.streams.in, counter, sealed);
    } catch {
      return undefined;
    }
  }
}
