/*
 * Makes one WebRTC connection by offer and answer and hands it over as a transport. Without an
 * `offer` in the options it creates the data channel and offers; with one it answers and waits for
 * the channel. What the other side says comes in through `signal`, its own messages go out in
 * order through `sending`, and `opened` settles once, either when the channel opens or by `close`.
 * Afterwards the object keeps watching the connection and closes the transport when that is lost.
 */
import type { SignalMessage } from '@/core/account';
import { serial } from '@/core/flow';
import { errorMessage } from '@/core/text';
import { DirectTransport } from './directTransport';

/**
 * Both sides have to use the same label, as the accepting one ignores channels with another.
 */
const channelLabel = 'tb';
/** A connection may come back, as when a phone changes from one network to another. */
const disconnectedMs = 8000;

export interface DirectOptions {
  sid: string;
  iceServers: readonly RTCIceServer[];
  /** What the other device offered, where this one accepts. */
  offer?: string;
  /** Whether it went out. */
  send(message: SignalMessage): Promise<boolean>;
  /**
   * Counted from the constructor until the channel is open, signalling included.
   */
  timeoutMs: number;
}

/** One try to connect two browsers directly, from either side. */
export class DirectConnector {
  /** Rejects with the reason as its message. */
  readonly opened: Promise<DirectTransport>;
  private readonly options: DirectOptions;
  private readonly peer: RTCPeerConnection;
  private settleOpened!: { resolve(transport: DirectTransport): void; reject(error: Error): void };
  /**
   * True once `opened` is resolved or rejected. Whoever sets it first wins: a channel that opens
   * after a timeout is ignored.
   */
  private settled = false;
  private transport?: DirectTransport;
  private openTimer?: ReturnType<typeof setTimeout>;
  private disconnectedTimer?: ReturnType<typeof setTimeout>;
  /** The other device can do nothing with a candidate of a connection that it hasn't heard of. */
  private readonly sending = serial();
  private readonly addCandidate = serial();
  private described!: () => void;
  private readonly description = new Promise<void>((resolve) => {
    this.described = resolve;
  });
  private answered = false;

  constructor(options: DirectOptions) {
    this.options = options;
    this.opened = new Promise((resolve, reject) => {
      this.settleOpened = { resolve, reject };
    });
    // Keeps a rejection from being reported as unhandled while nobody waits for `opened`. Those
    // who do wait still get the error.
    this.opened.catch(() => {});
    this.peer = new RTCPeerConnection({ iceServers: [...options.iceServers] });
    this.peer.addEventListener('connectionstatechange', () => this.connectionChanged());
    this.openTimer = setTimeout(() => this.close('timeout'), options.timeoutMs);
    const { offer, sid } = options;
    // Queued before the listener for candidates is added, so the description goes out ahead of
    // them.
    void this.sending(() => (offer === undefined ? this.offer() : this.answer(offer)));
    this.peer.addEventListener('icecandidate', ({ candidate }) => {
      // The browser gives null when it has no more candidates, and that is passed on too.
      const message = { kind: 'ice', sid, candidate: candidate?.toJSON() ?? null } as const;
      // Looks at `alive` when its turn comes, not when it is queued, so candidates of an ended
      // attempt stay here.
      void this.sending(async () => this.alive && (await options.send(message)));
    });
  }

  private get alive() {
    // After the handover the transport decides, which lets late candidates still improve a
    // connection that is already open.
    return this.transport ? !this.transport.closed : !this.settled;
  }

  /** Takes what the other device says about this attempt. */
  signal({ kind, sid, sdp, candidate, reason }: SignalMessage) {
    if (sid !== this.options.sid) return;
    // Only the offering side takes an answer, and only the first. A second one would be refused by
    // the browser in that state, and `describe` would then close a good connection.
    if (kind === 'answer' && this.options.offer === undefined && !this.answered) {
      this.answered = true;
      void this.describe({ type: 'answer', sdp: String(sdp) });
    }
    if (kind === 'ice') {
      void this.addCandidate(async () => {
        // Candidates may overtake the description, and the browser rejects them until the remote
        // one is set. A candidate that fails is passed over, as another may still do.
        await this.description;
        await this.peer.addIceCandidate(candidate as RTCIceCandidateInit | null).catch(() => {});
      });
    }
    if (kind === 'bye') this.close(reason === 'not-sharing' ? reason : `bye-${reason}`);
  }

  /** Ends the attempt, or the connection that came of it. */
  close(reason: string) {
    clearTimeout(this.openTimer);
    clearTimeout(this.disconnectedTimer);
    // Once handed over, the peer belongs to the transport, which closes it in `release`. Before
    // that there is no transport, so the lines below close the peer and reject `opened`.
    this.transport?.close(reason);
    if (this.settled) return;
    this.settled = true;
    this.peer.close();
    this.settleOpened.reject(new Error(reason));
  }

  private async offer() {
    try {
      // The channel has to exist before the offer is made, or the offer would not ask for a data
      // connection.
      this.watch(this.peer.createDataChannel(channelLabel, { ordered: true }));
      await this.peer.setLocalDescription(await this.peer.createOffer());
      await this.sendDescription('offer');
    } catch (error) {
      this.close(`offer-failed: ${errorMessage(error)}`);
    }
  }

  private async answer(offer: string) {
    // Listens before the offer is applied, so that the channel can't be announced unheard.
    this.peer.addEventListener('datachannel', ({ channel }) => {
      if (channel.label === channelLabel) this.watch(channel);
    });
    if (!(await this.describe({ type: 'offer', sdp: offer }))) return;
    try {
      await this.peer.setLocalDescription(await this.peer.createAnswer());
      await this.sendDescription('answer');
    } catch (error) {
      this.close(`answer-failed: ${errorMessage(error)}`);
    }
  }

  private async sendDescription(kind: 'offer' | 'answer') {
    const { sid, send } = this.options;
    // The attempt may have been closed while the browser was making the description.
    if (this.settled) return;
    const sent = await send({ kind, sid, sdp: this.peer.localDescription?.sdp ?? '' });
    if (!sent) this.close('signal-failed');
  }

  private async describe(description: RTCSessionDescriptionInit): Promise<boolean> {
    try {
      await this.peer.setRemoteDescription(description);
      this.described();
      return true;
    } catch (error) {
      this.close(`bad-sdp: ${errorMessage(error)}`);
      return false;
    }
  }

  private watch(channel: RTCDataChannel) {
    channel.binaryType = 'arraybuffer';
    const open = () => {
      if (this.settled) return;
      this.settled = true;
      clearTimeout(this.openTimer);
      this.transport = new DirectTransport(this.peer, channel);
      this.settleOpened.resolve(this.transport);
    };
    if (channel.readyState === 'open') open();
    else channel.addEventListener('open', open, { once: true });
  }

  private connectionChanged() {
    const { connectionState } = this.peer;
    // Each change cancels the wait. A connection that is back after 5 seconds lives on; one that
    // stays disconnected for 8 is closed.
    clearTimeout(this.disconnectedTimer);
    if (connectionState === 'failed' || connectionState === 'closed') {
      this.close(`ice-${connectionState}`);
    }
    if (connectionState === 'disconnected') {
      this.disconnectedTimer = setTimeout(() => this.close('disconnected'), disconnectedMs);
    }
  }
}
