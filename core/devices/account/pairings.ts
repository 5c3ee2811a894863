import { serial } from '@/core/flow';
import { ApproverChecks } from './approverChecks';
import { JoinerCheck } from './joinerCheck';
import type { PairingRecord } from './pairCode';
import { parsePairMessage } from './pairMessages';

export interface PairingOptions {
  /** Whether the hub took the message. */
  send(deviceId: string, text: string): boolean;
  identity(): { publicKey: string } | undefined;
  /** This device may be approved now. */
  accepting(): boolean;
  onChange(): void;
  onRecords(records: readonly PairingRecord[]): void;
  now(): number;
  timeoutMs: number;
}

/** How long a check may take, from its start to the listener's answer. */
export const pairTimeoutMs = 180_000;

/**
 * Lets the listener see on both screens that two devices mean each other, and that nobody between
 * them exchanged a key: only then do both show the same six digits.
 */
export class Pairings {
  readonly approver: ApproverChecks;
  readonly joiner: JoinerCheck;
  readonly #inTurn = serial();

  constructor(options: PairingOptions) {
    this.approver = new ApproverChecks(options);
    this.joiner = new JoinerCheck(options);
  }

  /** Messages count in the order in which they came. */
  onMessage(from: string, text: string): Promise<void> {
    return this.#inTurn(async () => {
      const message = from ? parsePairMessage(text) : undefined;
      switch (message?.k) {
        case 'commit':
          return this.joiner.commitReceived(from, message);
        case 'nonce':
          return this.approver.nonceReceived(from, message.pid, message.rn);
        case 'reveal':
          return this.joiner.revealReceived(from, message.pid, message.ra);
        case 'abort':
          this.approver.aborted(from, message.pid, message.reason);
          this.joiner.aborted(from, message.pid, message.reason);
      }
    });
  }

  onFailed(deviceId: string, reason: string): void {
    this.approver.undelivered(deviceId, reason);
    this.joiner.undelivered(deviceId);
  }

  /** Silently; the records stay. */
  stop(): void {
    this.approver.stop();
    this.joiner.stop();
  }
}
