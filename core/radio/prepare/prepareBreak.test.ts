import { beforeEach, describe, expect, test, vi } from 'vitest';
import { askBrain } from '@/core/brains';
import { type Brain, db, type Host, putKv } from '@/core/db';
import { buildPacket } from '@/core/memory';
import { type Clip, renderClip } from '@/core/voice';
import { aBreak, aHost, anEvent, aPacket, aPlan, aStation, morning, song } from '../fixture';
import { noteItemKey } from '../plan/items';
import { scriptedBreak } from '../script/scriptedBreak';
import type { BreakRequest } from '../types';
import { chatNoteForAir } from './chatNote';
import { skippedNotice, standInNotice } from './notices';
import { prepareBreak } from './prepareBreak';

vi.mock('@/core/brains', async (original) => ({
  ...(await original<typeof import('@/core/brains')>()),
  askBrain: vi.fn(),
}));
vi.mock('@/core/memory', async (original) => ({
  ...(await original<typeof import('@/core/memory')>()),
  buildPacket: vi.fn(),
}));
vi.mock('@/core/voice', () => ({
  renderClip: vi.fn(),
  withDeviceVoice: (host: Host) => ({
    ...host,
    voice: { ...host.voice, voiceProviderId: 'device', voiceId: '' },
  }),
}));
const ask = vi.mocked(askBrain);
const render = vi.mocked(renderClip);

const voice = { voiceProviderId: 'v', voiceId: 'x', speed: 1, pitch: 1 };
const station = aStation({ hostIds: ['maya'], talkLength: 'short' });
const request = (over: Partial<BreakRequest> = {}): BreakRequest => ({
  station,
  kind: 'regular',
  songBefore: song('Slow Tide'),
  songAfter: song('Paper Boats', 'Nia Oak'),
  airAt: morning,
  ...over,
});
const clipOf = async (host: Host, text: string): Promise<Clip> =>
  host.voice.voiceProviderId === 'device'
    ? { kind: 'device', text, voiceId: '', rate: 1, pitch: 1 }
    : { kind: 'audio', blob: new Blob([text]) };

beforeEach(async () => {
  await Promise.all([db.hosts.clear(), db.kv.clear(), db.brains.clear()]);
  await db.hosts.bulkPut(
    ['Maya', 'Leo', 'Nia', 'Otto', 'Ada'].map((name) => aHost(name, { voice, brainId: 'b' })),
  );
  await db.brains.put({ id: 'b', kind: 'openai', name: 'Brain' } as Brain);
  ask.mockReset().mockResolvedValue('Maya: Lovely day.\nMaya: Up next, Paper Boats.');
  render.mockReset().mockImplementation(clipOf);
  vi.mocked(buildPacket).mockImplementation(async (_, __, { now } = {}) => ({
    ...aPacket({ recentBreaks: [aBreak(10, ['rundown'])] }, now),
    calendar: [anEvent('Standup', 12)],
  }));
});

test('a break is written, voiced and ready with its first line', async () => {
  const stages: string[] = [];
  const ready = await prepareBreak(request({ onStage: (stage) => stages.push(stage) }));
  expect(ready.lines.map(({ text }) => text)).toEqual(['Lovely day.', 'Up next, Paper Boats.']);
  expect(await Promise.all(ready.clips)).toHaveLength(2);
  expect(stages).toEqual(['context', 'writing', 'voicing']);
  expect(standInNotice(ready)).toEqual({});
});

test('only the announcement is spoken over the next song', async () => {
  const rain = 'Rain from noon on, so take the big umbrella along today, Robin.';
  ask.mockResolvedValue(`Maya: ${rain} Up next, Paper Boats.`);
  const lines = async (talkOverIntro: boolean) => {
    const overIntro = { ...station, talkOverIntro };
    return (await prepareBreak(request({ station: overIntro }))).lines.map(({ text }) => text);
  };
  expect(await lines(true)).toEqual([rain, 'Up next, Paper Boats.']);
  expect(await lines(false)).toEqual([`${rain} Up next, Paper Boats.`]);
  ask.mockResolvedValue('Maya: That was Slow Tide. Up next, Paper Boats.');
  expect(await lines(true)).toEqual(['That was Slow Tide. Up next, Paper Boats.']);
});

test('four hosts fit into the studio, and one there must be', async () => {
  const hostIds = ['gone', 'leo', 'nia', 'otto', 'ada', 'maya'];
  const { hosts } = await prepareBreak(request({ station: aStation({ hostIds }) }));
  expect(hosts.map(({ id }) => id)).toEqual(['leo', 'nia', 'otto']);
  await expect(prepareBreak(request({ station: aStation({ hostIds: ['gone'] }) }))).rejects.toThrow(
    'This station has no hosts',
  );
});

test('the break on air is the latest one told', async () => {
  const airing = aBreak(0, ['songs'], [{ hostId: 'maya', text: 'On air now.' }]);
  const { packet } = await prepareBreak(request({ airing }));
  expect(packet.recentBreaks?.map(({ id }) => id)).toEqual([airing.id, 'break-10']);
});

describe('a fallback', () => {
  const boom = Object.assign(new Error('Brain is offline'), { code: 'route_brain' });

  test('writes when the brain fails, and the listener learns why', async () => {
    ask.mockRejectedValue(boom);
    const ready = await prepareBreak(request());
    expect(ready.mode).toBe('builtin');
    expect(ready.lines.at(-1)?.text).toContain('Paper Boats');
    expect(standInNotice(ready)).toEqual({
      notice: 'The scripted fallback stood in: Brain is offline',
      noticeLink: { label: 'Fix', url: '/settings/brains' },
    });
  });

  test('reads a line whose voice fails, and only that one', async () => {
    render.mockRejectedValueOnce(new Error('No voice'));
    const ready = await prepareBreak(request());
    const kinds = (await Promise.all(ready.clips)).map(({ kind }) => kind);
    expect(kinds).toEqual(['device', 'audio']);
    expect(standInNotice(ready).notice).toBe('This device’s voice stood in: No voice');
  });

  test('for both names the first reason', async () => {
    ask.mockRejectedValue(boom);
    render.mockRejectedValueOnce(new Error('No voice'));
    expect(standInNotice(await prepareBreak(request())).notice).toBe(
      'The scripted fallback and this device’s voice stood in: Brain is offline',
    );
  });

  test('never runs for a break that is no longer wanted', async () => {
    const controller = new AbortController();
    ask.mockImplementation(async () => {
      controller.abort(new Error('Skipped'));
      throw controller.signal.reason;
    });
    await expect(prepareBreak(request({ signal: controller.signal }))).rejects.toThrow('Skipped');
    expect(render).not.toHaveBeenCalled();
  });
});

test.each([
  [5_000, 12_000, 10_000],
  [40_000, 25_000, 40_000],
  [120_000, 45_000, 40_000],
  [undefined, 45_000, 40_000],
])('with %s ms left it has %i ms to write and %i ms a voice', async (left, write, speak) => {
  vi.useFakeTimers({ toFake: ['Date'], now: morning });
  await prepareBreak(request({ deadline: left && morning + left }));
  expect(ask.mock.lastCall?.[2]?.timeoutMs).toBe(write);
  expect(render.mock.lastCall?.[2]?.timeoutMs).toBe(speak);
  vi.useRealTimers();
});

test('the app tells itself what it asks, after the hosts and their hand-off', async () => {
  ask.mockResolvedValue('Maya: Sure. I added it to your calendar.');
  const line = 'Just to check: add dinner at 7 PM? Should I go ahead? Just say yes or no.';
  const { lines } = await prepareBreak(
    request({ action: { kind: 'asked', fact: 'ACTION WAITING FOR A YES: dinner', line } }),
  );
  expect(lines).toEqual([
    { hostId: 'maya', text: "Sure. Here's Paper Boats by Nia Oak." },
    { hostId: 'maya', text: line, fromApp: true },
  ]);
});

test('a skipped break says why', () => {
  expect(skippedNotice('Too slow')).toEqual({ notice: 'Break skipped: Too slow' });
  expect(skippedNotice('Used up', 'chatgpt_limit').noticeLink?.label).toBe('Manage usage');
});

test('the latest chat message goes on air once, if the listener lets it', async () => {
  const messages = [
    { who: 'you', text: 'First', at: morning - 60_000 },
    { who: 'you', text: 'word '.repeat(60), at: morning - 30_000 },
    { who: 'maya', text: 'Hi', at: morning - 20_000 },
  ];
  await putKv('chat:thread', { messages });
  expect(await chatNoteForAir(morning)).toBeUndefined();
  await putKv('chat:onair', true);
  expect(await chatNoteForAir(morning + 8_000_000)).toBeUndefined();
  const note = (await chatNoteForAir(morning)) ?? '';
  expect(note).toContain(`"${'word '.repeat(32)}"`);
  // Without a brain the listener hears their own words, and none that are meant for a brain.
  const plan = aPlan({ items: [{ segment: 'notes', key: noteItemKey(note) }] });
  const noSmallTalk = { smallTalk: false };
  const packet = aPacket({ notes: [note] });
  const [line] = scriptedBreak(station, [aHost('Maya')], plan, packet, noSmallTalk);
  expect(line?.text).toMatch(/^[^"(]*: (?:word ){30}word\.$/);
  expect(await chatNoteForAir(morning)).toBeUndefined();
});
