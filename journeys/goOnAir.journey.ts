/*
 * The radio is run in real time, and its sound is measured as well as its records. Each song is a
 * steady tone of its own pitch and the bench's voices hum at theirs, so a curve of one pitch tells
 * when that song or voice was heard. A test takes a mark, lets the radio play, and asks for the
 * sound since that mark; seconds in the measurements count from there. On the phone, where another
 * app plays the music, the calls made to the native plugin are checked instead.
 */
import type { BenchPhone } from '../bench/page/phone';
import { inPhone } from '../bench/shells';
import { level, tone, toneCurve, usualTone } from '../bench/sound';
import { listening } from './open';
import {
  goOnAir,
  openRadio,
  radioState,
  seedStation,
  seek,
  skip,
  stopRadio,
  storedBreaks,
} from './radio';

declare const benchPhone: BenchPhone;

/** Where Maya's first voice and the songs are heard; the bench's voices hum. */
const mayaHz = 220 * 1.05;
/**
 * Seconds between two readings of a tone curve; an index times this is a time.
 */
const step = 0.05;
/**
 * The stretch from the first to the last reading above the floor, gaps included. For 0, 0, 0.3,
 * 0.4, 0 it gives 0.1 to 0.2, as the last reading counts with its full length. If nothing is heard
 * it gives -0.05 to 0.
 */
const span = (curve: number[], floor = 0.02) => {
  const heard = curve.map((height) => height > floor);
  return { from: heard.indexOf(true) * step, to: (heard.lastIndexOf(true) + 1) * step };
};

const artist = 'Nia Oak';
const songs = { Amber: { hz: 440, seconds: 8, artist }, Birch: { hz: 880, seconds: 30, artist } };
/** A device's voice gets long lines in parts. */
const wordsOf = (said: { text: string }[] = []) => said.map(({ text }) => text).join(' ');
/**
 * Unshuffled, Amber comes before Birch, which the measurements below rely on.
 */
const inOrder = { records: { stations: [{ id: seedStation, shuffle: false }] } };

listening(
  'a station without any AI plays, talks between the songs and leads into the next',
  async ({ expect }) => {
    const { page, heard, spoken, mark, errors } = await openRadio(songs, inOrder);
    const since = await mark();
    await goOnAir(page);
    await expect.poll(async () => (await storedBreaks(page)).length, { timeout: 50_000 }).toBe(1);
    // The recording must reach past the end of the last line, since the song's full volume is
    // measured up to 1.4 seconds after it.
    await page.waitForTimeout(1500);
    const sound = await heard(since);

    const [amber, birch] = [span(toneCurve(sound, 440)), span(toneCurve(sound, 880))];
    expect(amber.from).toBeLessThan(3);
    // The chime comes at once, and there is no music while they talk.
    expect(level(sound, amber.to + 0.05, amber.to + 2)).toBeGreaterThan(0.03);
    expect(birch.from - amber.to).toBeGreaterThan(3);

    const said = await spoken();
    const [stored] = await storedBreaks(page);
    expect(wordsOf(said)).toBe(wordsOf(stored?.lines));
    expect(said[0]?.text).toContain('Tembrel 88.1');
    expect(said.at(-1)?.text).toContain('Birch');
    // No placeholder of a script and no stage direction may be left in what is spoken.
    expect(wordsOf(said)).not.toMatch(/[{}[\]]/);

    // The last line is heard over the next song, which is quieter by 20 log 0.18 until it ends.
    const last = span(
      toneCurve(sound, mayaHz).map((v, i) => (i * step > birch.from ? v : 0)),
      0.1,
    );
    // Both windows keep clear of the moment the voice ends, as the volume is changing there.
    const under = usualTone(sound, 880, last.to - 1, last.to - 0.2);
    const after = usualTone(sound, 880, last.to + 1, last.to + 1.4);
    expect(last.to - last.from).toBeGreaterThan(1);
    // 20 log 0.18 is about -14.9 dB, and no decimals means that less than half a decibel off is
    // accepted.
    expect(20 * Math.log10(under / after)).toBeCloseTo(-14.9, 0);
    expect(errors).toEqual([]);
  },
);

listening('a skip silences the hosts at once, and a stop everything', async ({ expect }) => {
  const { page, heard, spoken, mark } = await openRadio(
    { ...songs, Cedar: { hz: 1320, seconds: 8 } },
    { records: { stations: [{ id: seedStation, shuffle: false, talkEvery: 1 }] } },
  );
  await goOnAir(page);
  await expect.poll(async () => (await spoken()).length, { timeout: 20_000 }).toBe(1);
  await page.waitForTimeout(500);
  const skipped = await mark();
  await skip(page);
  // The device's voice itself must report that it was cut off; silence alone could also be a line
  // that had ended.
  await expect.poll(async () => (await spoken())[0]?.end).toBe('canceled');
  await page.waitForTimeout(1500);
  const music = await heard(skipped);
  // The first 0.7 seconds are left out, so a voice that dies away quickly still counts as
  // silenced.
  expect(tone(music, mayaHz, 0.7, 1.5)).toBeLessThan(0.01);
  expect(Math.max(...toneCurve(music, 880))).toBeGreaterThan(0.3);
  expect(await radioState(page)).toMatchObject({ phase: 'music', onAir: true });

  // Birch lasts 30 seconds, so this leaves two until the next break.
  await seek(page, 28_000);
  await expect.poll(async () => (await spoken()).length, { timeout: 20_000 }).toBe(2);
  const stopped = await mark();
  await stopRadio(page);
  await page.waitForTimeout(10_000);
  // After two seconds to fade, the rest of the ten must be silent: no song and no host may start
  // again.
  expect(level(await heard(stopped), 2)).toBeLessThan(0.001);
  expect(await spoken()).toHaveLength(2);
  // One break was skipped and the other stopped, and a break that is cut off isn't stored.
  expect(await storedBreaks(page)).toEqual([]);
});

listening(
  'on a phone the hosts talk over another music app, between its songs',
  async ({ expect }) => {
    const { page, spoken } = await openRadio(
      {},
      {
        view: 'narrow',
        before: (_, context) => inPhone(context),
        records: { stations: [{ id: seedStation, sources: [{ kind: 'anyapp' }] }] },
      },
    );
    const plays = (title: string) =>
      page.evaluate((title) => {
        const song = { key: title, title, artist: 'Nia Oak', playing: true };
        // The event stands in for what the phone would report about the other app. A new title is
        // how the radio learns that a song has ended.
        benchPhone.emit('TembrelAudio', 'anyAppTrack', song);
      }, title);
    const calls = () =>
      page.evaluate(() =>
        benchPhone.calls
          .filter(({ plugin }) => plugin === 'TembrelAudio')
          .map(({ method, options }) => {
            const { artist = '' } = (options ?? {}) as { artist?: string };
            // Calls without an artist come out as the bare method name, which the search for their
            // order below needs.
            return `${method} ${artist}`.trim();
          }),
      );
    await goOnAir(page);
    expect(await calls()).toContain('updateNowPlaying Your hosts are on air');
    await plays('Paper Boats');
    await expect.poll(calls).toContain('updateNowPlaying Paper Boats · Nia Oak');
    await page.waitForTimeout(2000);
    await plays('Slow Tide');
    await expect.poll(async () => (await storedBreaks(page)).length, { timeout: 40_000 }).toBe(1);
    await expect.poll(calls).toContain('updateNowPlaying Slow Tide · Nia Oak');
    const [stored] = await storedBreaks(page);
    expect(stored?.songBefore?.title).toBe('Paper Boats');
    expect(wordsOf(await spoken())).toBe(wordsOf(stored?.lines));
    const done = await calls();
    // The last call of each kind is taken, and sorting must change nothing: the music is lowered,
    // the clip played and the focus given back. A missing call gives -1, which could sort well
    // too, so it is ruled out separately.
    const order = ['duck', 'playClip', 'releaseFocus'].map((call) => done.lastIndexOf(call));
    expect(order).toEqual([...order].sort((a, b) => a - b));
    expect(order).not.toContain(-1);
    await stopRadio(page);
    expect(await calls()).toEqual(expect.arrayContaining(['anyAppStop', 'clearNowPlaying']));
  },
);
