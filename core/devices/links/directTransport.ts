/*
 * Carries messages over an open data channel and tells its base class what has arrived, when there
 * is room to send again and when the channel has ended. It owns the channel and the peer
 * connection, and `release` closes both.
 */
import type { Bytes } from '@/core/text';
import { prefixBytes } from './frames';
import { lowWaterBytes, MessageTransport } from './messageTransport';

const maxChunkBytes = 65_536;

/** Sends over a connection from browser to browser. */
export class DirectTransport extends MessageTransport {
  readonly kind = 'direct';
  readonly chunkSize: number;
  private readonly peer: RTCPeerConnection;
  private readonly channel: RTCDataChannel;

  constructor(peer: RTCPeerConnection, channel: RTCDataChannel) {
    super();
    this.peer = peer;
    this.channel = channel;
    const largest = peer.sctp?.maxMessageSize ?? 0;
    // Leaves room for the prefix of a frame: a limit of 65536 gives chunks of 65531 bytes, a limit
    // of 262144 gives 65536. An unknown limit also gives 65536.
    this.chunkSize =
      largest > prefixBytes ? Math.min(maxChunkBytes, largest - prefixBytes) : maxChunkBytes;
    channel.bufferedAmountLowThreshold = lowWaterBytes;
    channel.addEventListener('message', ({ data }: MessageEvent<unknown>) => {
      // Text is dropped. Binary data comes as an `ArrayBuffer` because the connector set
      // `binaryType`.
      if (data instanceof ArrayBuffer) this.deliver(new Uint8Array(data));
    });
    channel.addEventListener('bufferedamountlow', () => this.wake());
    channel.addEventListener('close', () => this.close('channel-closed'));
    channel.addEventListener('error', () => this.close('channel-error'));
  }

  get bufferedAmount() {
    return this.channel.readyState === 'open' ? this.channel.bufferedAmount : 0;
  }

  send(message: Bytes) {
    if (this.closed || this.channel.readyState !== 'open') throw new Error('Data channel closed');
    this.channel.send(message);
  }

  protected override release() {
    this.channel.close();
    this.peer.close();
  }
}
