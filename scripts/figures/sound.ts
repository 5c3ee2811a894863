import { addSongs } from '../../bench/addSongs';
import { openApp } from '../../bench/open';
import { wav } from '../../bench/songs';
import { silences } from '../../bench/sound';
import type { PlayerEngine } from '../../core/player';
import { ms, print } from './print';

/** How long nothing is heard from one song to the next. */
export async function measureSound(origin: string): Promise<void> {
  const { page, heard, mark, close } = await openApp({ origin });
  await page.waitForFunction(() => '__tembrel' in window);
  // Browsers play nothing on a page that nobody touched.
  await page.mouse.click(2, 2);
  const pitches = [440, 550, 660, 880];
  const tracks = await addSongs(
    page,
    Object.fromEntries(pitches.map((hz) => [`${hz}`, wav({ hz, seconds: 3 })])),
  );
  const since = await mark();
  await page.evaluate(async (tracks) => {
    const { player } = (window as unknown as { __tembrel: { player: PlayerEngine } }).__tembrel;
    const ended = new Promise<void>((resolve) => {
      player.on('trackend', ({ id }) => id === tracks.at(-1)?.id && resolve());
    });
    await player.playQueue(tracks);
    await ended;
  }, tracks);
  // The first is before the music, the last behind it.
  const gaps = silences(await heard(since), 0.01).slice(1, -1);
  const longest = Math.max(0, ...gaps.map(({ from, to }) => to - from));
  print('from song to song nothing is heard for', ms(longest * 1000), '50 ms');
  await close();
}
