/*
 * Checks how a model or service is asked who is being spoken to, how its answer is read, and how
 * the connections for this are checked and stored. The tests of decide hand it a connection
 * directly, while the last two go through the stored list. That list lives in the key-value table,
 * which is emptied before each test along with starting a new server, so no saved connection
 * carries over.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { type ModelServer, startModelServer } from '@/bench/models';
import { db, putKv } from '@/core/db';
import { decide } from './decide';
import {
  activeDecisionConnection,
  checkDecisionConnection,
  type DecisionConnection,
  decisionConnections,
  removeDecisionConnection,
  saveDecisionConnection,
  setActiveDecisionConnection,
} from './decisionConnections';

let server: ModelServer;
beforeEach(async () => {
  server = await startModelServer();
  await db.kv.clear();
});
afterEach(() => server.stop());

/**
 * A function, because the server's address is known only once beforeEach has run. The default has
 * no key, and its base ends in a slash.
 */
const chat = (more: Partial<DecisionConnection> = {}): DecisionConnection => ({
  id: 'mine',
  kind: 'chat',
  base: `${server.url}/v1/`,
  model: 'small',
  ...more,
});
const heard = [{ name: 'Rex', text: 'What do you say, Maya?' }];

test('hosts of one name are told apart', async () => {
  server.next('<think>Second.</think>{"addressee": "Maya (host 2)"}');
  const request = { candidates: ['Maya', 'Maya', 'nobody'], heard };
  // Hosts are counted from 0 in the result but from 1 in the labels, so "Maya (host 2)" is h1. The
  // reasoning before the JSON is ignored.
  expect(await decide(chat(), request)).toBe('h1');
  // A host who is really called "nobody" gets a number too, which keeps the name apart from the
  // plain answer "nobody" for no one.
  expect(JSON.parse(server.chats[0]?.last ?? '')).toEqual({
    eligible_hosts: ['Maya (host 1)', 'Maya (host 2)', 'nobody (host 3)'],
    conversation: [{ speaker: 'Rex', said: 'What do you say, Maya?' }],
  });
});

test('a model that knows no schema is asked without one', async () => {
  const refuse = (status: number) => () => ({
    status,
    json: { error: { message: 'Unknown field response_format' } },
  });
  const request = { candidates: ['Maya'], heard };
  // The 400 is followed by a second request without response_format, and the plain "nobody" is
  // read as none.
  server.next(refuse(400), '{"addressee": "nobody"}');
  expect(await decide(chat(), request)).toBe('none');
  expect(server.chats[1]?.body).not.toHaveProperty('response_format');
  // The same message with status 500 is not a reason to ask again, so it fails at once.
  server.next(refuse(500));
  await expect(decide(chat(), request)).rejects.toThrow('HTTP 500');
  // Rex is the speaker and not a candidate, so his name is refused as a decision.
  server.next('{"addressee": "Rex"}');
  await expect(decide(chat(), request)).rejects.toThrow('did not return a valid decision');
});

// The first kind answers with an object keyed by question, the other two with a list. With two
// candidates only h0 and h1 exist, so h2 is out of range and must be rejected.
test.each([
  ['yat', 'quorrel', { recipient: { choice: 'h0' } }, 'h0'],
  ['openai', 'decisions', [{ name: 'recipient', choice: 'defer' }], 'defer'],
  ['compatible', 'decisions', [{ name: 'recipient', choice: 'h2' }], undefined],
] as const)('asks a service of the kind %s', async (kind, path, answers, decision) => {
  server.add({ [`POST /v1/${path}`]: () => ({ json: { answers } }) });
  const asked = decide(chat({ kind, key: 'k' }), { candidates: ['Maya', 'Jules'], heard });
  if (decision) expect(await asked).toBe(decision);
  else await expect(asked).rejects.toThrow('The provider did not return a valid recipient.');
  expect(server.callsTo(`POST /v1/${path}`)[0]?.headers.authorization).toBe('Bearer k');
});

test.each<[Partial<DecisionConnection>, string | undefined]>([
  [{ timeoutMs: 200 }, 'Choose a timeout'],
  [{ base: 'https://me:pw@a.example' }, 'Enter a model server base URL'],
  [{ base: 'ftp://a.example' }, 'Enter a model server base URL'],
  [{ base: 'a.example' }, 'Enter a model server base URL'],
  [{ model: ' ' }, 'Enter the decision model ID.'],
  [{ kind: 'yat', base: 'https://a.example/v1' }, 'Enter an API key.'],
  [{ base: 'http://192.168.1.2/v1', key: 'k' }, 'Use HTTPS before sending a key'],
  [{ base: 'http://192.168.1.2/v1' }, undefined],
  [{ base: 'http://[::1]/v1', key: 'k' }, undefined],
])('checks a connection: %j', (more, problem) => {
  const check = () => checkDecisionConnection(chat(more));
  if (problem) expect(check).toThrow(problem);
  else expect(check).not.toThrow();
});

test('the connection in use can be changed and removed', async () => {
  // Saved without an id, so one is made and returned. Saving under that id again below replaces
  // the entry, which is why three saves leave two profiles.
  const { id } = await saveDecisionConnection({ ...chat(), id: undefined });
  await saveDecisionConnection(chat({ id: 'other' }));
  await saveDecisionConnection(chat({ id, model: 'better' }));
  expect(await activeDecisionConnection()).toMatchObject({ id, model: 'better' });
  expect((await decisionConnections()).profiles).toHaveLength(2);
  await expect(setActiveDecisionConnection('nobody')).rejects.toThrow(
    'Unknown decision connection',
  );
  await removeDecisionConnection(id);
  // Removing the connection in use does not pass its role to the one that remains.
  expect(await activeDecisionConnection()).toMatchObject({ kind: 'off' });
});

test('a damaged connection costs itself only', async () => {
  // Three kinds of damage: no object at all, an unknown kind, and missing fields.
  const damaged = [null, { id: 'old', kind: 'oracle', base: '', model: '' }, { id: 'half' }];
  const value = { active: 'half', profiles: [...damaged, chat()] };
  await putKv('auth:decision-models', value);
  // The active id "half" belongs to a damaged entry, so it falls back to off, while the whole
  // connection stays and can be chosen again.
  expect(await decisionConnections()).toEqual({ active: 'off', profiles: [chat()] });
  await setActiveDecisionConnection('mine');
  expect(await activeDecisionConnection()).toEqual(chat());
});
