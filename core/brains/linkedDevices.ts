import type { ProviderKind } from './placement';

/**
 * A provider request on its way to another device. The key stays here: the device that serves
 * the request calls the provider with its own copy of the record.
 */
export interface RelayRequest {
  method: 'GET' | 'POST';
  /** Relative to the provider's base address, with its query. */
  path: string;
  /** Only `content-type` and `accept`. */
  headers: Record<string, string>;
  body?: Uint8Array;
}

/** The way to the listener's other devices, while device links run. */
export interface LinkedDevices {
  /** This device's id among them. */
  me(): string | undefined;
  deviceName(id: string): string | undefined;
  online(id: string): boolean;
  /** Resolves to whether the device came online. */
  waitOnline?(id: string, signal?: AbortSignal): Promise<boolean>;
  /** Reconnects at once what waits for its next try. */
  wake?(): void;
  connected(): boolean;
  fetch(
    deviceId: string,
    provider: { kind: ProviderKind; id: string },
    request: RelayRequest,
    signal?: AbortSignal,
  ): Promise<Response>;
}

let handle: LinkedDevices | undefined;

/** The devices manager hands over its links, and takes them back when they stop. */
export function setLinkedDevices(devices: LinkedDevices | undefined): void {
  handle = devices;
}

export function linkedDevices(): LinkedDevices | undefined {
  return handle;
}
