/*
 * Checks which tools a turn is offered and why the others are off, then how specs are held back
 * and loaded on request. The table builds a fresh box for each row from a small base environment
 * plus that row's changes. The second test follows one box through planning and three calls of the
 * find tool, which share the list of loaded names.
 */
import { expect, test } from 'vitest';
import type { ConnectionSettings } from '@/core/db';
import type { ToolEnv } from '../types';
import { buildToolBox } from './box';
import { findToolsTool } from './findTools';
import { planToolSpecs } from './specPlan';

/**
 * The changes replace whole fields: a row that sets `connections` or `ctx` has to give everything
 * it needs there, which is why the headlines row spreads the base ctx.
 */
const env = (more: Partial<ToolEnv> = {}): ToolEnv => ({
  turn: 'call',
  online: true,
  signedIn: true,
  connections: {},
  ctx: { connections: {}, units: 'metric', headlines: [], purpose: 'call-in' },
  ...more,
});

const why = async (more: Partial<ToolEnv>, name: string) => {
  const box = await buildToolBox(env(more));
  // A tool that is neither offered nor off gives undefined, so a misspelt name fails its row.
  return box.get(name) ? 'offered' : box.off.find(({ tool }) => tool.name === name)?.reason;
};
const feed: ConnectionSettings = { calendar: { icsUrls: ['https://cal.example/a.ics'] } };
const server: ToolEnv['server'] = { gmail: true, links: true };
const headlines = [{ id: 'news:1', title: 'Bridge' }];

test.each<[string, Partial<ToolEnv>, string | undefined]>([
  ['calendar_day', { signedIn: false }, 'signed-out'],
  ['calendar_day', { signedIn: false, connections: feed }, 'offered'],
  ['calendar_day', { server }, 'not-connected'],
  // Nothing is known of the account: it may well be connected.
  ['calendar_day', {}, 'unavailable'],
  ['email_read', { online: false }, 'offline'],
  ['email_read', { server }, 'offered'],
  ['news_article', { server }, 'unavailable'],
  ['news_article', { server, ctx: { ...env().ctx, headlines } }, 'offered'],
  [
    'web_search',
    { server: { web: true }, connections: { lookups: { web: false } } },
    'switched-off',
  ],
  ['weather', { connections: { lookups: { enabled: false } } }, 'switched-off'],
  ['my_list', { connections: { lookups: { enabled: false } } }, 'offered'],
  ['google_tasks', { connections: { actions: { tasks: true } } }, 'offered'],
  ['google_tasks', { connections: { actions: { tasks: true } }, google: {} }, 'missing-permission'],
  ['list_add', { connections: { agent: { policy: { list_add: 'off' } } } }, 'switched-off'],
  ['list_add', { connections: { agent: { policy: { list_add: 'ask' } } } }, 'offered'],
  [
    'play_song',
    { music: { canQueue: () => 'Not now', queue: async () => undefined } },
    'unavailable',
  ],
])('%s %o: %s', async (name, more, reason) => {
  expect(await why(more, name)).toBe(reason);
});

test('holds specs back when they are too many, and loads them by name, need or not at all', async () => {
  // Signed out, so few enough tools are offered that no spec is held back.
  const small = await buildToolBox(env({ signedIn: false }));
  expect(planToolSpecs(small).deferred).toEqual([]);

  const everything = { calendar: true, gmail: true, notion: true, links: true, web: true };
  const connections: ConnectionSettings = { agent: { policy: { memory_search: 'off' } } };
  const box = await buildToolBox(env({ server: everything, connections }));
  // "gone" matches no tool; planning has to accept such a name without failing.
  const plan = planToolSpecs(box, ['music_search', 'gone']);
  expect(plan.sent).toContain('undo_change');
  expect(plan.sent).toContain('music_search');
  // A held-back tool that was loaded by name is sent and still stays in `later`.
  expect(plan.later).toContain('music_search');
  expect(plan.deferred.map(({ tool }) => tool.name)).toContain('email_thread');

  const loaded: string[] = [];
  const find = async (args: object) => {
    const turn = { step: 1, seenResults: false, seenOutside: false };
    const load = (names: readonly string[]) => void loaded.push(...names);
    const { content } = await findToolsTool(plan, box.off).run({ ...args }, { ...turn, load });
    // The result may end in a cut mark. It is taken off before parsing, and what remains must be
    // whole JSON or the parse throws.
    return JSON.parse(content.replace(/\.\.\.\(cut\)$/, ''));
  };
  await find({ need: 'read the whole email conversation' });
  // Checks the first name loaded, so this search has to be the first call.
  expect(loaded[0]).toBe('email_thread');
  expect(await find({ names: ['music_search', 'memory_search', 'fly'] })).toMatchObject({
    already_in_your_tools: ['music_search'],
    no_such_tool: ['fly'],
  });
  // The policy above turned this tool off, so it comes back with its reason and is not reported as
  // unknown.
  const { switched_off } = await find({ names: ['memory_search'] });
  expect(switched_off[0]).toMatchObject({ tool: 'Look in memory', why_off: 'switched-off' });
});
