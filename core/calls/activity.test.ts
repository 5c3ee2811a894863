/*
 * Replays a streamed reply through `applyActivity` with fixed times, so labels, text and reasoning
 * time can be checked exactly. The tool label is recorded after every event, and the totals are
 * checked at the end.
 */
import { expect, test } from 'vitest';
import type { ReplyActivity } from '@/core/server';
import { applyActivity, elapsedReasoningMs, newActivity, toolLabel } from './activity';

test('shows what a host does, one event after the other', () => {
  const events: [at: number, event: ReplyActivity][] = [
    [100, { kind: 'reasoning', text: 'Hm' }],
    [200, { kind: 'reasoning', text: '.' }],
    [300, { kind: 'text', text: 'Let me look.' }],
    [300, { kind: 'tool', name: 'calendar_day' }],
    [300, { kind: 'tool', name: 'google_task_add' }],
    [400, { kind: 'text', text: ' ' }],
    [500, { kind: 'reasoning', text: 'Ah' }],
  ];
  let activity = newActivity(0);
  const tools = events.map(([at, event]) => {
    activity = applyActivity(activity, event, at);
    return activity.tool;
  });
  expect(tools).toEqual([
    ...[undefined, undefined, undefined],
    ...['Checking your calendar', 'Updating your tasks', 'Updating your tasks', undefined],
  ]);
  expect(activity).toMatchObject({ reasoning: 'Hm.\n\nAh', text: 'Let me look.\n\n ' });
  // The first stretch ran from 100 to 300 and the second has run since 500, so at 600 it is 200 +
  // 100.
  expect(elapsedReasoningMs(activity, 600)).toBe(300);
  activity = applyActivity(activity, { kind: 'text', text: '', reset: true }, 700);
  // The reset at 700 also ended the second stretch: 200 + 200, and time after that adds nothing.
  expect([activity.text, elapsedReasoningMs(activity, 900)]).toEqual(['', 400]);
  expect(toolLabel('lamp_on')).toBe('Using lamp on');
});
