import type { ProviderKind } from './placement';
import { errorContent } from './tools/toolText';
import type { LookupContext, LookupResult } from './tools/types';
import type { ToolArgs } from './types';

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

/** The way to models that run on the listener's other devices. */
export interface DeviceLinks {
  /** Resolves to whether the device came online. */
  waitOnline(deviceId: string, signal?: AbortSignal): Promise<boolean>;
  /** Reconnects at once what waits for its next try. */
  wake(): void;
  fetch(
    deviceId: string,
    provider: { kind: ProviderKind; id: string },
    request: RelayRequest,
    signal?: AbortSignal,
  ): Promise<Response>;
}

const noLinks: DeviceLinks = {
  waitOnline: async () => false,
  wake() {},
  fetch: async () => {
    throw new Error('No device is linked');
  },
};

/** What later rooms do for this one; start-up fills it. */
export const brainsPorts = {
  deviceLinks: noLinks,
  /** Lookups read calendars, memory and the listener's list, which this room does not know. */
  runLookup: async (
    name: string,
    _args: ToolArgs,
    _ctx: LookupContext,
    _signal?: AbortSignal,
  ): Promise<LookupResult> => ({
    ok: false,
    content: errorContent(`There is no lookup called ${name}.`),
    what: name,
  }),
};
