/*
 * Checks the merge of two sync documents, the first-meeting decisions built on it and the document
 * hash. Hosts are written as short texts that helpers turn into records, with small numbers for
 * times, so a case reads as who held what and when. Most merge cases go through one table, whose
 * runner builds both documents and an optional base, merges them and turns the surviving hosts
 * back into text. The other tests call the functions directly for lists, settings and profiles.
 */
import { expect, it } from 'vitest';
import { defaultProfile, type Host, seedHosts, type Time } from '@/core/db';
import { aHost } from '@/core/db/fixture';
import { dayMs } from '@/core/text';
import { docHash, fnv1a64 } from './hash';
import { joinQuestion, overwritesAccount } from './join';
import { mergeSyncDoc } from './merge';
import type { JoinMode, SyncBase, SyncDoc } from './types';

/**
 * Late enough that a time 91 days earlier is still positive.
 */
const now = 200 * dayMs;

const doc = (over: Partial<SyncDoc> = {}): SyncDoc => ({
  hosts: [],
  stations: [],
  brains: [],
  voices: [],
  sttProviders: [],
  playlists: [],
  memories: [],
  tracker: [],
  deleted: {},
  ...over,
});

const [seed] = seedHosts as [Host];
/** "nova 5 Deep": the host Nova as of time 5, with that tagline. "seed" is an untouched first host. */
function host(text: string): Host {
  // Id and time are the first two words and the rest is the tagline, so a tagline may hold spaces
  // but not the ", " that separates hosts.
  const [id = '', at = '0', ...words] = text.split(' ');
  const tagline = words.join(' ');
  if (id === 'seed') return { ...seed, createdAt: 1, updatedAt: 1 };
  // One unit of time is 10,000 ms, well past the 1,000 ms within which a first host counts as
  // never saved. With plain milliseconds "maya 2 x" would pass for untouched and its edit would
  // lose.
  const edited = { createdAt: 0, updatedAt: Number(at) * 10_000, tagline };
  return id === 'maya' ? { ...seed, ...edited } : aHost(id, edited);
}

const hosts = (text = ''): Host[] => (text ? text.split(', ').map(host) : []);

/**
 * Stamps are scaled like the hosts' times, because the merge takes a record as unchanged when its
 * time equals the stamp exactly.
 */
const base = (stamps: Record<string, Time>, more: Partial<SyncBase> = {}): SyncBase => ({
  userId: 'ada',
  rev: 1,
  stamps: {
    hosts: Object.fromEntries(Object.entries(stamps).map(([id, at]) => [id, at * 10_000])),
  },
  deleted: {},
  hash: '',
  ...more,
});

interface Meeting {
  /**
   * Left out, there is no base and the two sides meet for the first time; an empty object is a
   * base that knows no hosts.
   */
  agreed?: Record<string, number>;
  here?: string;
  there?: string;
  /** When hosts were deleted there, and here. */
  goneThere?: Record<string, number>;
  goneHere?: Record<string, number>;
  join?: JoinMode;
}

const marks = (times: Record<string, number> = {}) =>
  Object.fromEntries(Object.entries(times).map(([id, at]) => [`hosts:${id}`, at * 10_000]));

function meet({ agreed, here, there, goneThere, goneHere, join }: Meeting): string {
  // Later than every time in the table, the latest being 100,000, and early enough that no
  // deletion mark has run out.
  const at = 1_000_000;
  const merged = mergeSyncDoc(
    agreed && base(agreed),
    doc({ hosts: hosts(here) }),
    doc({ hosts: hosts(there), deleted: marks(goneThere) }),
    at,
    { join, noted: marks(goneHere) },
  );
  // The merge lists this device's records before those that only the account has, so sorting keeps
  // the expected text independent of that order.
  const kept = merged.hosts.map(({ name, tagline }) => `${name} ${tagline}`.trim()).sort();
  // A surviving host must not carry a deletion mark too, or the merged document would call it both
  // alive and deleted.
  for (const { id } of merged.hosts) expect(merged.deleted).not.toHaveProperty(`hosts:${id}`);
  return kept.join(', ');
}

// Where one side lacks a host, the later of its stamp and its deletion mark decides. With a stamp
// of 1 and a host still at 1, 10,000 is not above 10,000 and the host goes; rewritten at 10
// against a deletion at 9, 100,000 beats 90,000 and it stays.
it.each<[string, Meeting, string]>([
  ['the later of two edits holds', { agreed: { a: 1 }, here: 'a 5 x', there: 'a 4 y' }, 'a x'],
  [
    'of two edits in one moment, the account’s',
    { here: 'a 5 x', there: 'a 5 y', agreed: {} },
    'a y',
  ],
  ['who alone changed it is right', { agreed: { a: 9 }, here: 'a 5 x', there: 'a 9 y' }, 'a x'],
  [
    'an edit beats an untouched first host',
    { agreed: {}, here: 'maya 2 x', there: 'seed' },
    'Maya x',
  ],
  [
    'an edit that was undone stays undone',
    { agreed: { 'seed-host-maya': 2 }, here: 'maya 2 x', there: `maya 5 ${seed.tagline}` },
    `Maya ${seed.tagline}`,
  ],
  ['deleted there, untouched here', { agreed: { a: 1 }, here: 'a 1', goneThere: { a: 3 } }, ''],
  ['deleted there, edited here later', { agreed: { a: 1 }, here: 'a 4', goneThere: { a: 3 } }, 'a'],
  ['deleted there so long ago that no mark is left', { agreed: { a: 1 }, here: 'a 1' }, ''],
  ['deleted here, untouched there', { agreed: { a: 1 }, there: 'a 1' }, ''],
  [
    'deleted here at nine, rewritten there at ten, landed at eleven',
    { agreed: { a: 1 }, goneHere: { a: 9 }, there: 'a 10 new' },
    'a new',
  ],
  ['made here', { agreed: {}, here: 'a 1' }, 'a'],
  ['made there', { agreed: {}, there: 'a 1' }, 'a'],
  ['joining: both hold it', { here: 'a 9 x, b 1', there: 'a 1 y' }, 'a y, b'],
  ['joining: a first host that was edited here', { here: 'maya 2 x', there: 'seed' }, 'Maya x'],
  [
    'joining with what is new',
    { join: 'add-new', here: 'maya 2 x, b 1', there: 'seed' },
    `Maya ${seed.tagline}, b`,
  ],
  ['joining without anything', { join: 'account', here: 'b 1', there: 'a 1' }, 'a'],
  ['joining: first hosts don’t come along', { here: 'seed', there: 'a 1' }, 'a'],
  ['joining: what the account deleted', { here: 'b 1', there: 'a 1', goneThere: { b: 2 } }, 'a'],
])('%s', (_, meeting, left) => {
  expect(meet(meeting)).toBe(left);
});

it('loses nothing to a server that has lost the account’s document', () => {
  // The host's time equals its stamp, so if the stamp counted, its absence from the account would
  // read as a deletion. Without a remote document the merge ignores stamps.
  const here = doc({ hosts: hosts('a 1') });
  expect(mergeSyncDoc(base({ a: 1 }), here, undefined, now).hosts).toEqual(here.hosts);
});

it('keeps a list that an older app’s document doesn’t know', () => {
  const stt = { ...host('a 1'), kind: 'openai' } as unknown as SyncDoc['sttProviders'][0];
  const { sttProviders: _, ...older } = doc();
  // The stamp matches the record's time, which would drop the record if the absent list were taken
  // for an empty one.
  const agreed = base({}, { stamps: { sttProviders: { a: 10_000 } } });
  const merged = mergeSyncDoc(agreed, doc({ sttProviders: [stt] }), older, now);
  expect(merged).toMatchObject({ sttProviders: [stt], deleted: {} });
});

it('forgets a deletion after 90 days', () => {
  const deleted = { 'hosts:old': now - 91 * dayMs, 'hosts:new': now - 89 * dayMs };
  const merged = mergeSyncDoc(undefined, doc({ deleted }), doc({ deleted }), now);
  expect(Object.keys(merged.deleted)).toEqual(['hosts:new']);
});

it('adds up services that two devices connected, and leaves out what one disconnected', () => {
  const settings = (updatedAt: number, ...services: string[]) => ({
    updatedAt,
    connections: Object.fromEntries(services.map((name) => [name, { connected: true }])),
  });
  const services = (here: SyncDoc['settings'], there: SyncDoc['settings']) => {
    // Both sides last agreed at 5, so settings with that time count as unchanged.
    const agreed = base({}, { settingsAt: 5 });
    const merged = mergeSyncDoc(agreed, doc({ settings: here }), doc({ settings: there }), now);
    return [Object.keys(merged.settings?.connections ?? {}).sort(), merged.settings?.updatedAt];
  };
  // Both sides changed since 5, so their services are united. Neither side had that union, so it
  // gets a time of its own: the later of 7 and 6, plus 1.
  expect(services(settings(7, 'notion'), settings(6, 'youtube'))).toEqual([
    ['notion', 'youtube'],
    8,
  ]);
  // This device is still at 5, so the account's settings are taken whole with their time 6, and
  // youtube stays disconnected.
  expect(services(settings(5, 'notion', 'youtube'), settings(6, 'notion'))).toEqual([
    ['notion'],
    6,
  ]);
});

const listener = { ...defaultProfile(1), name: 'Ada' };

it('asks before this device adds anything of its own', () => {
  const account = doc({ hosts: hosts('nova 1'), profile: defaultProfile(1) });
  const plain = doc({ hosts: hosts('seed'), profile: defaultProfile(1) });
  // An untouched first host doesn't come along and the profile is empty, so there is nothing to
  // ask about.
  expect(joinQuestion(plain, account, 0, now)).toEqual({ kind: 'merge' });
  // Here the account is the one with nothing of its own, so even a new host and three songs raise
  // no question.
  expect(joinQuestion(doc({ hosts: hosts('b 1') }), plain, 3, now)).toEqual({ kind: 'merge' });
  // The edited first host replaces the account's untouched one and therefore counts as added, just
  // like the host that is new to it.
  const own = doc({ hosts: [...hosts('maya 3 x'), aHost('b', { name: '' })], profile: listener });
  expect(joinQuestion(own, { ...account, hosts: hosts('nova 1, seed') }, 2, now)).toMatchObject({
    adds: { hosts: ['Maya', 'Untitled'], stations: [], brains: 0, profile: true, songs: 2 },
  });
});

it('knows when a first meeting would turn most of an account into something else', () => {
  const account = doc({ hosts: hosts('a 1, b 1, c 1, d 1, e 1') });
  const changed = (text: string) => overwritesAccount(account, doc({ hosts: hosts(text) }), now);
  // One host is rewritten and one is missing: 2 changes, below the minimum of 3.
  expect(changed('a 1, b 1, c 1, d 1 x')).toBe(false);
  // One host is rewritten and two are missing: 3 of 5, which is more than half.
  expect(changed('a 1, b 1, c 1 x')).toBe(true);
});

it('has one hash for a document, whatever the order of its records', () => {
  const hash = (text: string) => docHash(doc({ hosts: hosts(text) }));
  expect(hash('a 1, b 2')).toBe(hash('b 2, a 1'));
  // The two texts differ just in the time of b, so times are part of what is hashed.
  expect(hash('a 1, b 2')).not.toBe(hash('a 1, b 3'));
  // FNV-1a as published, for a text whose letters are one byte each.
  expect(fnv1a64('foobar')).toBe(0x85944171f73967e8n.toString(36));
});
