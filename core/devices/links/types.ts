import type { SignalMessage } from '@/core/account';
import type { Emitter } from '@/core/flow';
import type { Bytes } from '@/core/text';

/** Carries whole messages between two devices: over a direct connection, or through the server. */
export interface LinkTransport {
  readonly kind: 'direct' | 'relay';
  /** The most bytes of content that one message may carry. */
  readonly chunkSize: number;
  readonly closed: boolean;
  /** Bytes handed to `send` that have not gone out yet. */
  readonly bufferedAmount: number;
  /** Messages that come before it is set are kept for it. */
  onmessage: ((message: Bytes) => void) | undefined;
  /** Called once, also when `close` was called here. */
  onclose: ((reason: string) => void) | undefined;
  /** Takes a copy of the message. Throws once the transport is closed. */
  send(message: Bytes): void;
  /** Resolves when little waits to go out, or the transport closed. */
  whenLow(): Promise<void>;
  close(reason?: string): void;
}

/** What links hear from the server's hub. */
export interface LinkHubEvents {
  open: { me: string; online: readonly string[] };
  close: { code: number; reason: string };
  presence: { online: readonly string[] };
  /** The list of devices changed. */
  devices: undefined;
  /** A signal of another device, opened and checked. */
  opened: { from: string; payload: SignalMessage };
  'signal-failed': { to: string; reason: 'not_allowed' | 'offline' };
  'relay-failed': { to: string; reason: 'limit' | 'off' | 'offline' };
  /** This device was removed from the account. */
  removed: undefined;
  binary: { from: string; data: Bytes };
}

/** The server's hub as links see it. */
export interface LinkHub {
  readonly connected: boolean;
  /** This device's id. */
  readonly me: string | undefined;
  /** The server passes on what goes between two devices. */
  readonly relay: boolean;
  readonly iceServers: readonly RTCIceServer[];
  readonly bufferedAmount: number;
  on: Emitter<LinkHubEvents>['on'];
  online(deviceId: string): boolean;
  /** Connects now, or finds out whether the connection still holds. */
  wake(): void;
  /** Whether it went out. */
  signal(deviceId: string, message: SignalMessage): Promise<boolean>;
  /** Whether it went out. */
  sendBinary(deviceId: string, data: Bytes): boolean;
}

export type LinkPurpose = 'music' | 'models';

/** A link as the window's hook lists it. */
export interface LinkSummary {
  device: string;
  role: 'player' | 'server';
  kind: LinkTransport['kind'];
  /** Open requests in both directions. */
  active: number;
}
