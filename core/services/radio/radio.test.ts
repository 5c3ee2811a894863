/*
 * Checks how directory rows are cleaned, in which order servers are asked, and how saved stations
 * and library songs hang together. One raw row feeds all the cases. The client gets a fake fetch
 * that answers by host, while the saving case works on the app's database, whose tables are
 * emptied before each case.
 */
import { beforeEach, expect, it } from 'vitest';
import { db, listStations, listTracks } from '@/core/db';
import { RadioDirectoryClient } from './directory';
import {
  removeRadioStation,
  savedRadioStations,
  saveRadioStation,
  stationFromRadio,
} from './saved';
import { parseRadioStations, type RadioStation } from './stations';

const row = {
  stationuuid: 'u1',
  name: ' Dusk  FM ',
  url: '/relative',
  url_resolved: 'https://dusk.test/live',
  tags: 'Rock, rock,POP,,',
  homepage: 'javascript:alert(1)',
  countrycode: 'pt',
  codec: 'mp3',
  bitrate: 128,
};

beforeEach(() => Promise.all(db.tables.map((table) => table.clear())));

it('cleans what the directory gives', () => {
  const [station, ...others] = parseRadioStations([
    row,
    row,
    { ...row, stationuuid: 'u2', url_resolved: '' },
  ]);
  // The second row repeats `u1`, and the third has only a relative address, so neither adds a
  // station.
  expect(others).toEqual([]);
  expect(station).toMatchObject({ name: 'Dusk FM', tags: ['rock', 'pop'], countryCode: 'PT' });
  expect(station?.homepage).toBeUndefined();
});

it('asks the next server when one fails, and that one last from then on', async () => {
  const asked: string[] = [];
  const down = new Set(['a.test']);
  const client = new RadioDirectoryClient(
    async (input) => {
      const { host } = new URL(String(input));
      // `a.test` doesn't end in `.nowhere`, so the list counts as empty and the mirrors are used.
      if (host === 'list.test') return Response.json([{ name: 'a.test' }]);
      asked.push(host);
      return down.has(host) ? new Response('', { status: 503 }) : Response.json([row]);
    },
    {
      cache: false,
      listUrl: 'https://list.test/',
      domain: '.nowhere',
      mirrors: ['a.test', 'b.test'],
    },
  );
  expect(await client.popular()).toHaveLength(1);
  await client.popular();
  // Holds for either shuffled order: `b.test` came first and answered, or `a.test` failed and went
  // last.
  expect(asked.slice(-1)).toEqual(['b.test']);
  down.add('b.test');
  await expect(client.popular()).rejects.toThrow('not reachable right now (radio-browser 503)');
});

it('saves a station once, also when it is pressed twice, and takes it out everywhere', async () => {
  const [station] = parseRadioStations([row]) as [RadioStation];
  await Promise.all([saveRadioStation(station), saveRadioStation(station)]);
  expect(await savedRadioStations()).toHaveLength(1);
  expect(await listTracks()).toHaveLength(1);
  // The twin has another id but the same stream, so its removal must leave the song that `u1`
  // still uses.
  const [twin] = parseRadioStations([{ ...row, stationuuid: 'u2' }]) as [RadioStation];
  await saveRadioStation(twin);
  await removeRadioStation('u2');
  expect(await listTracks()).toHaveLength(1);
  const [made, same] = await Promise.all([stationFromRadio(station), stationFromRadio(station)]);
  expect(same.id).toBe(made.id);
  expect(await listStations()).toHaveLength(1);
  await removeRadioStation('u1');
  expect([await savedRadioStations(), await listTracks()]).toEqual([[], []]);
});
