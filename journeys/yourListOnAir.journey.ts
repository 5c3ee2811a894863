/*
 * Checks how Your list reaches the air: a reminder is spoken without a model, and a tap on a
 * spoken item is passed to the hosts. Both tests open a radio with tones as songs, go on air and
 * wait for stored breaks. They use handles on `window.__tembrel` to give commands and to read the
 * cards, and the second also reads the prompts that the model server received.
 */
import type { Page } from 'playwright-core';
import type { quick } from '../core/agent';
import type { CallCommand, Effect } from '../core/radio';
import { hourMs } from '../core/text';
import { listening, modelServer } from './open';
import { goOnAir, openRadio, seedStation, storedBreaks } from './radio';
import { studio, studioHosts } from './studio';

type App = Window & {
  __tembrel: {
    quick: typeof quick;
    agent: { command: (command: CallCommand) => Promise<Effect | undefined> };
  };
};

/**
 * The inner function runs in the browser and cannot see outer variables, so `said` is passed along
 * as an argument.
 */
const say = (page: Page, said: string) =>
  page.evaluate(
    (said) => (window as unknown as App).__tembrel.agent.command({ said, origin: 'call-in' }),
    said,
  );

listening(
  'what the listener wants to be reminded of comes up on air, without any brain',
  async ({ expect }) => {
    // Amber ends after 6 s to bring on a break soon, while Birch lasts 40 s and leaves room to
    // check it.
    const { page } = await openRadio(
      { Amber: { hz: 440, seconds: 6 }, Birch: { hz: 880, seconds: 40 } },
      { records: { stations: [{ id: seedStation, shuffle: false }] } },
    );
    const effect = await say(page, 'remind me to call the plumber in 5 minutes');
    expect(effect?.line).toMatch(/^Added to Your list: Call the plumber, and I will remind you /);
    await goOnAir(page);
    await expect.poll(async () => (await storedBreaks(page)).length, { timeout: 40_000 }).toBe(1);
    const [stored] = await storedBreaks(page);
    expect(stored?.lines.map(({ text }) => text).join(' ')).toContain(
      'Here is the reminder you asked for: Call the plumber.',
    );
  },
);

listening(
  'a tap on what the hosts speak of reaches the next break, and only that one',
  async ({ expect }) => {
    const server = await modelServer();
    // The first break speaks of the bill and marks it with [L1]. A prompt that holds the quoted
    // title with its closing quote gets the other answer, as the line about a tap does.
    server.usually(({ last }) =>
      last.includes('electric bill"')
        ? 'Fine, that can wait.'
        : 'The electric bill is due today. [L1]',
    );
    // Three songs of 8 s, with talk after each one, lead to three breaks; the long fourth keeps
    // the radio playing meanwhile.
    const { page } = await openRadio(
      {
        Amber: { hz: 440, seconds: 8 },
        Birch: { hz: 880, seconds: 8 },
        Cedar: { hz: 660, seconds: 8 },
        Dogwood: { hz: 550, seconds: 40 },
      },
      {
        records: {
          ...studio(server, { talkEvery: 1, hostIds: studioHosts.slice(0, 1) }).records,
          tracker: [
            {
              id: 'bill',
              what: 'Pay the electric bill',
              kind: 'bill',
              due: new Date(Date.now() + 3 * hourMs).toISOString(),
              source: { type: 'you', label: 'You said it on a call-in' },
              status: 'open',
              key: 'you::bill.elect.pay',
            },
          ],
        },
      },
    );
    await goOnAir(page);
    const card = () =>
      page.evaluate(() => (window as unknown as App).__tembrel.quick.state().cards[0]);
    // The card must belong to the tracker's item, which ties the spoken line to something that can
    // be tapped.
    await expect.poll(card, { timeout: 40_000 }).toMatchObject({ itemId: 'bill', set: 'task' });
    // By keyboard: what is pressed goes, and the focus finds the way back.
    await page.keyboard.press('Tab');
    const focused = () => page.evaluate(() => document.activeElement?.textContent);
    // Also checks the focus: the pressed button goes, and Undo must take the focus for the next
    // Enter to work.
    const snooze = async () => {
      await page.getByRole('button', { name: 'Snooze: Pay the electric bill' }).first().focus();
      await page.keyboard.press('Enter');
      await expect.poll(focused).toBe('Undo');
    };
    // Snoozes, takes it back with Enter, then snoozes again, so the hosts should hear of the tap
    // that stands.
    await snooze();
    await page.keyboard.press('Enter');
    await expect.poll(focused).toBe('Done');
    await snooze();

    await expect.poll(async () => (await storedBreaks(page)).length, { timeout: 60_000 }).toBe(3);
    // The server gets other chats as well; those whose last message starts with FACTS are the ones
    // compared here.
    const breaks = server.chats.filter(({ last }) => last.startsWith('FACTS'));
    // The first break was written before the tap, the second hears of it, and the third must not
    // hear of it again.
    expect(
      breaks.map(({ last }) => last.includes('- "Pay the electric bill": they tapped Snooze: ')),
    ).toEqual([false, true, false]);
  },
);
