/*
 * Tests the import rules on two levels: made-up imports go through importFault one at a time, then
 * importFaults reads the real source folders. Refused cases are matched by a piece of their
 * message, so new wording in the rules can fail them. The last test finds the folders relative to
 * the working directory, so it has to run from the project's root.
 */
import { expect, it } from 'vitest';
import { importFault, importFaults } from './rooms';

it.each([
  ['core/music/a.ts', '@/core/radio', 'core/music/ports.ts'],
  ['core/music/library/a.ts', '../../radio/ports', 'core/music/ports.ts'],
  ['core/db/a.ts', '@/stores', 'hand it in'],
  ['screens/library/a.tsx', '@/app/theme', 'hand it in'],
  ['screens/library/a.tsx', '@/core/music/library/albums', "import '@/core/music'"],
  ['core/radio/a.ts', '../music/library/albums', "import '@/core/music'"],
  ['components/a.tsx', '@/core/player', 'as a property'],
  ['core/music/a.ts', 'dexie', 'only core/db'],
  ['core/music/a.ts', '@/bench/songs', 'for tests'],
])('%s may not import %s', (file, specifier, instead) => {
  expect(importFault(file, specifier)).toContain(instead);
});

it.each([
  ['core/radio/a.ts', '@/core/music'],
  ['core/radio/plan/a.ts', '../ports'],
  ['app/routes.tsx', '@/screens/library/library'],
  ['core/music/a.test.ts', '@/bench/songs'],
  ['core/radio/director/a.fixture.ts', '@/core/player/player.fixture'],
])('%s may import %s', (file, specifier) => {
  expect(importFault(file, specifier)).toBeUndefined();
});

it('fetches a file of another room by its name', () => {
  expect(importFault('app/a.ts', '@/stores/onDemand', { fetched: true })).toBeUndefined();
  // Fetching lifts the rule about the index, not the order of the rooms: core/radio stands above
  // core/db, so the answer still names core/db/ports.ts.
  expect(importFault('core/db/a.ts', '@/core/radio/x', { fetched: true })).toContain('ports.ts');
});

it('holds for every import of the app', () => {
  expect(importFaults()).toEqual([]);
});
