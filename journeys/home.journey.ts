/*
 * The first test reads Home with neither songs nor AI and presses the button all the same, to see
 * the reason given. The second plays songs with a scripted brain and voice. An observer put into
 * the page notes every caption as it changes, and at the end the notes, the lines sent to the
 * voice and the replay from the history must all agree.
 */
import { listening, modelServer, openApp } from './open';
import { openRadio } from './radio';
import { studio } from './studio';

listening(
  'without music and AI Home says what is missing, and the station why it stays silent',
  async ({ expect }) => {
    const { page } = await openApp();
    const station = page.getByRole('region', { name: 'Your station' });
    await station.getByRole('button', { name: 'Go on air' }).waitFor();
    // The text is read as it is laid out, so line breaks are made into spaces and the case is
    // ignored below.
    const text = (await station.innerText()).replaceAll(/\s+/g, ' ');
    for (const shown of ['Off air', '88.1 FM', 'Maya & Jules on the mic · talks every 2 songs'])
      expect(text.toLowerCase()).toContain(shown.toLowerCase());
    await page
      .getByText('Your hosts are reading scripted lines. Connect an AI to bring them to life.')
      .waitFor();
    await page.getByText('No songs yet').waitFor();

    await station.getByRole('button', { name: 'Go on air' }).click();
    await page.getByText('Something went wrong').waitFor();
    await page
      .getByText(
        'This station has no songs yet. Add music in your Library, or pick other sources for it.',
      )
      .waitFor();
  },
);

listening(
  'what the hosts say on air is read on Home, kept in the history and heard again',
  async ({ expect }) => {
    const server = await modelServer();
    const long =
      'My neighbor hums it every single morning on the stairs, a little too loud and a little too early, and by the time the coffee is ready the whole house knows exactly what day it is.';
    // These two lines are handed out first, the short one and then the long one; whatever else is
    // asked gets the usual answer.
    server.next('What a song that was.', long);
    server.usually('Coffee helps with that.');
    const { page } = await openRadio(
      {
        Amber: { hz: 440, seconds: 8 },
        Birch: { hz: 880, seconds: 60 },
        Cedar: { hz: 1320, seconds: 60 },
      },
      studio(server, { talkLength: 'normal' }),
    );
    const station = page.getByRole('region', { name: 'Your station' });
    // Watching has to begin before going on air: captions come and go, and a look from outside
    // could miss one.
    await station.evaluate((region) => {
      const read = () => region.querySelector('blockquote')?.textContent;
      const captions: string[] = [];
      const heights = new Set<number>();
      new MutationObserver(() => {
        const caption = read();
        // The observer fires for any change in the region, so a caption is noted just when it
        // differs from the last one noted. An empty moment between two lines adds nothing.
        if (caption && caption !== captions.at(-1)) captions.push(caption);
        // Kept as a set, the heights tell at the end whether the region ever changed its size
        // while a caption was shown.
        if (caption) heights.add(region.clientHeight);
      }).observe(region, { childList: true, subtree: true, characterData: true });
      // Left on the window, the notes can be read by later calls into the page.
      Object.assign(window, { captions, heights });
    });
    await station.getByRole('button', { name: 'Go on air' }).click();
    await page.getByText('On the mic after this song').waitFor();
    await station.getByText('The hosts are on after this song').waitFor();
    await page.getByRole('button', { name: 'Skip the break (Shift+Right)' }).waitFor();
    // The count starting over at 2 is the sign that the break has ended, so all its lines have
    // been spoken.
    await station.getByText('The hosts are on in 2 songs').waitFor({ timeout: 30_000 });

    // This copy fixes the lines of the break; the server's own list grows again with the replay.
    const said = server.spoken.map(({ text }) => text);
    expect(said.length).toBeGreaterThan(1);
    const captions = () =>
      page.evaluate(() => (window as unknown as { captions: string[] }).captions);
    expect(await captions()).toEqual(said.map((text) => `“${text}”`));
    expect(said).toContain(long);
    // One height for a short line and for a very long one: the page below doesn't jump as the
    // hosts talk.
    expect(
      await page.evaluate(() => (window as unknown as { heights: Set<number> }).heights.size),
    ).toBe(1);

    await page.getByRole('button', { name: 'History' }).click();
    const today = page.getByRole('region', { name: 'Today' }).getByRole('article');
    await today.getByRole('button', { name: 'Play again' }).click();
    // The button has its name back when the replay is over.
    await today.getByRole('button', { name: 'Play again' }).waitFor({ timeout: 30_000 });
    // What was added since the break must be the same lines in the same order.
    expect(server.spoken.slice(said.length).map(({ text }) => text)).toEqual(said);
  },
);
