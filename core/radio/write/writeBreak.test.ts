import { beforeEach, describe, expect, test, vi } from 'vitest';
import { askBrain, type BrainRequest, decide } from '@/core/brains';
import type { Brain, Host } from '@/core/db';
import { aBreak, aHost, aPacket, aPlan, aStation, openQuestion, song } from '../fixture';
import type { BreakPacket, BreakPlan } from '../types';
import { writeBreak } from './writeBreak';

let decisions: 'off' | 'chat' = 'off';
vi.mock('@/core/brains', async (original) => ({
  ...(await original<typeof import('@/core/brains')>()),
  askBrain: vi.fn(),
  decide: vi.fn(),
  activeDecisionConnection: async () => ({ id: decisions, kind: decisions, model: '', base: '' }),
}));
const ask = vi.mocked(askBrain);

const brain = (id: string) => ({ id, kind: 'openai', name: id }) as Brain;
const brains = new Map(['b', 'c', 'd'].map((id) => [id, brain(id)]));
const maya = aHost('Maya', { brainId: 'b' });
const leo = aHost('Leo', { brainId: 'c' });
const nia = aHost('Nia', { brainId: 'd' });
const scripted = aHost('Otto');
const fact = { segment: 'funFacts' as const, key: 'fact:1' };
const weather = { segment: 'weather' as const, key: 'weather' };

const write = (hosts: Host[], plan: Partial<BreakPlan> = {}, packet: Partial<BreakPacket> = {}) =>
  writeBreak({
    station: aStation(),
    hosts,
    brains,
    plan: aPlan({ items: [weather], lines: 4, ...plan }),
    packet: aPacket({ songAfter: song('Paper Boats', ''), ...packet }),
    rand: () => 0,
  });
const said = async (...given: Parameters<typeof write>) =>
  (await write(...given)).lines.map(({ hostId, text }) => `${hostId}: ${text}`);
const replies = (...texts: (string | Error)[]) => {
  for (const text of texts) {
    if (text instanceof Error) ask.mockRejectedValueOnce(text);
    else ask.mockResolvedValueOnce(text);
  }
};
const request = (n: number) => ask.mock.calls[n]?.[1] as BrainRequest;

beforeEach(() => {
  ask.mockReset().mockRejectedValue(new Error('Out of replies'));
  vi.mocked(decide).mockReset();
  decisions = 'off';
  vi.spyOn(console, 'warn').mockImplementation(() => {});
});

describe('one host', () => {
  test('writes the whole break in one request, and names the next song', async () => {
    replies('{"lines":[{"host":"Maya","text":"Rain it is."}]}');
    expect(await said([maya], { intro: true })).toEqual(["maya: Rain it is. Here's Paper Boats."]);
    expect(request(0)).toMatchObject({ json: true, maxTokens: 520 });
  });

  test('is asked once more when the reply can’t be read', async () => {
    replies('{}', 'Rain it is.');
    expect(await said([maya])).toEqual(['maya: Rain it is.']);
    replies('{}', '{}');
    await expect(write([maya])).rejects.toThrow('The brain did not write any lines');
  });

  test('says nothing twice, makes no speeches and knows what time of day it is', async () => {
    const speech = 'And that reminds me of a long walk along the river, number';
    const numbers = ['one', 'two', 'three', 'four', 'five', 'six', 'seven', 'eight', 'nine'];
    const lines = [
      `Good evening, Robin! I could hear that all day. ${numbers.map((n) => `${speech} ${n}.`).join(' ')}`,
      'What a song! Good evening, Robin!',
      'What a song!',
      'Know what I like here? Nobody rushes us. It still rains out there.',
    ];
    replies(JSON.stringify({ lines }));
    const aired = 'I could hear that all day. Know what I like here? Nobody rushes us.';
    const recentBreaks = [aBreak(8, [], [{ hostId: 'maya', text: aired }])];
    const [first = '', ...others] = await said([maya], {}, { recentBreaks });
    expect(first).toMatch(/^maya: Good morning, Robin! And that reminds me .* one\. .* five\.$/);
    expect(others).toEqual(['maya: What a song!', 'maya: It still rains out there.']);
  });

  test('without a brain reads the templates', async () => {
    expect(await write([scripted])).toMatchObject({ mode: 'builtin' });
    expect(ask).not.toHaveBeenCalled();
  });
});

describe('two hosts', () => {
  test('write in turns, each hearing the other', async () => {
    replies('Rain it is.', 'Bring a hat, Maya.', 'I will.\nLeo: Good.', 'Off we go.');
    expect(await said([maya, leo])).toEqual([
      'maya: Rain it is.',
      'leo: Bring a hat, Maya.',
      'maya: I will.',
      'leo: Off we go.',
    ]);
    expect(request(2).messages.slice(0, -1)).toEqual([
      { role: 'user', content: 'Previously on this station:' },
      { role: 'assistant', content: 'Rain it is.' },
      { role: 'user', content: 'Heard Leo: Bring a hat, Maya.' },
    ]);
  });

  test('one of them may read templates', async () => {
    replies('Rain it is.', 'Bye.');
    const lines = await said([maya, scripted], { lines: 3 });
    expect(lines).toEqual(['maya: Rain it is.', expect.stringMatching(/^otto: /), 'maya: Bye.']);
  });

  test('keep what they have when a brain fails, unless it is the first line', async () => {
    replies('Rain it is.', new Error('boom'));
    expect(await said([maya, leo])).toEqual(['maya: Rain it is.']);
    replies(new Error('boom'));
    await expect(write([maya, leo])).rejects.toThrow('boom');
  });
});

describe('among themselves', () => {
  const talk = { items: [fact] };

  test('without a decision model the second host answers, and that is it', async () => {
    replies('Pianos are soft and loud.', 'So am I.');
    expect(await said([maya, leo], talk)).toHaveLength(2);
  });

  test('a question to nobody is left for a later break', async () => {
    replies('Who plays? [show:ask]');
    const { lines } = await write([maya, leo, nia], talk);
    expect(lines).toEqual([{ hostId: 'maya', text: 'Who plays?', showCue: 'ask', deferred: true }]);
  });

  test('the decision model hears the talk and picks who answers', async () => {
    decisions = 'chat';
    vi.mocked(decide).mockResolvedValueOnce('h1').mockResolvedValueOnce('none');
    replies('Who plays? [show:ask]', 'I do. [show:reply]');
    const { lines } = await write([maya, leo, nia], talk);
    expect(lines).toMatchObject([{ addressedTo: 'nia' }, { hostId: 'nia', showCue: 'reply' }]);
    expect(vi.mocked(decide).mock.calls[0]?.[1]).toEqual({
      candidates: ['Leo', 'Nia'],
      heard: [{ name: 'Maya', text: 'Who plays?' }],
    });
  });

  test('it never hears of the listener', async () => {
    decisions = 'chat';
    replies('Robin has a piano.');
    expect(await said([maya, leo, nia], talk)).toHaveLength(1);
    expect(decide).not.toHaveBeenCalled();
  });

  test('the host who was asked earlier opens with the answer', async () => {
    replies('Polka. [show:reply]', 'Ha.');
    const { lines } = await write([maya, leo], talk, {
      showBrief: { history: [], question: openQuestion },
    });
    expect(lines[0]).toMatchObject({ hostId: 'leo', answersThread: 'a:0' });
    expect(request(0).messages.at(-1)?.content).toContain(
      'You have the mic to answer Maya: "First record?". Answer first, in your own words.',
    );
    expect(request(1).messages.at(-1)?.content).not.toContain('First record?');
  });
});
