/*
 * Lists, reads, saves and removes brains, voice providers and speech recognizers, all through the
 * same four operations bound to different tables.
 */
import type { Table } from 'dexie';
import { db } from './database';
import { type Draft, putStamped } from './stamp';
import type { Brain, Stamped, SttProvider, VoiceProvider } from './types';

const records = <T extends Stamped>(table: Table<T, string>) => ({
  list: (): Promise<T[]> => table.toArray(),
  get: (id: string): Promise<T | undefined> => table.get(id),
  // Writes and stamps even when nothing changed, unlike saveHost and saveStation, which compare
  // with the stored record first.
  save: (record: Draft<T>): Promise<T> => putStamped(table, record),
  remove: (id: string): Promise<void> => table.delete(id),
});

export const {
  list: listBrains,
  get: getBrain,
  save: saveBrain,
  remove: removeBrain,
} = records<Brain>(db.brains);

export const {
  list: listVoiceProviders,
  get: getVoiceProvider,
  save: saveVoice,
  remove: removeVoice,
} = records<VoiceProvider>(db.voices);

export const {
  list: listSttProviders,
  get: getSttProvider,
  save: saveStt,
  remove: removeStt,
} = records<SttProvider>(db.sttProviders);
