/*
 * Runs prepareBreak twice against a scripted model server to check that two hosts hold a real
 * exchange across breaks. The setup stores a brain, a voice, two hosts and a station in the
 * database, with brain and voice pointing at the same server, so its chats and spoken lists show
 * both sides of the work. The second break depends on the first having been written to show
 * memory, which the test does itself through air.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type Brain, db, type VoiceProvider } from '@/core/db';
import { type ModelServer, startModelServer } from '../../../bench/models';
import { aHost, aStation, song } from '../fixture';
import { clipLengthMs } from '../plan/clipLength';
import { rememberShowLine } from '../showMemory/memory';
import { isPublicTalk } from '../showMemory/publicTalk';
import type { PreparedBreak } from '../types';
import { prepareBreak } from './prepareBreak';

let model: ModelServer;
const station = aStation({ talkLength: 'short' });

beforeAll(async () => {
  model = await startModelServer();
  // Shared by the brain and the voice rows below, so one server answers the chats and also
  // receives the speech requests.
  const server = { baseUrl: `${model.url}/v1`, model: 'bench-small', transport: 'device' };
  await db.brains.put({
    id: 'b',
    name: 'Bench',
    kind: 'openai',
    preset: 'custom',
    ...server,
  } as Brain);
  await db.voices.put({
    id: 'v',
    name: 'Bench',
    kind: 'openai-compatible',
    ...server,
  } as VoiceProvider);
  const voice = { voiceProviderId: 'v', voiceId: 'af_heart', speed: 1, pitch: 1 };
  await db.hosts.bulkPut(['Maya', 'Leo'].map((name) => aHost(name, { brainId: 'b', voice })));
  await db.stations.put(station);
});
afterAll(() => model.stop());

const prepare = () =>
  prepareBreak({ station, kind: 'regular', songAfter: song('Paper Boats', 'Nia Oak') });

/**
 * Writes the lines to show memory one after another, awaiting each, so that they are stored in
 * spoken order with their index.
 */
async function air({ lines, plan, packet, hosts }: PreparedBreak): Promise<void> {
  for (const [index, line] of lines.entries()) {
    await rememberShowLine({
      station: station.id,
      show: 'on-air-1',
      index,
      at: Date.now(),
      cast: hosts,
      line,
      publicTalk: isPublicTalk(plan),
      brief: packet.showBrief,
    });
  }
}

test('two hosts answer each other, and come back to what was left open', async () => {
  // Two replies are queued because each host takes a turn with a chat of its own.
  model.next(
    'Pianos are soft and loud. Leo, what was your first record? [show:ask]',
    'A surprise.',
  );
  const first = await prepare();
  expect(first.lines.map(({ hostId }) => hostId)).toEqual(['maya', 'leo']);
  // The scripted reply "A surprise." does not name the song, so the title has to come from the
  // preparation itself.
  expect(first.lines[1]?.text).toContain('Paper Boats');
  expect(model.chats).toHaveLength(2);
  expect(model.chats[1]?.last).toContain('That question was for you');

  const [clip] = await Promise.all(first.clips);
  // With no clip, ms stays undefined and the next expectation fails.
  const ms = clip && (await clipLengthMs(clip, '', 1));
  expect(ms).toBeGreaterThan(3000);
  expect(model.spoken.map(({ text }) => text)).toContain(
    'Pianos are soft and loud. Leo, what was your first record?',
  );

  // Must come before the second break: Maya's open question reaches Leo through the remembered
  // lines.
  await air(first);
  model.next('It was polka. [show:reply]', 'I knew it.');
  const second = await prepare();
  // Index 2 is the first chat of the second break, since the first break used 0 and 1.
  expect(model.chats[2]?.last).toContain(
    'You have the mic to answer Maya: "Pianos are soft and loud. Leo, what was your first record?"',
  );
  expect(second.lines[0]).toMatchObject({ hostId: 'leo', text: 'It was polka.' });
});
