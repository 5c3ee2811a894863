import { readdirSync, readFileSync } from 'node:fs';
import { dirname, join, normalize } from 'node:path';

/** From the highest room to the lowest. Imports point down this list, never up. */
const rooms = [
  'app',
  'screens',
  'stores',
  'components',
  'core/calls',
  'core/agent',
  'core/radio',
  'core/research',
  'core/memory',
  'core/headsup',
  'core/devices',
  'core/voice',
  'core/brains',
  'core/services',
  'core/folders',
  'core/account',
  'core/music',
  'core/player',
  'core/server',
  'core/platform',
  'core/db',
  'core/flow',
  'core/text',
];

/** Their files are imported one by one: a screen is fetched alone. */
const openRooms = ['app', 'screens'];

/** Only these know a package that the rest reaches through them. */
const packageRooms: Record<string, string> = { dexie: 'core/db', zustand: 'core/flow' };

const roomOf = (path: string) => rooms.find((room) => path === room || path.startsWith(`${room}/`));
const isTest = (path: string) => /\.test\.|\bfixtures?(\.tsx?)?$/.test(path);

/** What is wrong with an import, and where it may go instead; nothing when it may stay. */
export function importFault(
  file: string,
  specifier: string,
  { fetched = false } = {},
): string | undefined {
  const owner = packageRooms[specifier.split('/')[0] ?? ''];
  if (owner && !file.startsWith(`${owner}/`) && !isTest(file)) {
    return `only ${owner} knows "${specifier}"; ask it for what you need`;
  }
  const target = specifier.startsWith('@/')
    ? specifier.slice(2)
    : specifier.startsWith('.') && normalize(join(dirname(file), specifier));
  const from = roomOf(file);
  if (!target || !from) return undefined;
  const to = roomOf(target);
  if (!to) {
    if (isTest(file) || !/^(bench|journeys|scripts)\//.test(target)) return undefined;
    return `${target} is for tests and trials; the app does without it`;
  }
  if (from === to) return undefined;
  if (rooms.indexOf(to) < rooms.indexOf(from)) {
    return from.startsWith('core/') && to.startsWith('core/')
      ? `${to} stands above ${from}; put a function that does nothing into ${from}/ports.ts, and let start-up fill it`
      : `${to} stands above ${from}; hand it in from there, or move what both need to ${from} or lower`;
  }
  if (from === 'components' && rooms.indexOf(to) < rooms.indexOf('core/server')) {
    return `the kit knows no service; give ${to}'s result to the component as a property`;
  }
  // What is fetched later is fetched by its file: an index would bring the whole room.
  if (fetched || openRooms.includes(to) || target === to) return undefined;
  if (isTest(target) || target.endsWith('.css')) return undefined;
  return `goes past the index of ${to}; import '@/${to}', and let its index.ts give what you need`;
}

const importPattern = /(?:\bfrom|\bimport(\()?|\bvi\.(?:do)?mock\()\s*'([^'\n]+)'/g;

/** Every import that breaks the order of the rooms, with its line. */
export function importFaults(): string[] {
  const faults: string[] = [];
  for (const top of new Set(rooms.map((room) => room.split('/')[0] ?? room))) {
    for (const name of readdirSync(top, { recursive: true, encoding: 'utf8' })) {
      if (!/\.tsx?$/.test(name)) continue;
      const file = join(top, name).replaceAll('\\', '/');
      const text = readFileSync(file, 'utf8');
      for (const { 1: call, 2: specifier = '', index } of text.matchAll(importPattern)) {
        const fault = importFault(file, specifier, { fetched: call !== undefined });
        const line = text.slice(0, index).split('\n').length;
        if (fault) faults.push(`${file}:${line} '${specifier}': ${fault}.`);
      }
    }
  }
  return faults;
}
