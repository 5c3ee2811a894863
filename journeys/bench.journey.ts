/*
 * Tests the bench's own sound recorder: a plain audio element, one routed through a gain node and
 * a spoken line play in turn. The recording is split at the silences between them, and the loudest
 * tone of each part is held against the level expected for it.
 */
import { expect, test } from 'vitest';
import { startPeer } from '../bench/peer';
import { wav } from '../bench/songs';
import { silences, toneCurve } from '../bench/sound';
import { openApp } from './open';

test('the recorder hears graphs, plain elements and voices as loud as a listener does', async () => {
  const song = { 'GET /song.wav': () => ({ body: wav({ hz: 440, seconds: 2, loud: 0.8 }) }) };
  const songs = await startPeer(song, { cors: true });
  const { page, heard, spoken } = await openApp({ fresh: true });
  // Browsers can hold back sound until the user has touched the page.
  await page.mouse.click(5, 5);
  await page.evaluate(async (address) => {
    const playFor = async (song: HTMLAudioElement, ms: number) => {
      await song.play();
      await new Promise((resolve) => setTimeout(resolve, ms));
      song.pause();
      // These 300 ms leave a gap that silences can find below.
      await new Promise((resolve) => setTimeout(resolve, 300));
    };
    const plain = new Audio(address);
    plain.volume = 0.5;
    await playFor(plain, 500);

    const ctx = new AudioContext();
    const gain = new GainNode(ctx, { gain: 0.25 });
    const routed = new Audio(URL.createObjectURL(await (await fetch(address)).blob()));
    ctx.createMediaElementSource(routed).connect(gain).connect(ctx.destination);
    await playFor(routed, 500);

    const line = new SpeechSynthesisUtterance('Good evening');
    line.voice = speechSynthesis.getVoices()[1] ?? null;
    speechSynthesis.speak(line);
    await new Promise((resolve) => line.addEventListener('end', resolve));
  }, `${songs.url}/song.wav`);
  await songs.stop();

  const sound = await heard();
  // A busy machine lets the first song wait, too.
  const [first, second] = silences(sound, 0.15).filter(({ from }) => from > 0);
  // One curve point covers 0.05 s, so point 20 is at second 1.
  const loudest = (hz: number, from = 0, to = 1e9) =>
    Math.max(...toneCurve(sound, hz).filter((_, i) => i * 0.05 >= from && i * 0.05 < to));
  // 0.8 in the song times volume 0.5 is 0.4; times gain 0.25 it is the 0.2 of the next line.
  expect(loudest(440, 0, first?.from)).toBeCloseTo(0.4, 1);
  expect(loudest(440, first?.to, second?.from)).toBeCloseTo(0.2, 1);
  expect(loudest(130, second?.to)).toBeCloseTo(0.3, 1);
  expect(await spoken()).toMatchObject([{ text: 'Good evening', voice: 'Ben', end: 'end' }]);
});
