/*
 * Checks the update logic without a shell or a network: the desktop view for each install phase,
 * the parsing and judging of Android releases, the stored hourly check, and the comparing of
 * versions. The Android checks get their clock and fetch function as arguments but use the real
 * key-value store, which is emptied before each of them.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import { db, getKv } from '@/core/db';
import type { DesktopInstall, DesktopUpdate } from '@/core/platform';
import { androidUpdateDecision, parseReleaseManifest } from './androidRelease';
import { checkAndroidUpdate, snoozeAndroidUpdate } from './androidUpdates';
import { desktopUpdateView } from './desktopView';
import { compareVersions } from './webUpdate';

/**
 * Installed as a package, which is why the ready phase below says "Install" and not "Restart to
 * update".
 */
const update: DesktopUpdate = { version: '0.2.0', install: 'deb', size: 10_000_000 };

describe('an update of the desktop app', () => {
  const half = { phase: 'downloading', received: 5_000_000, total: 10_000_000 } as const;
  // Each row pairs an install state with the part of the view that matters for it. The 0.1.9 row
  // has the same half-done download as the one above, but for another version, so it must leave no
  // trace.
  const cases: [DesktopInstall, object][] = [
    [{ phase: 'idle' }, { canStart: true, startLabel: 'Update now' }],
    [half, { busy: true, canStart: false, later: false, percent: 50 }],
    [
      { ...half, background: true },
      { quiet: true, canStart: true, later: true },
    ],
    [
      { ...half, version: '0.1.9' },
      { busy: false, startLabel: 'Update now' },
    ],
    [{ phase: 'downloading', received: 1, total: 0 }, { percent: 0 }],
    [{ phase: 'ready' }, { ready: true, startLabel: 'Install', tone: 'success' }],
    [
      { phase: 'failed', message: 'No room.' },
      { startLabel: 'Try again', line: 'No room.' },
    ],
    [
      { phase: 'failed', code: 'no_update', message: 'Nothing new.' },
      { failed: false, startLabel: 'Update now', line: 'Nothing new.' },
    ],
    [
      { phase: 'opened', path: "/media/a'b;id.deb" },
      { command: "sudo apt install '/media/a'\\''b;id.deb'" },
    ],
    [{ phase: 'opened', path: '/tmp/t_0.2.deb' }, { command: 'sudo apt install /tmp/t_0.2.deb' }],
  ];
  it.each(cases)('that is at %j shows %j', (install, view) => {
    // Compares only the fields that the row names.
    expect(desktopUpdateView({ update, install })).toMatchObject(view);
  });

  it('waits for the end of a call', () => {
    const install: DesktopInstall = { phase: 'failed', message: 'No room.' };
    const wait = 'Finish your call first: updating restarts Tembrel.';
    // Without a state the waiting text stands alone; with a failure it has to follow the message
    // and keep the error tone.
    const during = (state?: DesktopInstall) =>
      desktopUpdateView({ update, install: state, callLive: true });
    expect(during()).toMatchObject({ canStart: false, line: wait });
    expect(during(install)).toMatchObject({ line: `No room. ${wait}`, tone: 'error' });
  });
});

/**
 * Passes as it stands, so each row below fails by its one changed field. The capital letters in
 * the hash are accepted.
 */
const manifest = {
  version: '0.2.0',
  versionCode: 42,
  url: 'https://site.example/tembrel.apk',
  sha256: 'A'.repeat(64),
};

describe('a release for Android', () => {
  // In order: a code of 0, a code given as text, a version of two parts, plain http to another
  // host, a user name in the address, and a hash one digit short.
  it.each([
    { versionCode: 0 },
    { versionCode: '42' },
    { version: '0.2' },
    { url: 'http://site.example/a.apk' },
    { url: 'https://ann@site.example/a.apk' },
    { sha256: 'a'.repeat(63) },
  ])('with %j is none', (wrong) => {
    expect(parseReleaseManifest({ ...manifest, ...wrong })).toBeUndefined();
  });

  it('is offered, or insisted on, or left for later', () => {
    const release = parseReleaseManifest({ ...manifest, minimumSupported: 41 });
    const snoozed = { versionCode: 42, until: 100 };
    // With release 42, minimum 41 and a snooze until 100: build 40 is below the minimum, so the
    // snooze doesn't count; build 41 is quiet at 50 and gets the offer at 150; build 42 already
    // has it.
    const kind = (installed: number, now: number) =>
      androidUpdateDecision(release, installed, { snoozed }, now).kind;
    expect([kind(40, 50), kind(41, 50), kind(41, 150), kind(42, 150)]).toEqual([
      'required',
      'none',
      'available',
      'none',
    ]);
  });
});

describe('the check for one', () => {
  // A stored answer or snooze from one test would otherwise decide the next one.
  beforeEach(() => db.kv.clear());
  // The clock stands less than an hour after zero, yet the first check still asks, because no
  // source is stored for this address.
  const asked = { installedCode: 41, url: 'https://site.example/latest.json', now: 1_000_000 };

  it('asks once an hour and goes by the last answer while the site fails', async () => {
    let calls = 0;
    const fetchJson = async () => {
      // The first call gets the manifest and every later one fails.
      if (calls++) throw new Error('offline');
      return manifest;
    };
    const check = (more = {}) => checkAndroidUpdate({ ...asked, fetchJson, ...more });
    expect((await check()).kind).toBe('available');
    expect((await check()).kind).toBe('available');
    expect(calls).toBe(1);
    // Exactly one hour is no longer within the hour, so this asks again, fails and falls back to
    // the stored release.
    expect((await check({ now: asked.now + 3_600_000 })).kind).toBe('available');
    await expect(check({ force: true, throwOnFail: true })).rejects.toThrow('offline');
  });

  it('keeps what the listener put off while it ran', async () => {
    const fetchJson = async () => {
      // Stored after the check has read its state and before it saves, so the check must build on
      // the entry as it is by then. The snooze runs from the same clock and is still valid, which
      // gives "none".
      await snoozeAndroidUpdate(42, asked.now);
      return manifest;
    };
    expect((await checkAndroidUpdate({ ...asked, fetchJson })).kind).toBe('none');
    expect((await getKv('update:direct'))?.value).toMatchObject({ snoozed: { versionCode: 42 } });
  });
});

// Parts are compared as numbers, so 26 is above 3. A missing part counts as 0, and a part such as
// "0-beta" makes the pair incomparable, which also gives 0.
it.each([
  ['0.1.26', '0.1.3', 1],
  ['0.2', '0.1.26', 1],
  ['0.1', '0.1.0', 0],
  ['0.1.9', '0.1.10', -1],
  ['0.2.0-beta', '0.1.0', 0],
])('of %s and %s the newer one is found', (a, b, newer) => {
  expect(compareVersions(a, b)).toBe(newer);
});
