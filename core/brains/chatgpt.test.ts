/*
 * Asks a ChatGPT-plan brain from the two sides it can be used from: the desktop app with its
 * helper, and a phone that reaches the computer over a device link. A local peer plays the helper
 * and records its calls. It has to be running before load is called, because its address goes into
 * the desktop global that the freshly imported modules read.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { brainAt } from '@/bench/brains';
import { type Peer, startPeer } from '@/bench/peer';

// Every test loads all modules anew, which takes its time on a busy machine.
vi.setConfig({ testTimeout: 20_000 });

const hello = { system: 'Be kind.', messages: [{ role: 'user' as const, content: 'Hello?' }] };
const plan = brainAt('', { kind: 'chatgpt', name: 'My plan', model: 'gpt', baseUrl: undefined });

let helper: Peer;
beforeEach(async () => {
  // The arguments come as JSON text and the list holds a speech model, so the tests can see the
  // first parsed and the second left out.
  helper = await startPeer({
    'POST /api/ai/chat': () => ({
      json: { text: 'Hi.', toolCalls: [{ id: 'a', name: 'weather', arguments: '{"day":1}' }] },
    }),
    'POST /api/ai/models': () => ({ json: { models: ['gpt', 'gpt-tts'] } }),
  });
});
afterEach(() => {
  vi.unstubAllGlobals();
  return helper.stop();
});

/** The shell is known when the platform's files load. */
async function load(desktop: boolean) {
  // Modules kept from an earlier test would still hold the platform they found then. The reset and
  // the global must both come before the imports.
  vi.resetModules();
  const bridge = { platform: 'darwin', helper: { url: helper.url, token: 't' } };
  vi.stubGlobal('tembrelDesktop', desktop ? bridge : undefined);
  const db = await import('@/core/db');
  // Tests take their functions from this result. A static import at the top would be another copy
  // of the modules, with its own state.
  return { ...(await import('./index')), ...(await import('@/bench/devices')), db };
}

test("the desktop app's helper runs a ChatGPT plan, which is then placed on this computer", async () => {
  const brains = await load(true);
  const { askBrainOnce, askBrainWithToolsOnce, db, listBrainModels } = brains;
  await db.saveBrain(plan);
  brains.linkDevices(brains.aDevice('mac'));
  expect(await askBrainOnce(plan, hello, { force: true })).toBe('Hi.');
  expect((await askBrainWithToolsOnce(plan, hello)).toolCalls).toEqual([
    { id: 'a', name: 'weather', args: { day: 1 } },
  ]);
  // In gpt-tts, "tts" stands between a hyphen and the end, so isChatModel drops it.
  expect(await listBrainModels(plan)).toEqual(['gpt']);
  const [call] = helper.calls;
  expect(call?.headers['x-tb-helper']).toBe('t');
  // Of the brain, only kind and model travel to the helper, not its id or name.
  expect(call?.json).toEqual({ brain: { kind: 'chatgpt', model: 'gpt' }, ...hello, force: true });
  // The answer does not wait for the place to be saved, so the test has to.
  await vi.waitFor(async () =>
    expect((await db.getBrain(plan.id))?.runsOn).toEqual({ deviceId: 'mac' }),
  );
});

test('a phone asks the computer that a ChatGPT plan is placed on', async () => {
  const { aDevice, askBrainOnce, brainsPorts, linkDevices } = await load(false);
  const placed = { ...plan, runsOn: { deviceId: 'mac' } };
  const fetch = vi.fn(async () => Response.json({ text: 'From the Mac.' }));
  linkDevices(aDevice('phone'), aDevice('mac', { name: 'Studio Mac' }));
  brainsPorts.deviceLinks.fetch = fetch;
  expect(await askBrainOnce(placed, hello)).toBe('From the Mac.');
  expect(fetch).toHaveBeenCalledWith(
    'mac',
    { kind: 'brain', id: plan.id },
    expect.objectContaining({ path: 'chatgpt/chat' }),
    expect.anything(),
  );
  // The error has a code but no message, so the sentence is made from the code and the name of the
  // device.
  fetch.mockResolvedValue(Response.json({ error: { code: 'chatgpt_off' } }, { status: 403 }));
  await expect(askBrainOnce(placed, hello)).rejects.toThrow(
    'ChatGPT plan brains are turned off in the Tembrel desktop app on Studio Mac',
  );
});
