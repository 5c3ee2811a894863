import { expect, it, vi } from 'vitest';
import { webScanner } from './web';

type Entry = { name: string; kind: string };

const file = (name: string, readable = true): Entry & { getFile(): Promise<unknown> } => ({
  ...{ name, kind: 'file' },
  async getFile() {
    if (!readable) throw new Error('Locked');
    return { name, size: 1, type: '', lastModified: 1 };
  },
});
const folder = (name: string, entries: Entry[]) => ({
  ...{ name, kind: 'directory' },
  async *values() {
    yield* entries;
  },
});

const roots = vi.hoisted(() => ({ value: [] as unknown[] }));
vi.mock('@/core/db', async (original) => ({
  ...(await original<typeof import('@/core/db')>()),
  getKv: async () => roots,
}));

const scan = async (...entries: Entry[]) => {
  roots.value = [{ id: 'r', name: 'Music', handle: folder('Music', entries) }];
  const { songs, gaps } = (await webScanner.scanFull?.()) ?? { songs: [], gaps: undefined };
  return { refs: songs.map(({ ref }) => ref), gaps: gaps?.unreachable };
};

it('lists songs folder by folder, and says what it could not look at', async () => {
  const inside = folder('B', [file('b.mp3'), file('locked.mp3', false)]);
  expect(await scan(file('a.mp3'), file('a.txt'), file('.x.mp3'), inside, file('c.mp3'))).toEqual({
    refs: ['web:r/a.mp3', 'web:r/B/b.mp3', 'web:r/c.mp3'],
    gaps: ['web:r/B/locked.mp3'],
  });
});

it('stops at 50,000 songs, and the rest are not gone', async () => {
  const many = Array.from({ length: 50_010 }, (_, n) => file(`${n}.mp3`));
  const { refs, gaps } = await scan(...many);
  expect([refs.length, gaps]).toEqual([50_000, ['web:r/']]);
});
