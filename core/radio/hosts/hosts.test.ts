import { expect, test, vi } from 'vitest';
import { askBrain } from '@/core/brains';
import type { Brain } from '@/core/db';
import { renderClip } from '@/core/voice';
import { aHost } from '../fixture';
import { designHost, pickPreset } from './designHost';
import { previewHost } from './previewHost';

vi.mock('@/core/brains', async (original) => ({
  ...(await original<typeof import('@/core/brains')>()),
  askBrain: vi.fn(),
}));
vi.mock('@/core/voice', () => ({ renderClip: vi.fn(async () => ({})), playVoicePreview: vi.fn() }));
const brain = { id: 'b', kind: 'openai' } as Brain;

test.each([
  ['A chill lo-fi surfer who loves relaxing', { name: 'Kai', emoji: '🌊' }],
  ['Funny host called jazz', { name: 'Jazz', emoji: '🎭', humor: 5 }],
  ['Someone', { name: 'Sunny', tagline: 'Coffee, good news and great songs' }],
])('"%s" without a brain', async (description, fields) => {
  expect(await designHost(description)).toMatchObject({ usedAi: false, fields });
  const { personality } = pickPreset(description);
  expect(personality === description).toBe(description.length > 30);
});

const base = pickPreset('Funny');
test.each([
  [
    '{"name":"Max","energy":9,"topics":"jazz, puns, , rain"}',
    { ...base, name: 'Max', topics: ['jazz', 'puns', 'rain'], catchphrases: [], avoid: [] },
  ],
  [
    'Here: {"name": "Max", "humor": 2.4, "emoji": "Look: 👨‍🚀!", "avoid": ["news"], ',
    {
      ...base,
      name: 'Max',
      humor: 2,
      emoji: '👨‍🚀',
      topics: [],
      catchphrases: [],
      avoid: ['news'],
    },
  ],
])('a brain’s reply %s is read as far as it goes', async (reply, fields) => {
  vi.mocked(askBrain).mockResolvedValueOnce(reply);
  expect(await designHost('Funny', brain)).toEqual({ usedAi: true, fields });
});

test('a reply with nothing in it fails', async () => {
  vi.mocked(askBrain).mockResolvedValueOnce('{name: Max}');
  await expect(designHost('Funny', brain)).rejects.toThrow('The brain did not return a host.');
});

test('a preview opens a show in one line, with the real time', async () => {
  const onLines = vi.fn();
  const lines = await previewHost(aHost('Maya'), { onLines });
  expect(lines).toHaveLength(1);
  expect(lines[0]?.text).toMatch(/Tembrel/);
  expect(lines[0]?.text).not.toContain('{');
  expect(onLines).toHaveBeenCalledWith(lines);
  expect(vi.mocked(renderClip).mock.lastCall?.[1]).toBe(lines[0]?.text);
});
