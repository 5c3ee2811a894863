/*
 * Plays generated tones and judges the player by the sound the page gave out as well as by its
 * state and events. The songs that are told apart by ear have different pitches, so the curve of
 * one pitch shows when that song was heard. `openPlayer` makes the page ready to sound, and most
 * steps then call the player directly in the page. A bench server takes the part of a library or a
 * radio station where a test needs one to answer, break off or disappear.
 */
import { addSongs } from '../bench/addSongs';
import type { OpenApp, OpenOptions } from '../bench/open';
import { startPeer } from '../bench/peer';
import { mp3, wav } from '../bench/songs';
import { duration, level, toneCurve, usualTone } from '../bench/sound';
import type { PlayerEngine } from '../core/player';
import { accountServer, listening, openApp } from './open';

type App = Window & { __tembrel: { player: PlayerEngine } };

async function openPlayer(options?: Partial<OpenOptions>): Promise<OpenApp> {
  const app = await openApp(options);
  await app.page.waitForFunction(() => '__tembrel' in window);
  // Browsers play nothing on a page that nobody touched.
  await app.page.mouse.click(2, 2);
  return app;
}

/** When a pitch was first and last heard, in seconds. */
function span(curve: number[]): { from: number; to: number } {
  // The curve has one height for every 0.05 seconds. If the pitch is heard from entry 20 to entry
  // 179, `from` is 1 and `to` is 9, the end of the last entry. A pitch that is never heard gives
  // -0.05 and 0.
  const heard = curve.map((height) => height > 0.02);
  return { from: heard.indexOf(true) * 0.05, to: (heard.lastIndexOf(true) + 1) * 0.05 };
}

const tone = (hz: number, seconds = 8) => wav({ hz, seconds });

listening('one song fades into the next, and a break waits for the end', async ({ expect }) => {
  const { page, heard, mark } = await openPlayer();
  const tracks = await addSongs(page, { A: tone(440), B: tone(880) });
  // Plays A and then B, with or without something to wait for between them. Returns the events in
  // order, the span of each pitch and the entries of the curve where both are clearly heard.
  const play = async (withBreak: boolean) => {
    // The last sounds before a pause take a moment to leave the page.
    await page.waitForTimeout(300);
    const since = await mark();
    const told = await page.evaluate(
      async ({ tracks, withBreak }) => {
        const { player } = (window as unknown as App).__tembrel;
        const told: unknown[] = [];
        // `on` returns a function that takes the listener away again. Both runs share one page, so
        // the first must not leave its listeners behind.
        const stops = [
          player.on('trackend', ({ id }) => told.push(`${id} ends`)),
          player.on('trackstart', ({ id }) => told.push(`${id} starts`)),
        ];
        const pause = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));
        player.setCrossfade(2000);
        await player.playQueue(tracks);
        // Read after `playQueue`, so the start of A is not counted and the difference comes to 1,
        // for B alone.
        const visit = player.playbackVisit;
        if (withBreak) {
          // The player waits for this promise before it starts B. The pause of one second takes
          // the place of a break.
          player.holdAfterCurrent(async () => {
            told.push(`holding ${player.state.holding}`);
            await pause(1000);
          });
        }
        // B has to be 3 seconds in, which is past the fade of 2 seconds, before the player is
        // paused.
        while (player.state.track?.id !== 'B' || player.state.positionMs < 3000) await pause(50);
        told.push(player.playbackVisit - visit);
        player.pause();
        for (const stop of stops) stop();
        return told;
      },
      { tracks, withBreak },
    );
    const sound = await heard(since);
    const [a, b] = [toneCurve(sound, 440), toneCurve(sound, 880)];
    return { told, a: span(a), b: span(b), both: a.filter((v, i) => v > 0.1 && (b[i] ?? 0) > 0.1) };
  };

  const faded = await play(false);
  expect(faded.told).toEqual(['A starts', 'A ends', 'B starts', 1]);
  // A lasts 8 seconds and the fade 2, so B should begin about 6 seconds after A.
  expect(faded.b.from - faded.a.from).toBeGreaterThan(5.9);
  expect(faded.b.from - faded.a.from).toBeLessThan(7.4);
  expect(faded.both.length * 0.05).toBeGreaterThan(0.8);

  const held = await play(true);
  expect(held.told).toEqual(['A starts', 'A ends', 'holding true', 'B starts', 1]);
  // With a break to come, A is not faded out early: it sounds for nearly its full 8 seconds, and
  // the second of waiting lies between it and B.
  expect(held.a.to - held.a.from).toBeGreaterThan(7.8);
  expect(held.b.from - held.a.to).toBeGreaterThan(0.9);
});

listening(
  'a pause in the middle of a crossfade is silent at once, and stays so',
  async ({ expect }) => {
    const { page, heard } = await openPlayer();
    const tracks = await addSongs(page, { A: tone(440), B: tone(880) });
    await page.evaluate(async (tracks) => {
      const { player } = (window as unknown as App).__tembrel;
      player.setCrossfade(2000);
      await player.playQueue(tracks);
      // Listens only once `playQueue` is done, so the start that is told is that of B. Half a
      // second later the fade of 2 seconds is still under way.
      await new Promise((resolve) => player.on('trackstart', resolve));
      await new Promise((resolve) => setTimeout(resolve, 500));
      player.pause();
      await new Promise((resolve) => setTimeout(resolve, 5500));
    }, tracks);
    const sound = await heard();
    const end = duration(sound);
    // The recording runs on for about 5.5 seconds after the pause. The stretch from 6 to 5.7
    // seconds before its end is therefore still music, and from 5.2 on all must be silent.
    expect(level(sound, end - 6, end - 5.7)).toBeGreaterThan(0.1);
    expect(level(sound, end - 5.2)).toBeLessThan(0.001);
  },
);

listening('a song that is none is passed over', async ({ expect }) => {
  const { page, heard } = await openPlayer();
  const tracks = await addSongs(page, { A: tone(440, 1), B: 'Not a song', C: tone(880, 2) });
  const told = await page.evaluate(async (tracks) => {
    const { player } = (window as unknown as App).__tembrel;
    const told: string[] = [];
    player.on('skipped', ({ reason }) => told.push(reason));
    // Made before the queue starts, so that the start of C cannot be missed.
    const third = new Promise<void>((resolve) =>
      player.on('trackstart', ({ id }) => {
        told.push(id);
        if (id === 'C') resolve();
      }),
    );
    await player.playQueue(tracks);
    await third;
    await new Promise((resolve) => setTimeout(resolve, 500));
    return told;
  }, tracks);
  // B appears only with its reason and not with its id, so a song that cannot be decoded never
  // counts as started.
  expect(told).toEqual(['A', 'This song is in a format this browser cannot play', 'C']);
  expect(Math.max(...toneCurve(await heard(), 880))).toBeGreaterThan(0.2);
});

listening(
  'the hosts speak at full level over quiet music, and leave no recording behind',
  async ({ expect }) => {
    const { page, heard, mark } = await openPlayer();
    const [music] = await addSongs(page, { A: tone(440) });
    const since = await mark();
    const left = await page.evaluate(
      async ({ music, voice }) => {
        const { player } = (window as unknown as App).__tembrel;
        const clip = await (await fetch(`data:audio/wav;base64,${voice}`)).blob();
        const addresses = new Set<string>();
        // The originals are kept so that the replacements can pass each call on. They go in after
        // `playQueue`, so an address made for the music before that is not counted. Every address
        // made later must have been given back by the end.
        const [create, revoke] = [URL.createObjectURL, URL.revokeObjectURL];
        await player.playQueue(music ? [music] : []);
        URL.createObjectURL = (source) => {
          const address = create.call(URL, source);
          addresses.add(address);
          return address;
        };
        URL.revokeObjectURL = (address) => {
          addresses.delete(address);
          revoke.call(URL, address);
        };
        player.duck(0.18, 0);
        const ended: string[] = [];
        await player.playVoice(clip, () => ended.push('first'));
        player.unduck(0);
        const second = player.playVoice(clip, () => ended.push('second'));
        // Stops the clip while it is being started or played. Its promise has to settle even so,
        // or the next line would wait for ever.
        player.stopVoice();
        await second;
        await player
          .playVoice('data:audio/wav;base64,AAAA')
          .catch(({ message }) => ended.push(message));
        // Gives the music time to be heard at its full level again before the pause.
        await new Promise((resolve) => setTimeout(resolve, 700));
        player.pause();
        return { ended, addresses: addresses.size, playing: player.levels().voicePlaying };
      },
      { music, voice: tone(880, 1).toString('base64') },
    );
    expect(left).toMatchObject({ addresses: 0, playing: false });
    expect(left.ended[0]).toBe('first');
    expect(left.ended).toHaveLength(2);
    const sound = await heard(since);
    const voice = span(toneCurve(sound, 880));
    // Leaves out 0.2 seconds at either end of the clip, where the levels may still be changing.
    const [from, to] = [voice.from + 0.2, voice.to - 0.2];
    // The song and the clip are equally loud: 20 log 0.18 is 14.9 dB.
    const quieter =
      20 * Math.log10(usualTone(sound, 440, from, to) / usualTone(sound, 880, from, to));
    expect(quieter).toBeCloseTo(-14.9, 0);
    // Twenty entries make a second, so this turns the end of the voice back into a place in the
    // curve: 1.5 seconds is entry 30. After it the music must be loud again.
    expect(Math.max(...toneCurve(sound, 440).slice(voice.to * 20))).toBeGreaterThan(0.35);
  },
);

listening(
  'after a reload the same song of a long queue waits where it was, unasked for',
  async ({ expect }) => {
    const server = await accountServer();
    const stream = 'GET /api/library/stream/:id';
    server.add({
      // Long enough that the next song is not needed yet.
      [stream]: () => ({ body: tone(440, 40), headers: { 'Content-Type': 'audio/wav' } }),
    });
    const { page, heard } = await openPlayer({ origin: server.url });
    await page.evaluate(async () => {
      const { player } = (window as unknown as App).__tembrel;
      const stamps = { createdAt: 1, updatedAt: 1, addedAt: 1, playCount: 0 };
      const songs = Array.from({ length: 5000 }, (_, n) => ({
        ...{ id: `srv-${n}`, ref: `${n}`, title: `Song ${n}`, source: 'server' as const },
        ...{ artist: '', album: '', durationMs: 40_000, ...stamps },
      }));
      await player.playQueue(songs, 4000);
      player.seek(11_000);
      // Waits for 12 seconds so that the place found after the reload can be told from the 11 that
      // were sought.
      while (player.state.positionMs < 12_000) await new Promise((next) => setTimeout(next, 20));
    });
    const asked = () => server.callsTo(stream).map(({ params }) => params.id);
    const before = asked().length;
    await page.reload();
    const state = () =>
      page.evaluate(() => {
        const { status, track, positionMs } = (window as unknown as App).__tembrel.player.state;
        // It plays on until the page has gone.
        const isThere = positionMs > 11_500 && positionMs < 17_000;
        return { status, id: track?.id, isThere };
      });
    await expect.poll(state).toEqual({ status: 'paused', id: 'srv-4000', isThere: true });
    await page.waitForTimeout(500);
    // No further request may have been made, so a restored song loads nothing until someone plays
    // it.
    expect(asked().length).toBe(before);
    expect(level(await heard())).toBe(0);

    // The reloaded page is a new one that nobody has touched, so it needs a click of its own
    // before it may sound.
    await page.mouse.click(2, 2);
    await page.evaluate(() => (window as unknown as App).__tembrel.player.play());
    expect(await state()).toEqual({ status: 'playing', id: 'srv-4000', isThere: true });
    // Covers the requests from before and after the reload: of 5000 songs only this one was ever
    // asked for.
    expect(new Set(asked())).toEqual(new Set(['4000']));
  },
);

listening(
  'a station that breaks off is tuned in again, and one that is gone says so',
  async ({ expect }) => {
    const stream = 'GET /live.mp3';
    // Sends the first five pieces at once and one a second after that. With a count of 9 the
    // stream ends after about 4 seconds, which to the player is a station breaking off.
    async function* seconds(count: number) {
      for (let sent = 0; sent < count; sent++) {
        if (sent > 4) await new Promise((resolve) => setTimeout(resolve, 1000));
        yield mp3();
      }
    }
    const web = await startPeer(
      {
        [stream]: () => ({
          headers: { 'Content-Type': 'audio/mpeg' },
          stream: seconds(web.callsTo(stream).length > 1 ? 60 : 9),
        }),
      },
      { cors: true },
    );
    const { page } = await openPlayer();
    const tune = (ref: string) =>
      page.evaluate((ref) => {
        const { player } = (window as unknown as App).__tembrel;
        const stamps = { createdAt: 1, updatedAt: 1, addedAt: 1, playCount: 0 };
        const names = { title: 'Bay FM', artist: '', album: '', durationMs: 0 };
        // The listener is set before the song starts, so an early error is not missed. The promise
        // is returned only for the address with 'gone' in it, because a station that plays might
        // never settle it.
        const told = new Promise<string>((resolve) =>
          player.on('error', ({ message }) => resolve(message)),
        );
        void player.playQueue([{ id: ref, ref, source: 'stream' as const, ...names, ...stamps }]);
        return ref.includes('gone') ? told : '';
      }, ref);
    await tune(`${web.url}/live.mp3`);
    await expect.poll(() => web.callsTo(stream).length, { timeout: 30_000 }).toBeGreaterThan(1);
    // Gives 0 unless the player is playing, so a position that merely stands still cannot pass for
    // music.
    const place = () =>
      page.evaluate(() => {
        const { status, positionMs } = (window as unknown as App).__tembrel.player.state;
        return status === 'playing' ? positionMs : 0;
      });
    const before = await place();
    await expect.poll(place, { timeout: 20_000 }).toBeGreaterThan(before + 1000);
    await web.stop();
    expect(await tune(`${web.url}/gone.mp3`)).toBe('"Bay FM" could not be reached');
  },
);

listening('what is started in one tab pauses the other', async ({ expect }) => {
  const { page, context } = await openPlayer();
  const second = await context.newPage();
  await second.goto(page.url());
  await second.waitForFunction(() => '__tembrel' in window);
  await second.mouse.click(2, 2);
  // Both tabs belong to one browser context. The tracks are added through the first and handed to
  // the player of either one.
  const tracks = await addSongs(page, { A: tone(440, 1), B: tone(880, 60) });
  const play = (tab: typeof page, first: number) =>
    tab.evaluate(
      ({ tracks, first }) => (window as unknown as App).__tembrel.player.playQueue(tracks, first),
      { tracks, first },
    );
  const now = async () =>
    Promise.all(
      [page, second].map((tab) =>
        tab.evaluate(() => {
          const { track, status } = (window as unknown as App).__tembrel.player.state;
          return `${track?.id} ${status}`;
        }),
      ),
    );
  // The first tab starts B, then the second starts A, which lasts a second and leads on to B by
  // itself. The first tab has to stay paused through that change.
  await play(page, 1);
  await play(second, 0);
  // The next song of a tab that plays is no start.
  await expect.poll(now, { timeout: 10_000 }).toEqual(['B paused', 'B playing']);
  // The other way round: a start in the first tab must pause the second.
  await play(page, 1);
  await expect.poll(now).toEqual(['B playing', 'B paused']);
});
