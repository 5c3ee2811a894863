/*
 * A calendar is served from a local server in which a meeting is cancelled, while the app's store
 * still holds the same meeting as planned. Going on air must bring out the difference as one
 * spoken line over the song. The line is then checked as text, and in the recording by how far the
 * song was lowered under it.
 */
import { expect, test } from 'vitest';
import { startOutside } from '../bench/outside';
import { toneCurve, usualTone } from '../bench/sound';
import { goOnAir, openRadio, seedStation, storedBreaks } from './radio';

const hour = 3_600_000;
const now = Date.now();
/**
 * Turns a time into the form calendars use: 08:30:00.000Z becomes 083000Z. As now is read once,
 * both versions of the meeting have the same start.
 */
const time = (hours: number) =>
  new Date(now + hours * hour).toISOString().replace(/[-:]|\.\d+/g, '');

/**
 * The title is the UID too, so the served and the stored version count as one event. Calendar
 * lines end in CRLF.
 */
const event = (title: string, more = '') =>
  [
    ...['BEGIN:VCALENDAR', 'VERSION:2.0', 'BEGIN:VEVENT', `UID:${title}`, `SUMMARY:${title}`],
    ...[`DTSTART:${time(1)}`, `DTEND:${time(2)}`, ...(more ? [more] : [])],
    ...['END:VEVENT', 'END:VCALENDAR'],
  ].join('\r\n');

test('a meeting that is cancelled while a song plays is told over it, once', async () => {
  const web = await startOutside();
  const link = `${web.url}/day.ics`;
  web.add({
    'GET /day.ics': () => ({
      headers: { 'Content-Type': 'text/calendar' },
      body: event('Standup', 'STATUS:CANCELLED'),
    }),
  });
  const { page, heard, spoken, mark } = await openRadio(
    { Amber: { hz: 440, seconds: 240 } },
    {
      records: {
        settings: [{ id: 'app', onboarded: true, connections: { calendar: { icsUrls: [link] } } }],
        // What the app read a moment ago.
        kv: [{ id: `calendar:ics:${link}`, value: event('Standup'), fetchedAt: Date.now() }],
        stations: [{ id: seedStation, shuffle: false }],
      },
    },
  );
  const since = await mark();
  await goOnAir(page);
  await expect.poll(async () => (await spoken()).length, { timeout: 25_000 }).toBe(1);
  await expect.poll(async () => (await storedBreaks(page)).length, { timeout: 15_000 }).toBe(1);
  // Time for a second telling, which must not come.
  await page.waitForTimeout(5000);
  const [said, ...more] = await spoken();
  expect(said?.text).toMatch(/^Quick heads-up: Standup .*was just cancelled\.$/);
  expect(more).toEqual([]);
  const sound = await heard(since);
  const voice = toneCurve(sound, 220 * 1.05).map((height) => height > 0.1);
  const [from, to] = [voice.indexOf(true) * 0.05, voice.lastIndexOf(true) * 0.05];
  // The song under the voice, half a second in when it has been lowered, against the song alone at
  // seconds 3 to 5.
  const quieter =
    20 * Math.log10(usualTone(sound, 440, from + 0.5, to) / usualTone(sound, 440, 3, 5));
  expect(quieter).toBeCloseTo(-14.9, 0);
  await web.stop();
});
