/*
 * Runs a whole player over fake outputs and checks what a listener would notice: the song that
 * sounds, the published state, and the news in `heard`, whose order matters. A test may first
 * plant load failures in `faults` or hold a load open in `gates`; it then fills the queue and
 * stands in for the sound itself with `at`, `end` and `fail`. Time is fake, so delayed reactions
 * come out when a test awaits `wait`, and expectations read too early would see the state before
 * them.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { DeviceOfflineError, PlaybackError, ServiceAwayError } from './errors';
import { FakeOutput, song, songs, testPlayer } from './player.fixture';
import { playerPorts } from './ports';
import { setRemoteStatus } from './remoteSongs';

beforeEach(() => {
  // Must come before a test builds its player, so that the timers it sets and the clock it reads
  // both move with `wait`.
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
});

/**
 * Even 0 ms is useful: it lets pending promises settle. The engine answers `end()` with `void
 * advance(...)`, so there is no promise of its own to await.
 */
const wait = (ms = 0) => vi.advanceTimersByTimeAsync(ms);

describe('from song to song', () => {
  test('a song’s end starts the next one, and the last one’s end the first, paused', async () => {
    const { player, decks, heard } = testPlayer();
    await player.playQueue(songs('ab'));
    // Read after a has started, so the difference below counts the change to b alone.
    const visit = player.playbackVisit;
    decks[0].end();
    await wait();
    expect(player.state).toMatchObject({ status: 'playing', index: 1, track: { id: 'b' } });
    expect(player.playbackVisit).toBe(visit + 1);
    decks[0].end();
    await wait();
    // The queue is back at a but paused, so `heard` has no second `trackstart a` yet; that comes
    // with the `play()` below.
    expect(player.state).toMatchObject({ status: 'paused', index: 0, positionMs: 0 });
    expect(heard).toEqual(['trackstart a', 'trackend a', 'trackstart b', 'trackend b']);
    await player.play();
    expect(heard.at(-1)).toBe('trackstart a');
  });

  test('the next song is ready before its turn, whatever becomes next meanwhile', async () => {
    const { player, decks, heard, sounding } = testPlayer();
    await player.playQueue(songs('abc'));
    // Songs here last 200 s unless told otherwise, as the 20 s test below shows with its 180 s, so
    // 193 s leaves 7 s: near enough for the other deck to load b.
    decks[0].at(193_000);
    await wait();
    expect(decks[1].loads).toEqual(['b']);
    decks[0].end();
    await wait();
    expect(sounding().map((deck) => deck.track?.id)).toEqual(['b']);
    // One load each: the deck that had b ready took over, and b was not fetched a second time.
    expect([decks[0].loads, decks[1].loads]).toEqual([['a'], ['b']]);

    decks[1].at(193_000);
    // x moves in front of c after the report at 193 s has already asked for a next song. Whatever
    // was made ready for c must not sound now.
    player.playNext([song('x')]);
    decks[1].end();
    await wait();
    expect(sounding().map((deck) => deck.track?.id)).toEqual(['x']);
    expect(heard.filter((line) => line.startsWith('trackstart'))).toHaveLength(3);

    // Which deck x ended up on is left open; what matters next is which one plays and which one is
    // free.
    const [deck, idle] = decks[1].playing ? [decks[1], decks[0]] : decks;
    // The fault hits c only while it is being made ready and is gone before x ends. A failed
    // preparation must not count against the song: it gets a proper load when its turn comes.
    idle.faults.set('c', new Error('Network'));
    deck.at(193_000);
    await wait();
    idle.faults.clear();
    deck.end();
    await wait();
    expect(sounding().map(({ track }) => track?.id)).toEqual(['c']);
  });

  // The limit is 3000 ms. At 3100 b restarts by a seek and the index stays 1; at 2900 `prevIndex`
  // leads to 0. A live source cannot be sought, so it steps back to 0 even at 3100.
  test.each([
    { played: 3100, live: false, at: 1 },
    { played: 2900, live: false, at: 0 },
    { played: 3100, live: true, at: 0 },
  ])('"previous" after $played ms (live: $live)', async ({ played, live, at }) => {
    const { player, decks } = testPlayer();
    await player.playQueue(songs('ab', live ? { source: 'stream' } : {}), 1);
    decks[0].at(played);
    await player.prev();
    expect(player.state).toMatchObject({ index: at, positionMs: 0, status: 'playing' });
  });

  test('a song on repeat starts again by itself, and a skip leaves it', async () => {
    const { player, decks } = testPlayer();
    await player.playQueue(songs('ab'), 1);
    player.setRepeat('one');
    // `followingTrack` answers for the case that nobody intervenes, so under repeat "one" it is b
    // itself. `next()` is an intervention and wraps from the last song to a.
    expect(player.followingTrack?.id).toBe('b');
    decks[0].end();
    await wait();
    expect(player.state.track?.id).toBe('b');
    await player.next();
    expect(player.state.track?.id).toBe('a');
  });

  test('the end of a song is near once: 20 s before it, or at the start of a short one', async () => {
    const { player, decks, heard } = testPlayer();
    await player.playQueue([song('long'), song('short', { durationMs: 45_000 })]);
    decks[0].at(179_000);
    expect(heard).toEqual(['trackstart long']);
    decks[0].at(180_000);
    // A second report within the last 20 s, which must not bring `nearend long` again.
    decks[0].at(181_000);
    await player.next();
    decks[0].at(30_000);
    expect(heard).toEqual([
      'trackstart long',
      'nearend long',
      'userskip long',
      'trackstart short',
      'nearend short',
    ]);
  });

  test('a station’s order stays although the listener shuffles', async () => {
    const { player } = testPlayer();
    player.setShuffle(true);
    // `keepOrder` lays the queue out unshuffled, while `replaceQueue` still fills `original`, so
    // shuffle stays reported as on. With eight songs a wrong shuffle would hardly pass by luck:
    // even with the first one fixed, the rest have 5040 orders.
    await player.load(songs('abcdefgh'), 0, { keepOrder: true });
    expect(player.state.queue.map(({ id }) => id).join('')).toBe('abcdefgh');
    expect(player.state).toMatchObject({ shuffle: true, status: 'paused' });
  });
});

// Eight is twice the four ordinary failures in a row that end the search, so refusals must not
// count towards that limit.
test('songs that the browser refuses are marked and passed over, however many there are', async () => {
  const { player, decks, heard } = testPlayer();
  const refused = songs('abcdefgh');
  for (const { id } of refused) {
    decks[0].faults.set(id, new PlaybackError('Unknown format', 'unplayable', 4));
  }
  await player.playQueue([...refused, ...songs('ax')]);
  await wait(5000);
  expect(heard.at(-1)).toBe('trackstart x');
  // Nine of the ten entries are refused, since a stands in the queue twice. Its second entry is
  // passed over without news, hence 8.
  expect(heard.filter((line) => line.startsWith('skipped'))).toHaveLength(8);
});

describe('pausing', () => {
  test('a song that still loads stays silent, and "play" starts it where it stood', async () => {
    const { player, decks, heard, sounding } = testPlayer();
    let loaded = () => {};
    decks[0].gates.set('a', new Promise((resolve) => (loaded = resolve)));
    const start = player.playQueue(songs('ab'));
    // Nothing is loaded yet, so `seek` cannot reach the deck and just publishes the position. The
    // later `play()` has to take the 9000 from there.
    player.seek(9000);
    player.pause();
    loaded();
    await start;
    await wait(1000);
    expect(player.state).toMatchObject({ status: 'paused', positionMs: 9000 });
    expect([sounding(), heard]).toEqual([[], []]);
    await player.play();
    expect(decks[0]).toMatchObject({ playing: true, position: 9000 });
  });

  test('a start that the pause itself refuses is no failure', async () => {
    const { player, decks, heard } = testPlayer();
    await player.load(songs('ab'));
    let refuse = () => {};
    // Browsers reject a pending `play()` when a pause interrupts it. Holding the rejection back
    // lets it arrive after the player is already paused, when it must bring neither an error nor a
    // move to b.
    decks[0].play = () => new Promise((_, reject) => (refuse = () => reject(new Error('Aborted'))));
    const start = player.play();
    player.pause();
    refuse();
    await start;
    await wait(1000);
    expect([player.state.status, player.state.index, heard]).toEqual(['paused', 0, []]);
  });

  test('after a song that broke off, the next one does not start either', async () => {
    const { player, decks, sounding } = testPlayer();
    await player.playQueue(songs('ab'));
    decks[0].fail(new Error('Lost'));
    // The song broke off while playing, so the player is already on its way to b. A pause before b
    // starts has to call that off and leave a as the current song.
    player.pause();
    await wait(1000);
    expect([player.state.track?.id, sounding()]).toEqual(['a', []]);
  });

  test('no other song starts when the paused one breaks off, and "play" loads it anew', async () => {
    const { player, decks, heard, sounding } = testPlayer();
    await player.playQueue(songs('ab'));
    decks[0].at(9000);
    player.pause();
    // The reverse order of the test above: paused first, then broken. The engine then just notes
    // that a must be loaded again, which is why no error is heard and `loads` later shows a twice.
    decks[0].fail(new Error('Lost'));
    await wait(1000);
    expect([sounding(), heard]).toEqual([[], ['trackstart a']]);
    await player.play();
    expect(decks[0]).toMatchObject({ loads: ['a', 'a'], playing: true, position: 9000 });
  });

  test('nor when the one made ready can never play here', async () => {
    const { player, decks, sounding } = testPlayer();
    decks[0].faults.set('a', new PlaybackError('Not here', 'unplayable'));
    await player.load(songs('ab'));
    await wait(1000);
    expect([player.state.status, sounding()]).toEqual(['paused', []]);
    void player.play();
    await wait(1000);
    // Moving on to b was held back until the listener asked for sound.
    expect(player.state).toMatchObject({ status: 'playing', track: { id: 'b' } });
  });
});

test('an end that is told late, while the next song loads, ends nothing', async () => {
  const { player, decks } = testPlayer();
  await player.playQueue(songs('abc'));
  let loaded = () => {};
  // Holds b in loading, so the old song's end arrives when b is current but not loaded. The engine
  // ignores an end without a loaded song; otherwise it would advance past b to c.
  decks[0].gates.set('b', new Promise((resolve) => (loaded = resolve)));
  const skip = player.next();
  decks[0].end();
  loaded();
  await skip;
  expect(player.state).toMatchObject({ status: 'playing', track: { id: 'b' } });
});

test('a waiting song that is started from outside counts as started', async () => {
  const { player, decks, heard } = testPlayer();
  await player.load(songs('ab'));
  decks[0].startItself();
  expect([player.state.status, heard]).toEqual(['playing', ['trackstart a']]);
});

describe('songs that will not play', () => {
  test('when every song fails, each is tried once', async () => {
    const { player, decks, heard } = testPlayer();
    for (const id of 'abc') decks[0].faults.set(id, new Error(`no ${id}`));
    // Repeat would lead round the queue without end, and three failures stay below the limit of
    // four. What stops the search here is that each song has had its try.
    player.setRepeat('all');
    await player.playQueue(songs('abc'));
    await wait(2000);
    expect(heard).toEqual(['error: no a', 'error: no b', 'error: no c']);
    expect(player.state.status).toBe('paused');
  });

  test('four failures in a row end the search, and a song that plays forgives them', async () => {
    const { player, decks } = testPlayer();
    // a, b and c make three failures, then d plays and the count starts anew. e, f, g and h make
    // four, so the search stops at h although i would play. Without the reset, e would have been
    // the fourth.
    for (const id of 'abcefgh') decks[0].faults.set(id, new Error('no'));
    await player.playQueue(songs('abcdefghij'));
    await wait(2000);
    expect(player.state).toMatchObject({ status: 'playing', track: { id: 'd' } });
    decks[0].end();
    await wait(2000);
    expect(player.state).toMatchObject({ status: 'paused', track: { id: 'h' } });
  });

  test('one that can never play here is passed over without an error', async () => {
    const { player, decks, heard } = testPlayer();
    decks[0].faults.set('a', new PlaybackError('Not here', 'unplayable', 150));
    await player.playQueue(songs('ab'));
    // A refused song gives way after 150 ms, so one millisecond earlier the player still counts as
    // loading.
    await wait(149);
    expect(player.state.status).toBe('loading');
    await wait(1);
    expect(heard).toEqual(['skipped a: Not here', 'trackstart b']);
  });

  test('the songs of a device that went offline leave together', async () => {
    const { player, decks, heard } = testPlayer();
    // The part of `ref` before the slash is the device, which is what makes these songs belong
    // together.
    const there = (id: string, device: string) =>
      song(id, { source: 'remote', ref: `${device}/${id}` });
    // Only b has a fault. c and d leave without being tried, and they are the 2 in the news; b, as
    // the current song, is not counted.
    decks[0].faults.set('b', new DeviceOfflineError('Laptop is offline'));
    await player.playQueue([
      song('a'),
      there('b', 'lap'),
      there('c', 'lap'),
      there('d', 'lap'),
      song('e'),
    ]);
    decks[0].end();
    await wait(1000);
    expect(heard).toEqual([
      'trackstart a',
      'trackend a',
      'leftout 2: Laptop is offline',
      'trackstart e',
    ]);
  });

  test('those of a device that gives none let the songs from elsewhere go first', async () => {
    const { player, decks, heard } = testPlayer();
    decks[0].faults.set('b', new PlaybackError("Couldn't reach Laptop", 'failed'));
    setRemoteStatus('lap/b', 'failed', 'unreachable');
    const there = [...'bcd'].map((id) => song(id, { source: 'remote', ref: `lap/${id}` }));
    await player.playQueue([...there, ...songs('ef')]);
    await wait(1000);
    expect(heard).toEqual(["error: Couldn't reach Laptop", 'trackstart e']);
    // Nothing is removed here, unlike with an offline device: b keeps its place, e and f move up,
    // and c and d wait behind them.
    expect(player.state.queue.map(({ id }) => id).join('')).toBe('befcd');
  });

  test('one music server that is away leaves with all its songs, and the others play', async () => {
    const { player, decks, heard } = testPlayer();
    const ask = vi.spyOn(playerPorts, 'serviceProblem');
    ask.mockImplementation(async ({ source }) => (source === 'subsonic' ? 'Away.' : undefined));
    const served = songs('bcdefg', { source: 'subsonic' });
    // What browsers say of a refused connection.
    for (const { id } of served)
      decks[0].faults.set(id, new PlaybackError('No format', 'unplayable', 4));
    // Taken alone, these errors would have each song skipped as unplayable. The answer from
    // `serviceProblem` turns them into one piece of news: b fails, and the 5 songs after it leave.
    await player.playQueue([...served, song('local')]);
    await wait(1000);
    expect(heard).toEqual(['leftout 5: Away.', 'trackstart local']);
    // `playerPorts` is shared by the tests, so the replaced method has to be put back.
    ask.mockRestore();
  });

  test('a server that answers but gives none of its songs leaves no silence', async () => {
    const { player, decks, heard } = testPlayer();
    const served = songs('bcdefg', { source: 'subsonic' });
    for (const { id } of served) decks[0].faults.set(id, new Error('No network'));
    await player.playQueue([...served, song('local')]);
    await wait(3000);
    // b, c, d and e fail one by one; at the fourth failure the remaining two, f and g, leave
    // together. The song from elsewhere then plays, where the search would otherwise have ended in
    // silence.
    expect(heard.filter((news) => !news.startsWith('error'))).toEqual([
      'leftout 2: Your music server plays no songs right now.',
      'trackstart local',
    ]);
  });

  test('a service that only turns out to be away when it is to play leaves no silence', async () => {
    const { player, heard } = testPlayer();
    const service = new FakeOutput('spotify', ['spotify']);
    // Loading a works and the fault waits in `play`, so the absence shows at the last moment. The
    // 1 in the news is b.
    service.playFaults.set('a', new ServiceAwayError('Away.'));
    player.registerAdapter(service);
    await player.playQueue([...songs('ab', { source: 'spotify' }), song('local')]);
    await wait(1000);
    expect(heard).toEqual(['leftout 1: Away.', 'trackstart local']);
  });

  test('the look ahead takes them out before their turn', async () => {
    const { player, heard, decks } = testPlayer();
    const probe = async ({ id }: { id: string }) => {
      if ('xyz'.includes(id)) throw new PlaybackError('Removed', 'unplayable', 100);
    };
    // z plays on a deck while x and y go to the service, so both kinds of output need the probe.
    for (const deck of decks) Object.assign(deck, { probe });
    const service = new FakeOutput('youtube', ['youtube']);
    player.registerAdapter(Object.assign(service, { probe }));
    const video = { source: 'youtube' } as const;
    await player.playQueue([
      song('a'),
      song('x', video),
      song('y', video),
      song('z'),
      song('b', video),
      song('c'),
    ]);
    // No fake time passes here, so this cannot resolve by its 4000 ms limit; it has to resolve
    // because b was found fit.
    await player.aheadReady();
    expect(heard).toEqual([
      'trackstart a',
      'skipped x: Removed',
      'skipped y: Removed',
      'skipped z: Removed',
    ]);
    expect(player.followingTrack?.id).toBe('b');
  });
});

test.each([
  ['plays on when it is back', false, 'playing'],
  ['stays off when the listener stopped it', true, 'paused'],
])('a radio station that broke off %s', async (_, stops, status) => {
  const { player, decks } = testPlayer();
  let isBack = false;
  const probe = async () => {
    if (!isBack) throw new Error('Nobody answers');
  };
  for (const deck of decks) Object.assign(deck, { probe });
  await player.playQueue(songs('a', { source: 'stream' }));
  decks[0].fail(new Error('Lost'));
  await wait(60_000);
  expect(player.state.status).toBe('paused');
  // The state is already paused, so this changes nothing visible, but it tells the player to stop
  // waiting for the station.
  if (stops) player.pause();
  isBack = true;
  await wait(10_000);
  expect(player.state.status).toBe(status);

  if (stops) return;
  // The station would answer now, yet a second loss this soon after the comeback is not followed
  // by another return, even after ten minutes.
  decks[0].fail(new Error('Lost again'));
  await wait(600_000);
  expect(player.state.status).toBe('paused');
});

describe('editing the queue', () => {
  test('the song that takes a removed one’s place plays on', async () => {
    const { player, sounding } = testPlayer();
    await player.playQueue(songs('abc'), 1);
    // c slides into index 1 and starts by itself because the player was playing. Removing the last
    // songs has no successor, so everything stops.
    await player.removeTracks(['b']);
    expect(player.state).toMatchObject({ status: 'playing', track: { id: 'c' }, index: 1 });
    await player.removeTracks(['a', 'c']);
    expect(player.state).toMatchObject({ status: 'idle', index: -1, track: undefined });
    expect(sounding()).toEqual([]);
  });

  test('volume 0 comes back as half when unmuted', () => {
    const { player } = testPlayer();
    player.setVolume(0);
    // A volume of 0 would leave the player silent even when unmuted, so `setMuted` takes 0.5 in
    // its place.
    player.setMuted(false);
    expect(player.state).toMatchObject({ volume: 0.5, muted: false });
  });
});
