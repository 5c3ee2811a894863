/*
 * Runs saveChoices against the real database functions and reads back what was written. Each test
 * starts from the same station and profile, set up in beforeEach.
 */
import { beforeEach, expect, test } from 'vitest';
import { db, getProfile, getSettings, openDatabase, type Station, saveProfile } from '@/core/db';
import type { Choices } from './choices';
import { saveChoices } from './saveChoices';

/**
 * The spaces around the name show that it is trimmed, and Rex stands first to be the lead.
 */
const choices: Choices = {
  name: ' Sam ',
  hostIds: ['seed-host-rex', 'seed-host-maya'],
  music: 'services',
  brain: 'later',
  voices: 'device',
};
let station: Station;

beforeEach(async () => {
  await openDatabase();
  // With no sources, 'services' has to fall back to the library.
  station = { ...((await db.stations.get('seed-station-881')) as Station), sources: [] };
  await saveProfile({ name: 'Samuel', callMe: 'Sammy' });
});

test('the choices are kept, and so is what the hosts call someone who told them before', async () => {
  await saveChoices(choices, { station, online: false });
  expect(await getProfile()).toMatchObject({ name: 'Sam', callMe: 'Sammy' });
  expect(await db.stations.get(station.id)).toMatchObject({
    hostIds: choices.hostIds,
    sources: [{ kind: 'library' }],
  });
  expect(await db.brains.count()).toBe(0);

  // A blank name writes nothing, so Sam stays, while 'anyapp' replaces the sources.
  await saveChoices({ ...choices, name: ' ', music: 'anyapp' }, { station, online: false });
  expect((await getProfile()).name).toBe('Sam');
  expect((await db.stations.get(station.id))?.sources).toEqual([{ kind: 'anyapp' }]);
});

test('the online service’s AI goes to the hosts that were picked, its best voice to their lead', async () => {
  await saveChoices(
    { ...choices, brain: 'included', voices: 'tembrel' },
    { station, online: true },
  );
  // Keeps only the voice id's part before the first dash. A host without a brain gives its empty
  // brainId instead, which is why Jules, who wasn't picked, shows null.
  const voices = Object.fromEntries(
    (await db.hosts.toArray()).map(({ name, brainId, voice }) => [
      name,
      brainId && voice.voiceId.split('-')[0],
    ]),
  );
  expect(voices).toEqual({ Rex: 'eleven', Maya: 'qwen', Jules: null });
});

test('someone whose choices could not be saved has not been welcomed', async () => {
  await db.settings.update('app', { onboarded: false });
  // A symbol is no valid IndexedDB key, so saving the station fails before the settings are
  // reached.
  const broken = { ...station, id: Symbol() as unknown as string };
  await expect(saveChoices(choices, { station: broken, online: false })).rejects.toThrow();
  expect((await getSettings()).onboarded).toBe(false);
});
