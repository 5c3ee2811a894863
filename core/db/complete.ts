import type { Table } from 'dexie';
import type { TembrelDatabase } from './database';
import { defaultProfile, defaultSettings, deviceVoice, seedStation } from './seeds';
import type { Stamped, Track } from './types';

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

/**
 * What may be missing, but not be of another kind: an item that is due at "x" would take its whole
 * page along. Of a list each entry is looked at.
 */
const sound: Record<string, Fields> = {
  profile: {
    interests: [''],
    avoidTopics: [''],
    lifeEvents: [{ id: '', title: '', date: '' }],
    notes: [{ id: '', text: '' }],
    reminders: [{ id: '', text: '', at: 0 }],
  },
  memories: { expiresAt: 0, editedAt: 0, pattern: '', evidence: { count: 0, days: 0 } },
  tracker: {
    source: { type: 'you', label: '' },
    due: '',
    remindAt: 0,
    who: '',
    typed: '',
    snoozedUntil: 0,
    doneAt: 0,
    suggestDone: { why: '' },
  },
};

/** Null is a value of its own in one field only: a host without a brain. */
const fits = (value: unknown, wanted: unknown): boolean =>
  wanted === null
    ? value !== undefined
    : typeof value === typeof wanted &&
      value !== null &&
      Array.isArray(value) === Array.isArray(wanted);

/** The record with what it lacks, or the same object when it lacks nothing. */
function completeRecord<T extends object>(record: T, fields: Fields): T {
  let complete = record as Record<string, unknown>;
  for (const field in fields) {
    if (fits(complete[field], fields[field])) continue;
    if (complete === record) complete = { ...complete };
    complete[field] = fields[field];
  }
  return complete as T;
}

function soundValue(value: unknown, wanted: unknown): unknown {
  if (!fits(value, wanted)) return undefined;
  if (Array.isArray(wanted)) {
    const all = value as unknown[];
    const good = all.map((entry) => soundValue(entry, wanted[0])).filter((e) => e !== undefined);
    return good.every((entry, i) => entry === all[i]) && good.length === all.length ? value : good;
  }
  return typeof wanted === 'object' ? completeRecord(value as object, wanted as Fields) : value;
}

/** The record without the values that would break what reads it, or the same object. */
function soundRecord<T extends object>(record: T, fields: Fields): T {
  let mended = record as Record<string, unknown>;
  for (const field in fields) {
    const value = mended[field];
    const good = value === undefined ? value : soundValue(value, fields[field]);
    if (good === value) continue;
    if (mended === record) mended = { ...mended };
    mended[field] = good;
  }
  return mended as T;
}

/**
 * Another version of the app, a broken write or a stranger's backup may leave records without what
 * the screens rely on. They are completed as they are read, so that a bad one costs itself only.
 */
function completer(table: string): (<T extends object>(record: T) => T) | undefined {
  const fields = required[table];
  if (!fields) return undefined;
  const wanted = { ...stamps, ...fields };
  const within = sound[table] ?? {};
  return (record) => record && soundRecord(completeRecord(record, wanted), within);
}

export function completeWhenRead(db: TembrelDatabase): void {
  for (const table of db.tables as Table<Stamped, string>[]) {
    const complete = completer(table.name);
    if (complete) table.hook('reading', complete);
  }
}

/** For who reads songs beside `db`. */
export const completeTrack = completer('tracks') as (record: Track) => Track;
