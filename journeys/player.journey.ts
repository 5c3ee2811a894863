/*
 * Drives the player as a listener would, by mouse, keys and buttons, and checks both what the page
 * shows and what the player's state says. `play` adds generated songs and starts them, and `state`
 * copies out the values the tests compare. The drawing test hooks into React before the app loads,
 * to see which components are drawn while a song plays. Later tests put a station on air, and the
 * last one steers another app's song through a bench phone.
 */
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { addSongs } from '../bench/addSongs';
import type { BenchPhone } from '../bench/page/phone';
import { readRecords } from '../bench/records';
import { inPhone } from '../bench/shells';
import { wav } from '../bench/songs';
import type { Track } from '../core/db';
import type { PlayerEngine } from '../core/player';
import { listening, openApp } from './open';
import { goOnAir, openRadio, radioLoaded, seedStation } from './radio';

type App = Window & { __tembrel: { player: PlayerEngine }; drawn: Set<string> };
declare const benchPhone: BenchPhone;

/** Starts the queue that `order` gives by the songs' titles. */
async function play(page: Page, order: string[], seconds = 60): Promise<void> {
  // The player is reached through a global that the app sets while starting, so nothing can be
  // queued before it exists.
  await page.waitForFunction(() => '__tembrel' in window);
  // A title may stand in `order` many times but is added once: the queue of 1000 below needs only
  // three songs.
  const titles = [...new Set(order)];
  const sound = wav({ seconds, loud: 0.1 });
  const tracks = await addSongs(page, Object.fromEntries(titles.map((title) => [title, sound])));
  await page.evaluate(
    ({ tracks, order }) => {
      // Looking up by title frees the queue from the order in which `addSongs` returns its tracks.
      // A repeated title puts the same track in the queue again.
      const byTitle = new Map(tracks.map((track) => [track.title, track]));
      const queue = order.map((title) => byTitle.get(title) as Track);
      return (window as unknown as App).__tembrel.player.playQueue(queue);
    },
    { tracks, order },
  );
}

/**
 * Only plain values are copied out of the page. `title` is undefined while there is no track.
 */
const state = (page: Page) =>
  page.evaluate(() => {
    const { track, status, positionMs, muted, volume, index } = (window as unknown as App).__tembrel
      .player.state;
    return { title: track?.title, status, positionMs, muted, volume, index };
  });

/** Notes what React draws, by the class of the first element of each component that was drawn. */
function noteDraws(): void {
  // The few fields of React's internal tree that are read here. `alternate` is the same
  // component's node from the draw before, and is null on a first draw.
  interface Fiber {
    type: unknown;
    flags: number;
    stateNode: unknown;
    child: Fiber | null;
    sibling: Fiber | null;
    alternate: Fiber | null;
  }
  const drawn = new Set<string>();
  // The bit that React sets in `flags` when a component's own function has run.
  const performedWork = 1;
  // Goes down through first children until it meets a DOM element, and gives its class, or its tag
  // name if it has none. A component that renders no element is noted as 'nothing'.
  const firstClass = (fiber: Fiber | null): string =>
    fiber?.stateNode instanceof Element
      ? (fiber.stateNode.getAttribute('class') ?? fiber.stateNode.tagName)
      : fiber
        ? firstClass(fiber.child)
        : 'nothing';
  const visit = (fiber: Fiber) => {
    // Plain elements have a string as type and are left out. Wrapped components, such as those
    // made with `memo`, have an object. `typeof null` is 'object' too, which is why the next line
    // also asks for a type.
    const isComponent = typeof fiber.type === 'function' || typeof fiber.type === 'object';
    if (isComponent && fiber.type && fiber.flags & performedWork) drawn.add(firstClass(fiber));
    // Children that are the same as before were passed over.
    if (fiber.child === fiber.alternate?.child) return;
    // On a first draw there is no `alternate`, so the comparison above is with undefined and never
    // holds, and the whole subtree is visited.
    for (let child = fiber.child; child; child = child.sibling) visit(child);
  };
  // React looks for this global once, as it loads, and then reports each commit to it. It must
  // therefore be in place before the app's scripts run. The set on `window` is the one `visit`
  // fills, so a test can empty it and read it again.
  Object.assign(window, {
    drawn,
    __REACT_DEVTOOLS_GLOBAL_HOOK__: {
      supportsFiber: true,
      // React passes this number back as the first argument of later reports, where it is ignored.
      inject: () => 1,
      onCommitFiberUnmount() {},
      onPostCommitFiberRoot() {},
      onCommitFiberRoot: (_: number, root: { current: Fiber }) => visit(root.current),
    },
  });
}

// Each row gives the screen, the address and the classes that may be drawn. The classes stand in
// alphabetical order because `seen` sorts its names.
test.each([
  ['wide', '/#/', ['qn-seek qn-seek--bar', 'qn-slider']],
  ['wide', '/#/now-playing', ['qn-seek qn-seek--bar', 'qn-seek qn-seek--sheet', 'qn-slider']],
  ['narrow', '/#/', ['qn-mini__line']],
] as const)(
  'while a song plays on a %s screen at %s, only its position is drawn',
  async (view, path, drawn) => {
    const { page } = await openApp({ view, path, before: (page) => page.addInitScript(noteDraws) });
    await play(page, ['Amber', 'Birch']);
    await expect
      .poll(async () => (await state(page)).positionMs, { timeout: 10_000 })
      .toBeGreaterThan(1500);
    // Empties the set, lets the song play for 2.5 seconds and returns what was drawn in that time.
    // The extra slider class is cut off, so 'qn-slider qn-slider--x' counts as 'qn-slider', and
    // the second Set merges names that have become equal.
    const seen = () =>
      page.evaluate(async () => {
        const { drawn } = window as unknown as App;
        drawn.clear();
        await new Promise((resolve) => setTimeout(resolve, 2500));
        const names = [...drawn].map((name) => name.replace(/ qn-slider--\w+/, ''));
        return [...new Set(names)].sort();
      });
    // What the start leaves for later comes in between, on a busy computer much later.
    await expect.poll(seen, { timeout: 20_000 }).toEqual(drawn);
  },
);

listening(
  'a long queue shows its start, and each of its songs goes by itself',
  async ({ expect }) => {
    const { page } = await openApp({ path: '/#/now-playing' });
    // Of the 1000 songs Amber plays and 999 are up next: 200 rows are shown and 799 are left to
    // the line below them.
    await play(page, ['Amber', 'Birch', 'Birch', ...Array<string>(997).fill('Cedar')]);
    const list = page.getByRole('list', { name: 'Up next' });
    const rows = list.getByRole('listitem');
    const titles = async () =>
      (await rows.allInnerTexts()).slice(0, 3).map((t) => t.split('\n')[0]);
    await page.getByText('and 799 more').waitFor();
    expect(await rows.count()).toBe(200);

    await rows.first().hover();
    await list.getByRole('button', { name: 'Remove Birch from the queue' }).first().click();
    await page.getByText('and 798 more').waitFor();
    // Up next began Birch, Birch, Cedar. One Birch must remain, so a removal has to go by place in
    // the queue and not by song.
    expect(await titles()).toEqual(['Birch', 'Cedar', 'Cedar']);

    await rows.first().getByRole('button', { name: /^Drag/ }).press('Alt+ArrowDown');
    await expect.poll(titles).toEqual(['Cedar', 'Birch', 'Cedar']);
    await list.getByRole('button', { name: 'Play Birch now' }).click();
    // The queue is now Amber, Cedar, Birch and so on, counted from 0. Playing Birch jumps to it at
    // 2 and leaves the order alone.
    await expect.poll(async () => (await state(page)).index).toBe(2);
    await page.getByRole('button', { name: 'Clear' }).click();
    await page.getByText('Nothing up next.').waitFor();
  },
);

listening(
  'the keys work everywhere but where someone types, and Close leaves Now Playing',
  async ({ expect }) => {
    const { page } = await openApp({ path: '/#/hosts' });
    await play(page, ['Amber', 'Birch']);
    const { keyboard } = page;
    await keyboard.press('Space');
    await expect.poll(async () => (await state(page)).status).toBe('paused');
    // The click leaves the focus on the slider, and Space must still reach the player from there.
    await page.getByRole('slider', { name: 'Seek' }).click();
    await keyboard.press('Space');
    await expect.poll(async () => (await state(page)).status).toBe('playing');
    await keyboard.press('Shift+ArrowRight');
    await expect.poll(async () => (await state(page)).title).toBe('Birch');
    await keyboard.press('m');
    await page.getByRole('button', { name: 'Unmute (M)' }).waitFor();

    await keyboard.press('q');
    const sheet = page.getByRole('dialog', { name: 'Now Playing' });
    await sheet.waitFor();
    // The sheet is already open and stays so, as its Close button is pressed below. The capital M
    // undoes the mute from before, so the case of the letter makes no difference.
    await keyboard.press('q');
    await keyboard.press('M');
    expect((await state(page)).muted).toBe(false);
    await sheet.getByRole('button', { name: 'Close' }).click();
    await sheet.waitFor({ state: 'detached' });
    expect(await page.evaluate(() => location.hash)).toBe('#/hosts');

    // Only the part after the # changes, so the page is not loaded again and the player keeps its
    // state.
    await page.goto(`${new URL(page.url()).origin}/#/hosts/new`);
    await page.getByLabel('Name').fill('');
    // The text contains a space and the letter m, both of which are player keys elsewhere.
    await page.getByLabel('Name').pressSequentially('Km m');
    expect(await page.getByLabel('Name').inputValue()).toBe('Km m');
    expect((await state(page)).muted).toBe(false);
  },
);

listening('a drag that outlives its song leaves the next one alone', async ({ expect }) => {
  const { page } = await openApp();
  await play(page, ['Amber', 'Birch']);
  const box = await page.getByRole('slider', { name: 'Seek' }).boundingBox();
  if (!box) throw new Error('No slider');
  const { mouse } = page;
  // Turns a share of the slider's width into a point at half its height. The box is measured once,
  // so the slider must not move during the test.
  const at = (share: number) => [box.x + box.width * share, box.y + box.height / 2] as const;
  await mouse.move(...at(0.3));
  await mouse.down();
  await mouse.move(...at(0.6));
  // The song changes while the mouse button is still down, so the drag began on Amber and ends on
  // Birch.
  await page.evaluate(() => (window as unknown as App).__tembrel.player.next());
  await expect.poll(async () => (await state(page)).title).toBe('Birch');
  await mouse.move(...at(0.8));
  await mouse.up();
  // Leaves time for a late seek to show. The drag ended at 0.8 of a 60-second song, so if it had
  // taken effect, Birch would stand near 48 seconds and not below 10.
  await page.waitForTimeout(400);
  expect((await state(page)).positionMs).toBeLessThan(10_000);

  // A new click must still work: the middle of 60 seconds is 30, well above 25.
  await mouse.click(...at(0.5));
  await expect.poll(async () => (await state(page)).positionMs).toBeGreaterThan(25_000);
});

listening(
  'the bar puts a station on air, shows the line being spoken, and skips the break',
  async ({ expect }) => {
    // Amber is short so that the break comes soon, and with `shuffle` off Birch is the song after
    // it.
    const { page, spoken } = await openRadio(
      { Amber: { hz: 440, seconds: 8 }, Birch: { hz: 550, seconds: 60 } },
      { records: { stations: [{ id: seedStation, shuffle: false, talkEvery: 1 }] } },
    );
    const bar = page.getByRole('contentinfo', { name: 'Player' });
    await bar.getByRole('button', { name: 'Go on air' }).click();
    await bar.getByText('On the mic after this song').waitFor();
    const skip = bar.getByRole('button', { name: 'Skip the break (Shift+Right)' });
    await skip.waitFor({ timeout: 30_000 });
    await expect
      .poll(async () => {
        // While nothing has been spoken this gives false, which is not 1, so the poll goes on. The
        // newest text is read again each round, because the hosts may have moved on to another
        // line.
        const said = (await spoken()).at(-1)?.text;
        return said !== undefined && (await bar.getByText(said, { exact: true }).count());
      })
      .toBe(1);
    await skip.click();
    await bar.getByRole('link', { name: 'Birch' }).waitFor();
    await bar.getByRole('button', { name: 'Next (Shift+Right)' }).waitFor();
  },
);

listening(
  'a station is narrowed to an artist by keyboard, and widened again',
  async ({ expect }) => {
    const { page } = await openRadio({
      Amber: { hz: 440, seconds: 60, artist: 'Vale' },
      Birch: { hz: 550, seconds: 60, artist: 'Moss' },
    });
    await goOnAir(page);
    await page.keyboard.press('q');
    const field = page.getByRole('combobox', { name: 'Play only an artist or album' });
    await field.fill('mo');
    await page.getByRole('option', { name: 'Moss, artist, 1 song' }).waitFor();
    await field.press('Escape');
    await page.getByRole('listbox').waitFor({ state: 'hidden' });
    // Escape is spent on the list of options, and the sheet around it has to stay open.
    expect(await page.getByRole('dialog').count()).toBe(1);
    await field.press('ArrowDown');
    await field.press('Enter');
    await page.getByRole('list', { name: 'Playing only Moss' }).waitFor();
    await field.click();
    await page.getByRole('option', { name: /Vale/ }).waitFor();
    // An artist that is already chosen is not offered a second time.
    expect(await page.getByRole('option', { name: /Moss/ }).count()).toBe(0);
    await field.press('Escape');
    await page.getByRole('button', { name: 'Play everything', exact: true }).click();
    await page.getByRole('list', { name: 'Playing only Moss' }).waitFor({ state: 'detached' });
  },
);

listening(
  'what a station is narrowed to leads to Up next, also from the tab beside it, and is in no one’s way',
  async () => {
    const songs = { Amber: { hz: 440, seconds: 60, artist: 'Vale' } };
    const { page } = await openRadio(songs, { view: 'narrow' });
    await goOnAir(page);
    await page.getByRole('button', { name: 'Open Now Playing' }).click();
    await page.getByRole('tab', { name: 'Up next' }).click();
    const field = page.getByRole('combobox', { name: 'Play only an artist or album' });
    await field.fill('va');
    await field.press('Enter');
    // The strings are not used and only say what each round covers. In the second round the
    // address is already that of Up next, so the button has to switch the tab without a change of
    // address.
    for (const _ of ['the address changes', 'it stays']) {
      await page.getByRole('tab', { name: 'Now playing' }).click();
      await page
        .getByRole('dialog')
        .getByRole('button', { name: /Open Up next/ })
        .click();
      await page.getByRole('list', { name: 'Playing only Vale' }).waitFor();
    }
    // What stands above the player leaves an editor's button free.
    await page.evaluate(() => {
      location.hash = '#/stations/new';
    });
    // A trial click makes Playwright's checks, among them whether another element would catch the
    // click, but does not press, so no station is created.
    await page.getByRole('button', { name: 'Create station' }).click({ trial: true });
  },
);

listening('the crossfade stands on its page as it was left', async ({ expect }) => {
  const { page } = await openApp({ path: '/#/settings/playback' });
  await page.getByRole('switch', { name: 'Crossfade songs' }).click();
  await page.getByRole('slider', { name: 'Fade length' }).press('ArrowRight');
  // Waits until the new length is stored, since a reload before that could lose it.
  await expect.poll(async () => JSON.stringify(await readRecords(page, 'kv'))).toContain('6500');
  // The second reload shows that the first one did not write something else over the stored value.
  for (const _ of [1, 2]) {
    await page.reload();
    await page.getByText('6.5 s').waitFor();
  }
});

listening(
  'another music app’s song is shown and steered while its station is on air',
  async ({ expect }) => {
    const song = { key: 'k', packageName: 'app.tunes', appName: 'Tunes', title: 'Drift' };
    const playing = {
      ...song,
      artist: 'Vale',
      durationMs: 200_000,
      positionMs: 5000,
      playing: true,
    };
    const { page } = await openApp({
      view: 'narrow',
      path: '/#/hosts',
      records: { stations: [{ id: seedStation, sources: [{ kind: 'anyapp' }] }] },
      // The answer is keyed by plugin and method, so the app already finds a song playing when it
      // asks the phone.
      before: (_, context) =>
        inPhone(context, { answers: { 'TembrelAudio.anyAppNowPlaying': playing } }),
    });
    await radioLoaded(page);
    await page.getByRole('button', { name: 'Go on air' }).click();
    await page.getByText('Vale · Tunes').waitFor();
    await page.getByRole('button', { name: 'Pause' }).click();
    await page.getByRole('button', { name: 'Play', exact: true }).waitFor();
    const asked = () =>
      page.evaluate(() =>
        benchPhone.calls
          .filter(({ method }) => method === 'anyAppControl')
          .map(({ options }) => (options as { action: string }).action),
      );
    // The pause must be asked for exactly once, with no other action before or after it.
    expect(await asked()).toEqual(['pause']);

    await page.evaluate((track) => benchPhone.emit('TembrelAudio', 'anyAppTrack', track), {
      ...playing,
      key: 'l',
      title: 'Afterglow',
    });
    await page.getByText('Afterglow').waitFor();
    // From here on the phone reports failure, so the next press has to end in a message.
    await page.evaluate(() => benchPhone.answer('TembrelAudio', 'anyAppControl', { ok: false }));
    await page.getByRole('button', { name: 'Next' }).click();
    await page.getByText('The music app did not respond').waitFor();
  },
);
