import { db, getKv, putKv } from '@/core/db';

const prefix = 'devices:pulled:';

/** The list of another device that was read last. */
export interface PulledCatalog {
  keyId: string;
  rev: number;
  at: number;
  count: number;
  /** By the cover's id on that device: the songs there that still lack it here. */
  missingArt: Readonly<Record<string, readonly string[]>>;
}

export const readPulled = async (deviceId: string): Promise<PulledCatalog | undefined> =>
  (await getKv<PulledCatalog>(prefix + deviceId))?.value;

export const storePulled = (deviceId: string, pulled: PulledCatalog): Promise<unknown> =>
  putKv(prefix + deviceId, pulled);

export const pulledDevices = async (): Promise<string[]> =>
  (await db.kv.where(':id').startsWith(prefix).primaryKeys()).map((id) => id.slice(prefix.length));

export const forgetPulled = (deviceIds: readonly string[]): Promise<void> =>
  db.kv.bulkDelete(deviceIds.map((id) => prefix + id));
