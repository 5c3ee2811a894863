import { expect, test } from 'vitest';
import { notFound, watchForNotFound } from './notFound';
import { openRadio, radioState, stopRadio } from './radio';

test('a station is made by going on air, and its changes reach the air', async () => {
  const songs = { Tide: { hz: 440, seconds: 60 }, Lamps: { hz: 550, seconds: 60 } };
  const { page } = await openRadio(songs, { path: '/#/stations', before: watchForNotFound });
  // The player has its own way on air.
  const screen = page.getByRole('main');
  await screen.getByRole('button', { name: 'New station' }).first().click();
  const frequency = page.getByLabel('Frequency');
  await frequency.fill('');
  await frequency.pressSequentially('abc101.55');
  expect(await frequency.inputValue()).toBe('101.5');
  await screen.getByRole('button', { name: 'Go on air' }).click();

  const stop = screen.getByRole('button', { name: 'Stop the station' });
  await stop.waitFor();
  const { onAir, stationId } = await radioState(page);
  expect(onAir).toBe(true);
  expect(await page.evaluate(() => location.hash)).toBe(`#/stations/${stationId}`);
  await screen.getByRole('heading', { name: 'Tembrel 101.5' }).waitFor();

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
