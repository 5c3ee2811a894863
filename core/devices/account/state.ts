import type { OutgoingPairing } from './approverChecks';
import type { DeviceRecord } from './devicesApi';
import type { IncomingPairing } from './joinerCheck';

export type DevicesPhase =
  /** Nobody is signed in. */
  | 'signed-out'
  /** This browser can't talk to other devices, or the server doesn't offer it. */
  | 'unsupported'
  | 'loading'
  | 'error'
  /** The account has no key yet. */
  | 'off'
  /** It has one, and this device is no part of it. */
  | 'join'
  /** This device asked for the key. */
  | 'pending'
  | 'ready'
  /** The key this device held was replaced. */
  | 'reset';

/** Replaced as a whole on every change. */
export interface DevicesState {
  phase: DevicesPhase;
  /** All of the account's devices, this one too. */
  devices: readonly DeviceRecord[];
  /** The line to the other devices is open. */
  connected: boolean;
  /** The server passes on what devices can't send each other directly. */
  relay: boolean;
  /** This device may share its music. */
  canServe: boolean;
  /** Songs in the list that it published. */
  sharedSongs: number;
  /** Songs that it is sending to other devices now. */
  activeStreams: number;
  me?: DeviceRecord;
  /** A finished sentence. */
  error?: string;
  /** Set when the error is a clock that is wrong. */
  clockOffMinutes?: number;
  /** The check of codes that this device is asked for while it waits. */
  pairing?: IncomingPairing;
  pairingError?: string;
  /** The checks that it runs with devices that wait, by their ids. */
  approvals?: ReadonlyMap<string, OutgoingPairing>;
  /** The name of the device that replaced the account key. */
  resetBy?: string;
  resetAt?: number;
}

export const signedOut: Omit<DevicesState, 'canServe'> = {
  phase: 'signed-out',
  devices: [],
  connected: false,
  relay: false,
  sharedSongs: 0,
  activeStreams: 0,
};
