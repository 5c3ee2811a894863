import type { Table } from 'dexie';
import type { TembrelDatabase } from './database';
import { defaultProfile, defaultSettings, deviceVoice, seedStation } from './seeds';
import type { Stamped } from './types';

type Fields = Readonly<Record<string, unknown>>;

const stamps = { createdAt: 0, updatedAt: 0 };

/** What screens and hosts rely on in a record of each table. */
const required: Record<string, Fields> = {
  tracks: {
    title: '',
    artist: '',
    album: '',
    source: 'local',
    ref: '',
    durationMs: 0,
    playCount: 0,
  },
  playlists: { name: '', trackIds: [], source: 'local' },
  hosts: {
    name: 'Host',
    avatar: { kind: 'monogram', value: 'H' },
    tagline: '',
    personality: '',
    style: '',
    energy: 3,
    humor: 3,
    verbosity: 2,
    language: 'en',
    catchphrases: [],
    topics: [],
    avoid: [],
    voice: deviceVoice(1, 1),
    brainId: null,
  },
  stations: { ...seedStation, name: 'Station', description: '', sources: [], hostIds: [] },
  brains: { name: '', kind: 'openai', preset: '', model: '', transport: 'device' },
  voices: { name: '', kind: 'openai-compatible', model: '', transport: 'device' },
  sttProviders: { name: '', kind: 'openai-compatible', model: '', transport: 'device' },
  breaks: { stationId: '', at: 0, lines: [], topics: [] },
  profile: { ...defaultProfile(0) },
  settings: { ...defaultSettings(0) },
  memories: { text: '', kind: 'about', source: 'you', learnedAt: 0 },
  journal: { at: 0, day: '', kind: 'said', text: '' },
  tracker: { what: '', kind: 'todo', status: 'open', key: '', source: { type: 'you', label: '' } },
};

/** Null is a value of its own in one field only: a host without a brain. */
const fits = (value: unknown, wanted: unknown): boolean =>
  wanted === null
    ? value !== undefined
    : typeof value === typeof wanted &&
      value !== null &&
      Array.isArray(value) === Array.isArray(wanted);

/** The record with what it lacks, or the same object when it lacks nothing. */
export function completeRecord<T extends object>(record: T, fields: Fields): T {
  let complete = record as Record<string, unknown>;
  for (const field in fields) {
    if (fits(complete[field], fields[field])) continue;
    if (complete === record) complete = { ...complete };
    complete[field] = fields[field];
  }
  return complete as T;
}

/**
 * Another version of the app, a broken write or a stranger's backup may leave records without what
 * the screens rely on. They are completed as they are read, so that a bad one costs itself only.
 */
export function completeWhenRead(db: TembrelDatabase): void {
  for (const table of db.tables as Table<Stamped, string>[]) {
    const fields = required[table.name];
    if (!fields) continue;
    const wanted = { ...stamps, ...fields };
    table.hook('reading', (record) => record && completeRecord(record, wanted));
  }
}
