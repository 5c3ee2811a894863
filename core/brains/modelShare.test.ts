/*
 * Checks which providers a share counts and when it serves, and which status changes reach a
 * listener. The first test works on the real database, so its counts build on the brains saved
 * before.
 */
import { expect, test, vi } from 'vitest';
import { brainAt } from '@/bench/brains';
import { db, putKv, saveBrain } from '@/core/db';
import { ModelShare } from './modelShare';
import { onModelStatus, setModelStatus } from './modelStatus';

test('serves the models placed on this device, while the listener wants that', async () => {
  await db.brains.clear();
  const runsOn = { deviceId: 'mac' };
  const home = 'http://192.168.1.2';
  await saveBrain(brainAt(home, { id: 'here', runsOn }));
  await saveBrain(brainAt(home, { id: 'there', runsOn: { deviceId: 'pc' } }));
  // Neither this brain nor the next adds to the first count of one: this one has a cloud address,
  // and the next is a ChatGPT plan.
  await saveBrain(brainAt('https://cloud.example', { id: 'cloud', runsOn }));
  await saveBrain(brainAt('', { id: 'plan', kind: 'chatgpt', runsOn }));

  const share = new ModelShare();
  share.start('mac', true);
  // The count comes from a database query after start has returned, so it has to be waited for.
  await vi.waitFor(() => expect(share.state.placed).toBe(1));
  expect(share.serving()).toBe(true);
  await saveBrain(brainAt(home, { id: 'second', runsOn }));
  await vi.waitFor(() => expect(share.state.placed).toBe(2));
  share.stop();
  expect(share.serving()).toBe(false);

  await putKv('models:serve', false);
  const later = new ModelShare();
  // The third argument lets the ChatGPT plan count: 'here', 'second' and 'plan' make three.
  later.start('mac', true, true);
  await vi.waitFor(() => expect(later.state).toMatchObject({ placed: 3, enabled: false }));
  expect(later.serving()).toBe(false);
  later.stop();
});

test('a status is news when the way or the outcome changes, not its wording', () => {
  const heard = vi.fn();
  const stop = onModelStatus(heard);
  setModelStatus('brain', 'a:b', { route: 'direct', state: 'unreachable', detail: 'One' });
  setModelStatus('brain', 'a:b', { route: 'direct', state: 'unreachable', detail: 'Two' });
  setModelStatus('brain', 'a:b', { route: 'direct', state: 'ok' });
  stop();
  // Three calls give two events, as the second changed only the detail.
  expect(heard.mock.calls.map(([{ id, status }]) => [id, status.state])).toEqual([
    ['a:b', 'unreachable'],
    ['a:b', 'ok'],
  ]);
});
