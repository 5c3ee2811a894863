/*
 * Opens the on-air page with prepared break records and checks that they can be replayed and
 * cleared. The first test has a bench server stand in for the voice service and compares the texts
 * it was asked to speak. The second gives two stations one break each and clears only one of them.
 */
import type { BreakRecord, Host, VoiceProvider } from '@/core/db';
import { seedStation } from '@/core/db/seeds';
import { listening, modelServer, openApp } from './open';

const maya = 'seed-host-maya';
const night = { ...seedStation, id: 'night', name: 'Night Ferry', frequency: '101.4' };
/**
 * `more` is spread last and so replaces the defaults, such as the station or the lines. A smaller
 * `minutesAgo` is a later break: 1 gives a time 60,000 ms back.
 */
const aired = (id: string, minutesAgo: number, more: Partial<BreakRecord>) => ({
  id,
  stationId: 'seed-station-881',
  at: Date.now() - minutesAgo * 60_000,
  lines: [{ hostId: maya, text: `Line of ${id}` }],
  topics: ['songs'],
  ...more,
});

listening('a break is heard again, alone, in the voices of its hosts', async ({ expect }) => {
  const server = await modelServer();
  const voice: Partial<VoiceProvider> = {
    id: 'voice',
    name: 'Bench',
    kind: 'openai-compatible',
    baseUrl: `${server.url}/v1`,
    model: 'bench-voice',
    transport: 'device',
  };
  const speaks: Partial<Host> = {
    id: maya,
    voice: { voiceProviderId: 'voice', voiceId: 'one', speed: 1, pitch: 1 },
  };
  // The middle line belongs to a host without a record. It shows as a former host and is still
  // spoken in its place.
  const lines = ['First', 'Second', 'Third'].map((text, i) => ({
    hostId: i === 1 ? 'gone' : maya,
    text,
  }));
  const { page } = await openApp({
    path: '/#/on-air',
    records: {
      voices: [voice],
      hosts: [speaks],
      breaks: [aired('a', 1, { lines }), aired('b', 2, {})],
    },
  });
  // The newest break stands first: `a` aired one minute ago, `b` two.
  const [first, second] = [page.getByRole('article').nth(0), page.getByRole('article').nth(1)];
  await first.getByText('A former host').waitFor();
  await first.getByRole('button', { name: 'Play again' }).click();
  // The button's old name coming back is taken as the end of the replay.
  await first.getByRole('button', { name: 'Play again' }).waitFor();
  expect(server.spoken.map(({ text }) => text)).toEqual(['First', 'Second', 'Third']);

  // Three texts were spoken before, so a fourth means that the first line is under way again.
  // Starting `b` then cuts `a` short, and its second and third lines are not asked for.
  await first.getByRole('button', { name: 'Play again' }).click();
  await expect.poll(() => server.spoken.length).toBe(4);
  await second.getByRole('button', { name: 'Play again' }).click();
  await first.getByRole('button', { name: 'Play again' }).waitFor();
  await second.getByRole('button', { name: 'Play again' }).waitFor();
  expect(server.spoken.slice(3).map(({ text }) => text)).toEqual(['First', 'Line of b']);
});

listening('one station’s history is shown and cleared alone', async ({ expect }) => {
  const { page } = await openApp({
    path: '/#/on-air?station=deleted',
    records: {
      stations: [night],
      breaks: [aired('a', 1, {}), aired('b', 2, { stationId: night.id })],
    },
  });
  const cards = page.getByRole('article');
  await expect.poll(() => cards.count()).toBe(2);
  await page.getByRole('tab', { name: 'Night Ferry' }).click();
  await expect.poll(() => cards.allInnerTexts()).toEqual([expect.stringContaining('Line of b')]);

  // Set before the click, since Playwright dismisses a dialog that has no listener, and nothing
  // would be cleared.
  page.once('dialog', (dialog) => {
    expect(dialog.message()).toBe('Clear the history of Night Ferry?');
    void dialog.accept();
  });
  await page.getByRole('button', { name: 'Clear' }).click();
  await page.getByText('Nothing on air yet').waitFor();
  await page.getByRole('tab', { name: 'All stations' }).click();
  await cards.getByText('Line of a').waitFor();
});
