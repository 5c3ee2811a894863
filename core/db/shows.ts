import Dexie, { type Table } from 'dexie';
import { db } from './database';
import { type Draft, putStamped, sameRecord } from './stamp';
import type { BreakRecord, Host, Stamped, Station } from './types';

/** Equal records are not written again, so that neither live queries nor the sync wake for them. */
function saveChanged<T extends Stamped>(table: Table<T, string>, record: Draft<T>): Promise<T> {
  return db.transaction('rw', table, async () => {
    const stored = record.id ? await table.get(record.id) : undefined;
    return stored && sameRecord(stored, record) ? stored : putStamped(table, record);
  });
}

export const listHosts = (): Promise<Host[]> => db.hosts.orderBy('createdAt').toArray();
export const getHost = (id: string): Promise<Host | undefined> => db.hosts.get(id);
export const saveHost = (host: Draft<Host>): Promise<Host> => saveChanged(db.hosts, host);

/** The stations that lose the host are stamped, or another device would bring it back. */
export function removeHost(id: string): Promise<void> {
  return db.transaction('rw', db.hosts, db.stations, async () => {
    await db.hosts.delete(id);
    await db.stations
      .filter(({ hostIds }) => hostIds.includes(id))
      .modify((station) => {
        station.hostIds = station.hostIds.filter((one) => one !== id);
        station.updatedAt = Date.now();
      });
  });
}

export const listStations = (): Promise<Station[]> => db.stations.orderBy('createdAt').toArray();
export const getStation = (id: string): Promise<Station | undefined> => db.stations.get(id);
export const saveStation = (station: Draft<Station>): Promise<Station> =>
  saveChanged(db.stations, station);

export function removeStation(id: string): Promise<void> {
  return db.transaction('rw', db.stations, db.kv, async () => {
    await db.stations.delete(id);
    await db.kv.delete(`show-memory:${id}`);
  });
}

export const saveBreak = (record: Draft<BreakRecord>): Promise<BreakRecord> =>
  putStamped(db.breaks, record);

export const recentBreaks = (stationId: string, limit = 20): Promise<BreakRecord[]> =>
  db.breaks
    .where('[stationId+at]')
    .between([stationId, Dexie.minKey], [stationId, Dexie.maxKey])
    .reverse()
    .limit(limit)
    .toArray();
