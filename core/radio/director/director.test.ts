import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { db } from '@/core/db';
import { addHeadsUps, makeHeadsUp, pendingHeadsUps } from '@/core/headsup';
import { addListItem, lastAskedItem } from '@/core/memory';
import type { PlayerEngine } from '@/core/player';
import { aPlan } from '../fixture';
import { agentPorts } from '../ports';
import { clip, listen, minute, pass, settle, testRadio, written } from './director.fixture';
import { speech } from './speech.fixture';

vi.mock('@/core/voice', async (original) => ({
  ...(await original<typeof import('@/core/voice')>()),
  ...(await import('./speech.fixture')).silentVoice,
}));
vi.mock('@/core/memory', async (original) => ({
  ...(await original<typeof import('@/core/memory')>()),
  startMemory: () => {},
  memoryOnStationStart: async () => {},
}));

beforeEach(async () => {
  vi.useFakeTimers({
    now: new Date(2026, 2, 2, 9, 48),
    toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval', 'Date'],
  });
  speech.said = [];
  speech.broken = speech.noRecordings = false;
  await Promise.all([db.tracks.clear(), db.stations.clear(), db.breaks.clear(), db.kv.clear()]);
});
afterEach(() => vi.useRealTimers());

test('a day on air: the music never ends, and breaks fall after every third song', async () => {
  const { radio, player, playOut, prepareBreak } = await testRadio(
    [{ id: 'a', talkEvery: 3 }],
    'ABCDEFGHIJKLMNOPQRST',
  );
  const talks: number[] = [];
  let songs = 0;
  const listeners = countListeners(player);
  player.on('trackstart', () => songs++);
  radio.on('break', () => talks.push(songs));
  await radio.start('a');
  const end = Date.now() + 24 * 60 * minute;
  while (Date.now() < end) {
    await playOut();
    // A break of two lines, and the next song plays.
    await pass(10_000);
    expect(player.state.status).toBe('playing');
  }
  expect(songs).toBeGreaterThan(450);
  expect(talks.slice(0, 4)).toEqual([1, 4, 7, 10]);
  expect(talks).toHaveLength(Math.ceil((songs - 1) / 3));
  expect(prepareBreak).toHaveBeenCalledTimes(talks.length);
  expect(listeners.size).toBeGreaterThan(1);
  radio.stop();
  await settle();
  expect(vi.getTimerCount()).toBe(0);
  expect(listeners.size).toBe(1);
}, 60_000);

test.each(['skips the song', 'interrupts a break'])(
  'the music goes on when someone empties the queue and %s',
  async (how) => {
    const { radio, player, playOut } = await testRadio([{ id: 'a' }], 'ABC');
    await radio.start('a');
    if (how === 'interrupts a break') {
      await playOut();
      await pass(4500);
      expect(speech.said.at(-1)).toContain('Up next');
    }
    player.clearUpcoming();
    if (how === 'skips the song') await player.next();
    await pass(5000);
    expect(player.state.status).toBe('playing');
    expect(player.followingTrack).toBeDefined();
  },
);

/** Everyone who listens to the player from now on. */
function countListeners(player: PlayerEngine): Set<object> {
  const listeners = new Set<object>();
  const on = player.on.bind(player);
  vi.spyOn(player, 'on').mockImplementation((event, handler) => {
    const key = {};
    listeners.add(key);
    const off = on(event, handler);
    return () => {
      listeners.delete(key);
      off();
    };
  });
  return listeners;
}

describe('going on air', () => {
  test('the station chosen last wins, however slow the one before', async () => {
    const { radio, player } = await testRadio([{ id: 'a' }, { id: 'b' }], 'AB');
    const first = radio.start('a');
    await Promise.all([first, radio.start('b')]);
    expect(radio.state).toMatchObject({ onAir: true, stationId: 'b' });
    const late = radio.start('a');
    radio.stop();
    await late;
    expect(radio.state).toMatchObject({ onAir: false, phase: 'off' });
    expect(player.state.status).toBe('paused');
  });

  test('takes the place of the album that played', async () => {
    const { radio, player } = await testRadio([{ id: 'a' }], 'AB');
    const source = { from: 'Low Tide', to: '/library/album/1' };
    await player.load(player.state.queue, 0, { source });
    expect(player.state.source).toEqual(source);
    await radio.start('a');
    expect(player.state.source).toBeUndefined();
  });

  test.each([
    ['gone', 'That station was deleted'],
    [
      'empty',
      'This station has no songs yet. Add music in your Library, or pick other sources for it.',
    ],
    ['phone', 'Any music app mode needs the Tembrel Android app'],
  ])('the station "%s" can not', async (id, why) => {
    const { radio } = await testRadio(
      [
        { id: 'a' },
        { id: 'empty', sources: [{ kind: 'playlist', ref: 'none' }] },
        { id: 'phone', sources: [{ kind: 'anyapp' }] },
      ],
      'AB',
    );
    await radio.start('a');
    await expect(radio.start(id)).rejects.toThrow(why);
    expect(radio.state.onAir).toBe(false);
  });
});

describe('a break', () => {
  test('airs between two songs, and is stored as it was heard', async () => {
    const { radio, player, heard, playOut } = await testRadio([{ id: 'a', shuffle: false }], 'AB');
    await radio.start('a');
    await playOut();
    await pass(1000);
    expect(radio.state).toMatchObject({ phase: 'talking', caption: 'What a morning.' });
    expect(player.state.holding).toBe(true);
    await pass(6000);
    expect(radio.state).toMatchObject({ phase: 'music', caption: undefined });
    expect(heard.slice(-2)).toEqual(['trackend A', 'trackstart B']);
    const [stored] = await db.breaks.toArray();
    expect(stored?.lines.map(({ text }) => text)).toEqual(speech.said);
    expect(speech.said).toEqual(['What a morning.', 'Up next, B.']);
  });

  test('notes what it said of Your list, and what it asked about', async () => {
    const source = { type: 'you', label: 'You said it' } as const;
    const { item } = await addListItem({ what: 'Pay the rent', kind: 'todo', source });
    const { radio, playOut, prepareBreak } = await testRadio([{ id: 'a' }], 'AB');
    const line = { hostId: 'maya', text: 'Is the rent paid?', items: [item.id], asks: [item.id] };
    prepareBreak.mockImplementationOnce(async (request) => written(request, { lines: [line] }));
    await radio.start('a');
    await playOut();
    await listen(5);
    expect(await db.tracker.get(item.id)).toMatchObject({ mentions: { count: 1 } });
    expect(await lastAskedItem()).toMatchObject({ itemId: item.id });
  });

  test('of four minutes is heard to its last word', async () => {
    const { radio, playOut, prepareBreak } = await testRadio([{ id: 'a' }], 'AB');
    const texts = Array.from({ length: 70 }, (_, verse) => `Verse ${verse}.`);
    const lines = texts.map((text) => ({ hostId: 'maya', text }));
    prepareBreak.mockImplementation(async (request) =>
      written(request, { lines, clips: texts.map(clip) }),
    );
    await radio.start('a');
    await playOut();
    await pass(4 * minute);
    expect(speech.said).toEqual(texts);
    expect(await db.breaks.count()).toBe(1);
  });

  test('talks over the first bars of the next song, if the station wants it', async () => {
    const station = { id: 'a', shuffle: false, talkOverIntro: true };
    const { radio, player, playOut } = await testRadio([station], 'AB');
    await radio.start('a');
    await playOut();
    await pass(4500);
    expect(player.state).toMatchObject({ track: { id: 'B' }, status: 'playing', ducked: true });
    expect(radio.state.caption).toBe('Up next, B.');
    await pass(3500);
    expect(player.state.ducked).toBe(false);
  });

  test.each([
    [10_000, 3 * minute, ['What a morning.']],
    [10_000, minute, ['What a morning.']],
    [10_000, 40_000, ['What a morning.']],
    [30_000, 3 * minute, []],
  ])('ready %i ms into a song of %i ms says %j', async (lateBy, songMs, said) => {
    const { radio, player, playOut, prepareBreak } = await testRadio(
      [{ id: 'a', shuffle: false }],
      'AB',
      songMs,
    );
    let finish = () => {};
    prepareBreak.mockImplementation(async (request) => {
      await new Promise<void>((resolve) => {
        finish = resolve;
      });
      return written(request);
    });
    await radio.start('a');
    await playOut();
    expect(player.state.holding).toBe(true);
    await pass(2500);
    expect(player.state).toMatchObject({ holding: false, track: { id: 'B' } });
    await pass(lateBy);
    finish();
    await listen(8);
    expect(speech.said).toEqual(said);
    // It was the break of this song too.
    await playOut();
    expect(player.state.holding).toBe(said.length === 0);
  });

  test('that only announces a song which plays by now is left out, chime and all', async () => {
    const { radio, player, playOut, prepareBreak } = await testRadio([{ id: 'a' }], 'AB');
    const chime = vi.spyOn(player, 'playSting');
    prepareBreak.mockImplementation(async (request) => {
      await new Promise((resolve) => setTimeout(resolve, 30_000));
      const { lines, clips } = written(request);
      return written(request, { lines: lines.slice(1), clips: clips.slice(1) });
    });
    await radio.start('a');
    await playOut();
    await listen(25);
    expect(chime).not.toHaveBeenCalled();
    expect(radio.state).toMatchObject({ phase: 'music', nextBreakIn: 1 });
  });

  test('still asks what the app must ask, when its last words are out of date', async () => {
    const { radio, playOut, prepareBreak } = await testRadio([{ id: 'a', shuffle: false }], 'AB');
    const question = 'Should I go ahead? Just say yes or no.';
    const questionHeard = vi.spyOn(agentPorts, 'questionHeard');
    prepareBreak.mockImplementation(async (request) => {
      await new Promise((resolve) => setTimeout(resolve, 30_000));
      const ready = written(request);
      ready.plan.action = { kind: 'asked', fact: '', line: question };
      ready.lines.push({ hostId: 'maya', text: question, fromApp: true });
      ready.clips.push(clip(question));
      return ready;
    });
    await radio.start('a');
    await playOut();
    await listen(25);
    expect(speech.said).toEqual(['What a morning.', question]);
    expect(questionHeard.mock.calls).toMatchObject([[{ line: question }]]);
  });

  test('ends with a skip, and with a stop, without a trace', async () => {
    const { radio, player, playOut } = await testRadio([{ id: 'a', talkEvery: 1 }], 'ABCD');
    await radio.start('a');
    await playOut();
    await pass(1000);
    await player.next();
    await pass(100);
    expect(radio.state.phase).toBe('music');
    expect(player.state.status).toBe('playing');
    await playOut();
    await pass(1000);
    radio.stop();
    await pass(minute);
    expect(radio.state).toMatchObject({ phase: 'off', onAir: false });
    expect(speech.said).toHaveLength(2);
    expect(await db.breaks.count()).toBe(0);
  });

  test('that no one could hear has not aired', async () => {
    const { radio, player, playOut } = await testRadio([{ id: 'a' }], 'AB');
    speech.broken = true;
    await radio.start('a');
    await playOut();
    await pass(5000);
    expect(await db.breaks.count()).toBe(0);
    expect(player.state.status).toBe('playing');
  });

  test('was heard also where the disk is too full to note it', async () => {
    const { radio, playOut } = await testRadio([{ id: 'a' }], 'AB');
    vi.spyOn(db.breaks, 'put').mockRejectedValueOnce(new Error('The quota is exceeded'));
    await radio.start('a');
    await playOut();
    await listen(10);
    expect(speech.said).toHaveLength(2);
    expect(radio.state.notice).toBeUndefined();
  });

  test('whose recordings are no sound is read by the device', async () => {
    const { radio, playOut, prepareBreak } = await testRadio([{ id: 'a' }], 'AB');
    speech.noRecordings = true;
    const blob = new Blob(['Bad gateway']);
    const clips = [0, 1].map(() => Promise.resolve({ kind: 'audio', blob } as const));
    prepareBreak.mockImplementationOnce(async (request) => written(request, { clips }));
    await radio.start('a');
    await playOut();
    await listen(10);
    expect(speech.said).toEqual(['What a morning.', expect.stringMatching(/^Up next/)]);
    expect(radio.state.notice).toMatch(/^This device’s voice stood in/);
  });

  test('waits while the hosts are in a call', async () => {
    const { radio, playOut } = await testRadio([{ id: 'a', talkEvery: 1 }], 'AB');
    await radio.start('a');
    await playOut();
    await pass(1000);
    radio.setCall(true);
    expect(radio.state).toMatchObject({ phase: 'music', script: undefined });
    await pass(1000);
    await playOut();
    await pass(5000);
    expect(speech.said).toHaveLength(1);
    radio.setCall(false);
    await playOut();
    await pass(1000);
    expect(speech.said).toHaveLength(2);
  });

  test('that failed is skipped, and the listener learns why', async () => {
    const { radio, playOut, prepareBreak } = await testRadio([{ id: 'a' }], 'AB');
    prepareBreak.mockRejectedValue(Object.assign(new Error('No brain'), { code: 'route_brain' }));
    await radio.start('a');
    await playOut();
    expect(radio.state).toMatchObject({
      notice: 'Break skipped: No brain',
      noticeLink: { url: '/settings/brains' },
    });
  });
});

describe('what is said late', () => {
  test('has the time and the minutes of the moment it is heard', async () => {
    const { radio, playOut, prepareBreak } = await testRadio([{ id: 'a' }], 'AB');
    const airAt = Date.now() - minute;
    const meeting = { phrase: 'in ten minutes', at: airAt + 10 * minute, exact: true } as const;
    prepareBreak.mockImplementation(async (request) =>
      written(request, {
        airAt,
        lines: ['Lunch is in ten minutes.', 'It is nine forty-seven.'].map((text) => ({
          hostId: 'maya',
          text,
        })),
        timeLine: { index: 1, template: "It's {TIME}.", plain: 'Here we go.', rel: [] },
        relative: new Map([
          [0, { rel: [meeting], safe: 'Lunch is at 9:57.', safeClip: clip('Lunch is at 9:57.') }],
        ]),
      }),
    );
    await radio.start('a');
    await playOut();
    await pass(8000);
    expect(speech.said).toEqual(['Lunch is in six minutes.', "It's nine fifty-one."]);
    const [stored] = await db.breaks.toArray();
    expect(stored?.lines.map(({ text }) => text)).toEqual(speech.said);
  });

  test.each(['paused', 'asleep'])('is of today, when the radio was %s overnight', async (how) => {
    const { radio, player, playOut, prepareBreak } = await testRadio([{ id: 'a' }], 'ABC');
    const days = ['Monday', 'Tuesday'];
    prepareBreak.mockImplementation(async (request) => {
      const text = `Hello ${days[new Date().getDay() - 1]}.`;
      return written(request, { lines: [{ hostId: 'maya', text }], clips: [clip(text)] });
    });
    await radio.start('a');
    await pass(2 * minute);
    if (how === 'paused') player.pause();
    vi.setSystemTime(Date.now() + 22 * 60 * minute);
    if (how === 'paused') await player.play();
    await playOut();
    await pass(10_000);
    if (how === 'asleep') await playOut();
    await pass(10_000);
    expect(speech.said).toEqual(['Hello Tuesday.']);
  });
});

describe('a heads-up', () => {
  const cancelled = (id: string, more = {}) =>
    makeHeadsUp({
      ...{ id, kind: 'cancelled', title: 'Standup', fact: 'Standup was cancelled.', why: '' },
      ...{ major: true, at: Date.now(), ...more },
    });

  test('breaks in over the music, once', async () => {
    const { radio, player } = await testRadio([{ id: 'a' }], 'AB');
    await addHeadsUps([cancelled('one')]);
    await radio.start('a');
    await listen(22);
    expect(player.state.ducked).toBe(true);
    expect(radio.state.caption).toBe('Quick heads-up: Standup was just cancelled.');
    await listen(60);
    expect(speech.said).toHaveLength(1);
    expect(player.state.ducked).toBe(false);
    expect(await pendingHeadsUps()).toEqual([]);
  });

  test('falls silent with the music, and is told when it plays again', async () => {
    const { radio, player } = await testRadio([{ id: 'a' }], 'AB');
    await addHeadsUps([cancelled('one')]);
    await radio.start('a');
    await listen(22);
    expect(radio.state.phase).toBe('talking');
    player.pause();
    await pass(100);
    expect(radio.state.phase).toBe('music');
    expect((await pendingHeadsUps()).map(({ id }) => id)).toEqual(['one']);
    await player.play();
    await listen(170);
    expect(await pendingHeadsUps()).toEqual([]);
  });

  test('has the next break written anew when that speaks of the event', async () => {
    const { radio, playOut, prepareBreak } = await testRadio([{ id: 'a' }], 'AB', minute);
    const standup = { segment: 'calendar', key: 'calendar:standup' } as const;
    const plan = aPlan({ intro: true, items: [standup] });
    prepareBreak.mockImplementationOnce(async (request) => written(request, { plan }));
    await radio.start('a');
    await pass(5000);
    expect(prepareBreak).toHaveBeenCalledTimes(1);
    await addHeadsUps([cancelled('one', { eventId: 'standup' })]);
    await listen(20);
    expect(prepareBreak).toHaveBeenCalledTimes(2);
    await playOut();
    await listen(5);
    expect(speech.said[0]).toBe('Quick heads-up: Standup was just cancelled.');
  });

  test('that this device can not say is not tried again', async () => {
    const { radio, player } = await testRadio([{ id: 'a' }], 'AB');
    await addHeadsUps([cancelled('mute')]);
    speech.broken = true;
    await radio.start('a');
    await listen(23);
    expect(radio.state.phase).toBe('music');
    const duck = vi.spyOn(player, 'duck');
    for (let minutes = 0; minutes < 6; minutes++) await pass(minute);
    expect(duck).not.toHaveBeenCalled();
  });

  test('of a mail stays unsaid where mail is off, until it is switched on', async () => {
    const { radio } = await testRadio([{ id: 'a' }], 'AB');
    const station = await db.stations.get('a');
    const segments = { ...station?.segments, email: false };
    await db.stations.update('a', { segments } as never);
    await addHeadsUps([cancelled('mail', { mailId: 'm', kind: 'urgent', fact: 'Call Sam.' })]);
    await radio.start('a');
    await listen(25);
    expect(speech.said).toEqual([]);
    await db.stations.update('a', { segments: { ...segments, email: true } } as never);
    await radio.reload();
    await listen(25);
    expect(speech.said).toEqual(['Quick heads-up: Call Sam.']);
  });

  test('goes in front of the break that comes anyway; two are enough', async () => {
    const { radio, playOut } = await testRadio([{ id: 'a' }], 'AB');
    await radio.start('a');
    await listen(21);
    await addHeadsUps(['1', '2', '3'].map((id) => cancelled(id, { major: false, title: id })));
    await playOut();
    await listen(15);
    expect(speech.said).toEqual([
      'Quick heads-up: 1 was just cancelled.',
      'Quick heads-up: 2 was just cancelled.',
      'What a morning.',
      expect.stringContaining('Up next'),
    ]);
    expect((await pendingHeadsUps()).map(({ id }) => id)).toEqual(['3']);
  });
});

test('internet radio has one break after the other, however often it is started again', async () => {
  const { radio, player } = await testRadio(
    [{ id: 'a', talkEvery: 3, sources: [{ kind: 'stream', ref: 'S' }] }],
    'A',
  );
  await db.tracks.put({ ...(await db.tracks.get('A')), id: 'S', source: 'stream' } as never);
  await radio.start('a');
  for (let again = 0; again < 3; again++) await player.jumpTo(0);
  await listen(24);
  expect(speech.said).toHaveLength(0);
  await listen(10);
  expect(speech.said).toHaveLength(2);
  await pass(12 * minute);
  await listen(10);
  expect(speech.said).toHaveLength(4);
  expect(radio.musicHooks().canQueue()).toBe(
    'A live radio stream is playing, so songs cannot be queued',
  );
});

describe('a listener who calls in on air', () => {
  /** The first host looks something up, which takes a while. */
  const lookUp = (seconds: number) =>
    vi.spyOn(agentPorts, 'answerCallIn').mockImplementation(async (_station, _said, options) => {
      options.onLookup?.();
      await new Promise((found) => setTimeout(found, seconds * 1000));
      return {};
    });

  test.each([
    [4, 1],
    [2, 0],
  ])('waits %i s for a lookup, and hears %i words in between', async (seconds, holdLines) => {
    lookUp(seconds);
    const { radio, player, prepareBreak } = await testRadio([{ id: 'a' }], 'AB');
    await radio.start('a');
    await pass(5000);
    const chime = vi.spyOn(player, 'playSting');
    const phases: string[] = [];
    radio.on('state', ({ phase }) => phases.at(-1) !== phase && phases.push(phase));
    const answered = radio.talkNow('is it going to rain');
    await listen(16);
    await answered;
    expect(speech.said).toHaveLength(2 + holdLines);
    expect(speech.said.at(-2)).toBe('What a morning.');
    expect(prepareBreak.mock.calls.at(-1)?.[0]).toMatchObject({
      kind: 'callin',
      callIn: 'is it going to rain',
    });
    // One chime opens what they say, the word in between or the answer.
    expect(chime).toHaveBeenCalledTimes(1);
    expect(player.state.status).toBe('playing');
    expect(phases).toEqual([
      ...(holdLines ? ['preparing', 'talking'] : []),
      ...['preparing', 'talking', 'music'],
    ]);
    expect(await db.breaks.count()).toBe(1);
  });

  test('and then calls the hosts up hears them there only', async () => {
    lookUp(4);
    const { radio } = await testRadio([{ id: 'a' }], 'AB');
    await radio.start('a');
    await pass(1000);
    const answered = radio.talkNow('is it going to rain');
    await pass(1000);
    radio.setCall(true);
    await listen(10);
    await answered;
    expect(speech.said).toEqual([]);
    expect(radio.state.phase).toBe('music');
  });

  test('hears them also when the next song begins, which stays low', async () => {
    const { radio, player, playOut, prepareBreak } = await testRadio([{ id: 'a' }], 'AB');
    prepareBreak.mockImplementation((request) =>
      // The break after this song is not ready at its end, and the player waits a moment for it.
      request.kind === 'callin' ? Promise.resolve(written(request)) : new Promise(() => {}),
    );
    await radio.start('a');
    await playOut();
    expect(player.state.holding).toBe(true);
    const answered = radio.talkNow('is it going to rain');
    await listen(4);
    expect(player.state).toMatchObject({ holding: false, ducked: true });
    await listen(10);
    await answered;
    expect(player.state.ducked).toBe(false);
  });

  test('switches the radio on, and learns when nobody picks up', async () => {
    const { radio, prepareBreak } = await testRadio([{ id: 'a' }], 'AB');
    await radio.start('a');
    radio.stop();
    prepareBreak.mockRejectedValue(new Error('No brain'));
    const answered = radio.talkNow(' ');
    answered.catch(() => {});
    await listen(2);
    await expect(answered).rejects.toThrow('Your hosts could not pick up right now.');
    expect(radio.state).toMatchObject({ onAir: true, phase: 'music' });
  });
});
