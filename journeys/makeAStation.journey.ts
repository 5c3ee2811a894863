/*
 * Takes stations through their form and checks what comes of it beyond the form. The first test
 * makes a station by going on air, takes its songs away while it plays, and stops it. The second
 * opens a stored station that names hosts and an old feed, repairs both, and reloads to see what
 * was saved. Its feeds come from a small server that the test starts itself.
 */
import { expect, onTestFinished, test } from 'vitest';
import { startOutside } from '../bench/outside';
import { notFound, watchForNotFound } from './notFound';
import { openApp } from './open';
import { openRadio, radioState, seedStation, stopRadio } from './radio';

test('a station is made by going on air, and its changes reach the air', async () => {
  const songs = { Tide: { hz: 440, seconds: 60 }, Lamps: { hz: 550, seconds: 60 } };
  const { page } = await openRadio(songs, { path: '/#/stations', before: watchForNotFound });
  // The player has its own way on air.
  const screen = page.getByRole('main');
  await screen.getByRole('button', { name: 'New station' }).first().click();
  const frequency = page.getByLabel('Frequency');
  await frequency.fill('');
  // Keys are sent one at a time, so the field's filter meets each character as it would with a
  // listener. From "abc101.55" the letters fall away and so does the second decimal, which leaves
  // 101.5.
  await frequency.pressSequentially('abc101.55');
  expect(await frequency.inputValue()).toBe('101.5');
  await screen.getByRole('button', { name: 'Go on air' }).click();

  const stop = screen.getByRole('button', { name: 'Stop the station' });
  await stop.waitFor();
  const { onAir, stationId } = await radioState(page);
  expect(onAir).toBe(true);
  // Going on air has also stored the station, so the address now carries the id that the radio
  // reports.
  expect(await page.evaluate(() => location.hash)).toBe(`#/stations/${stationId}`);
  await screen.getByRole('heading', { name: 'Tembrel 101.5' }).waitFor();

  // Both switches are changed and saved with the station still on air; stopRadio comes later. The
  // message shows that it is left without songs.
  await page.getByRole('switch', { name: 'Liked songs' }).click();
  await page.getByRole('switch', { name: 'Your whole library' }).click();
  await screen.getByRole('button', { name: 'Save' }).click();
  await page.getByText('This station has no songs yet.').waitFor();

  await screen.getByRole('button', { name: 'Back' }).click();
  await page.getByRole('heading', { name: 'Stations', exact: true }).waitFor();
  await screen.getByRole('button', { name: /^Tembrel 101\.5/ }).waitFor();
  await stopRadio(page);
  expect(await notFound(page)).toEqual([]);
});

test('hosts that are gone take no place; a feed is tried before it joins the list', async () => {
  const outside = await startOutside();
  // Registered right after the start, so the server is also stopped when a later step fails.
  onTestFinished(() => outside.stop());
  const old = 'https://old.example/feed';
  const { page } = await openApp({
    path: `/#/stations/${seedStation}`,
    records: {
      stations: [{ id: seedStation, hostIds: ['a', 'b', 'c', 'd'], newsFeeds: [old] }],
    },
  });
  const screen = page.getByRole('main');
  await screen.getByLabel('Name').fill('Quiet');
  // The record names four hosts, yet saving is refused for want of one. Ids without a host don't
  // count, and they don't keep Rex from being added next.
  await screen.getByRole('button', { name: 'Save' }).click();
  await page.getByText('Put at least one host on the mic').waitFor();
  await screen.getByRole('button', { name: 'Rex' }).click();

  const address = screen.getByLabel('Add a feed');
  await address.fill(`${outside.url}/radio`);
  await address.press('Enter');
  await screen.getByText('answered 404').waitFor();
  // The delay leaves half a second to remove the old feed while the new one is still being tried.
  // If the new feed were added to the list as it stood when the try began, old.example would come
  // back.
  outside.order('GET /news.xml', { delayMs: 500 });
  await address.fill(`${outside.url}/news.xml`);
  await address.press('Enter');
  await screen.getByRole('button', { name: 'Remove old.example' }).click();
  await screen.getByText('Added. Latest: “Harbour bridge opens after nine years”').waitFor();

  await screen.getByRole('button', { name: 'Save' }).click();
  await page.getByText('Station saved').waitFor();
  await page.reload();
  await screen.getByRole('button', { name: 'Take Rex off the mic' }).waitFor();
  // One button to remove a feed means one feed was stored: neither the address that answered 404
  // nor the old one is among them.
  expect(await screen.getByRole('button', { name: /^Remove / }).count()).toBe(1);
  await screen.getByText(`${outside.url}/news.xml`).waitFor();
});
