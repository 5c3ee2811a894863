/*
 * Checks how the effects of a turn become one spoken outcome. The helpers build effects from a
 * bare title, and each row of the table gives a list of them with the outcome expected.
 */
import { expect, test } from 'vitest';
import type { ServerAction } from '@/core/radio';
import type { ToolEffect } from '../types';
import { toolTurnOutcome } from './outcome';

/**
 * The title serves as the id as well, so `asks` can be compared with plain words. `more` is spread
 * last and can replace any default, such as the status.
 */
const action = (title: string, more: Partial<ServerAction> = {}): ServerAction => ({
  id: title,
  type: 'task.add',
  payload: { title },
  summary: `Add "${title}" to your Google Tasks.`,
  level: 2,
  status: 'proposed',
  expiresAt: 0,
  createdAt: 0,
  payloadHash: '',
  ...more,
});
const asked = (title: string): ToolEffect => ({ kind: 'asked', action: action(title) });
const change = { id: '1', what: 'Added "Milk" to Your list', at: 0 };

// Undefined means that no outcome is expected: a change of the app's own is left for the caller to
// tell. In the mixed row the sentences follow the order of the effects, and the kind is `done`
// although one action failed.
test.each<[string, ToolEffect[], object | undefined]>([
  ['a change of the app’s own', [{ kind: 'changed', change }], undefined],
  [
    'two questions',
    [asked('Milk'), asked('Eggs')],
    {
      kind: 'asked',
      asks: ['Milk', 'Eggs'],
      line: 'Just to check: Add "Milk" to your Google Tasks. And: Add "Eggs" to your Google Tasks. Should I go ahead with both? Just say yes or no.',
    },
  ],
  [
    'one done, one refused by Google, one dropped',
    [
      { kind: 'ran', action: action('Milk', { status: 'done' }) },
      {
        kind: 'ran',
        action: action('Eggs', { status: 'failed', error: { message: 'It is full.' } }),
      },
      { kind: 'cancelled', action: action('Bread') },
    ],
    {
      kind: 'done',
      line: 'Done. Milk is in your Google Tasks. Sorry, that did not work: It is full. Okay, I will leave that alone.',
    },
  ],
])('tells %s', async (_, effects, outcome) => {
  const told = await toolTurnOutcome(effects);
  // toMatchObject looks only at the fields a row names, so an outcome may carry more than these.
  if (outcome) expect(told).toMatchObject(outcome);
  else expect(told).toBeUndefined();
});
