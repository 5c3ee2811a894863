/*
 * Checks what happens to a job that airs between two songs, and how the listener's controls cut
 * into it. Each case builds a player with fake decks and moves a fake clock, so the length of a
 * talk is exact. `onBreak` takes most cases into the middle of a break, with song a over and its
 * job still running. From there a case acts on the player, lets time pass and compares its state,
 * the events in `heard` and the decks that sound.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { songs, testPlayer } from './player.fixture';

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
});

const wait = (ms = 0) => vi.advanceTimersByTimeAsync(ms);
const talk = (ms: number) => () => new Promise((resolve) => setTimeout(resolve, ms));

describe('a break between two songs', () => {
  async function onBreak(job: (signal: AbortSignal) => Promise<unknown> = talk(5000)) {
    const test = testPlayer();
    await test.player.playQueue(songs('abc'));
    test.player.holdAfterCurrent(job);
    test.decks[0].end();
    await wait(1000);
    expect(test.player.state).toMatchObject({ holding: true, track: { id: 'a' } });
    // Forgets how song a started and ended, so that the cases list only what comes after this
    // point.
    test.heard.length = 0;
    return test;
  }

  test('keeps the next song waiting until it is over, and then brings the level back', async () => {
    const { player, heard } = await onBreak();
    player.duck(0.2);
    // One second of the 5000 ms talk is over already: 3900 ms more makes 4900, still inside it,
    // and the next 200 ms passes its end.
    await wait(3900);
    expect(heard).toEqual([]);
    await wait(200);
    expect(heard).toEqual(['trackstart b']);
    expect(player.state).toMatchObject({ holding: false, ducked: false });
  });

  test('that has nothing to say leaves the music low for who talks on over it', async () => {
    const { player, decks } = testPlayer();
    await player.playQueue(songs('abc'));
    player.holdAfterCurrent(async () => {});
    // Ducked before the break begins, so `advance` finds `duckings` unchanged after the empty job
    // and doesn't raise the level.
    player.duck(0.2);
    decks[0].end();
    await wait(1000);
    expect(player.state).toMatchObject({ ducked: true, track: { id: 'b' } });
  });

  test('is skipped alone: the next song starts, once', async () => {
    const { player, heard } = await onBreak();
    await player.next();
    // `talk` ignores its signal and runs on for its 5 s. Waiting longer than that would show a
    // second start of b by the `advance` that waited for it.
    await wait(10_000);
    expect(heard).toEqual(['breakskip', 'trackstart b']);
  });

  test('ends with "pause", which leaves the next song ready', async () => {
    const { player, heard, sounding } = await onBreak();
    player.pause();
    await wait(10_000);
    expect(player.state).toMatchObject({ status: 'paused', holding: false, track: { id: 'b' } });
    // The next song is loaded without autoplay, so no start is heard and no deck sounds.
    expect([heard, sounding()]).toEqual([[], []]);
  });

  test('is not talked over by the song that just ended', async () => {
    const { player, sounding } = await onBreak();
    await player.play();
    expect(sounding()).toEqual([]);
  });

  test('gives way to the song before it on "previous"', async () => {
    const { player, sounding, decks } = await onBreak();
    decks[0].at(9000);
    await player.prev();
    expect(player.state).toMatchObject({ status: 'playing', track: { id: 'a' } });
    expect(sounding()).toHaveLength(1);
  });

  test('may talk over the next song’s start; a skip then ends only the talk', async () => {
    const { player, heard } = await onBreak();
    await player.introNext();
    expect(player.levels()).toMatchObject({ duck: 0.18 });
    // The talk has 3900 ms left here, so b plays ducked while the break still holds.
    await wait(100);
    expect(player.state).toMatchObject({ ducked: true, holding: true, track: { id: 'b' } });
    // The break no longer counts as between songs, so `next` aborts the talk without advancing.
    // Otherwise c would be the current track below.
    await player.next();
    await wait(10_000);
    expect(heard).toEqual(['trackstart b', 'breakskip']);
    expect(player.state).toMatchObject({ ducked: false, holding: false, track: { id: 'b' } });
  });

  test('with no song left to talk over ends the queue as usual', async () => {
    const { player, decks } = testPlayer();
    await player.playQueue(songs('a'));
    // `introNext` finds no following song and returns before it ducks, so the queue ends at its
    // usual place: the first song, paused.
    player.holdAfterCurrent(async () => player.introNext());
    decks[0].end();
    await wait(1000);
    expect(player.state).toMatchObject({ status: 'paused', holding: false, ducked: false });
  });

  test('is dropped by a skip of the song before it, not by "previous"', async () => {
    const { player, decks } = testPlayer();
    const job = vi.fn(talk(10));
    await player.playQueue(songs('abc'), 1);
    player.holdAfterCurrent(job);
    await player.prev();
    // `prev` leaves the job pending; this skip clears it. The end of the song below would
    // otherwise run it.
    await player.next();
    decks[0].end();
    await wait(1000);
    expect(job).not.toHaveBeenCalled();
  });
});
