import type { AccountKeyRing } from '@/core/account';
import type { DeviceRecord, DevicesApi } from '../account/devicesApi';
import type { CoverFetcher } from '../types';

/** What song lists go by; there is one only while this device is linked. */
export interface CatalogContext {
  userId: string;
  me: DeviceRecord;
  ring: AccountKeyRing;
  devices: readonly DeviceRecord[];
  /** This device shares its music. */
  serving: boolean;
}

export interface CatalogOptions {
  client: DevicesApi;
  context(): CatalogContext | undefined;
  /** Who finds the songs in this device's folders; their refs begin with it. */
  platform(): string | undefined;
  isOnline(deviceId: string): boolean;
  /** How many songs this device shares now; with a revision when its list has just gone out. */
  onShared(count: number, rev?: number): void;
  now?(): number;
  publishDelayMs?: number;
}

/** What a run of publishing or fetching works with. */
export interface CatalogRun extends CatalogOptions {
  now(): number;
  /** Ends when this device is no longer linked. */
  signal: AbortSignal;
  fetchCover?: CoverFetcher;
}
