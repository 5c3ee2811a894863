/*
 * Stores hosts, stations and breaks. Saving a host or station goes through saveChanged, which
 * rereads the stored record, lays the editor's changes over it with withChanges and hands the
 * result to putStamped only if more than stamps differ. Breaks go to putStamped directly. Removing
 * a host or a station also updates a second table in the same transaction, so neither half happens
 * alone.
 */
import Dexie, { type Table } from 'dexie';
import { canonicalJson } from '@/core/text';
import { db } from './database';
import { type Draft, editTime, putStamped, sameRecord } from './stamp';
import type { BreakRecord, Host, Stamped, Station } from './types';

/**
 * Equal records are not written again, so that neither live queries nor the sync wake for them.
 * `from` is what an editor started with: only the fields that it changed are written, since another
 * tab may have saved the others meanwhile.
 */
function saveChanged<T extends Stamped>(
  table: Table<T, string>,
  record: Draft<T>,
  from?: T,
): Promise<T> {
  return db.transaction('rw', table, async () => {
    const stored = record.id ? await table.get(record.id) : undefined;
    // If the record was deleted meanwhile there is nothing to merge into, and the whole draft is
    // written.
    const next = stored && from ? withChanges(stored, from, record) : record;
    return stored && sameRecord(stored, next) ? stored : putStamped(table, next);
  });
}

function withChanges<T extends Stamped>(stored: T, from: T, record: Draft<T>): Draft<T> {
  const merged = { ...stored } as Record<string, unknown>;
  const before = from as object as Record<string, unknown>;
  const after = record as object as Record<string, unknown>;
  // Keys of both sides, so that a field the editor dropped is noticed too. If the name went from A
  // to B while another tab stored a new color, the result has name B and that new color.
  for (const key of new Set([...Object.keys(before), ...Object.keys(after)])) {
    // A missing field and null count as equal, so going from one to the other is no change.
    if (canonicalJson(before[key] ?? null) === canonicalJson(after[key] ?? null)) continue;
    if (after[key] === undefined) delete merged[key];
    else merged[key] = after[key];
  }
  return merged as Draft<T>;
}

export const listHosts = (): Promise<Host[]> => db.hosts.orderBy('createdAt').toArray();
export const getHost = (id: string): Promise<Host | undefined> => db.hosts.get(id);
export const saveHost = (host: Draft<Host>, from?: Host): Promise<Host> =>
  saveChanged(db.hosts, host, from);

/** The stations that lose the host are stamped, or another device would bring it back. */
export function removeHost(id: string): Promise<void> {
  return db.transaction('rw', db.hosts, db.stations, async () => {
    await db.hosts.delete(id);
    await db.stations
      .filter(({ hostIds }) => hostIds.includes(id))
      .modify((station) => {
        station.hostIds = station.hostIds.filter((one) => one !== id);
        station.updatedAt = editTime(station);
      });
  });
}

export const listStations = (): Promise<Station[]> => db.stations.orderBy('createdAt').toArray();
export const getStation = (id: string): Promise<Station | undefined> => db.stations.get(id);
export const saveStation = (station: Draft<Station>, from?: Station): Promise<Station> =>
  saveChanged(db.stations, station, from);

export function removeStation(id: string): Promise<void> {
  return db.transaction('rw', db.stations, db.kv, async () => {
    await db.stations.delete(id);
    await db.kv.delete(`show-memory:${id}`);
  });
}

export const saveBreak = (record: Draft<BreakRecord>): Promise<BreakRecord> =>
  putStamped(db.breaks, record);

/**
 * The range spans every time of one station. Reversing before the limit yields the newest breaks,
 * latest first.
 */
export const recentBreaks = (stationId: string, limit = 20): Promise<BreakRecord[]> =>
  db.breaks
    .where('[stationId+at]')
    .between([stationId, Dexie.minKey], [stationId, Dexie.maxKey])
    .reverse()
    .limit(limit)
    .toArray();
