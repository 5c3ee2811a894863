/*
 * Runs switchSource through a table of cases: a station's sources before, one switch flipped, and
 * the sources expected after, each written as names from a small fixture.
 */
import { expect, test } from 'vitest';
import type { StationSource } from '@/core/db';
import { switchSource } from './sources';

const sources: Record<string, StationSource> = {
  library: { kind: 'library' },
  liked: { kind: 'liked' },
  playlist: { kind: 'playlist', ref: 'a' },
  another: { kind: 'playlist', ref: 'b' },
  stream: { kind: 'stream', ref: 's' },
  otherStream: { kind: 'stream', ref: 't' },
  anyapp: { kind: 'anyapp' },
};
const named = (names: string) => names.split(' ').flatMap((name) => sources[name] ?? []);

test.each([
  ['library', '+liked', 'library liked'],
  ['playlist another', '-playlist', 'another'],
  ['library', '-library', ''],
  ['library liked', '+stream', 'stream'],
  ['stream', '+otherStream', 'otherStream'],
  ['stream', '-stream', 'library'],
  ['stream', '+liked', 'liked'],
  ['anyapp', '-anyapp', 'library'],
])('a station of "%s" after %s plays "%s"', (before, change, after) => {
  // The sign is cut off before the lookup: '+liked' finds the liked source and is passed on as
  // true, while '-stream' is passed on as false.
  const [source = sources.library] = named(change.slice(1));
  if (!source) throw new Error('No such source');
  expect(switchSource(named(before), source, change.startsWith('+'))).toEqual(named(after));
});
