/*
 * Sends sentences through handleCallCommand at a fixed time and checks both the reply and what the
 * list holds afterwards. The steps inside a test build on each other, so their order matters.
 */
import { beforeEach, expect, it } from 'vitest';
import { db, saveSettings } from '@/core/db';
import { addListItem, allListItems, dismissListItem, setLastAsked } from '@/core/memory';
import { minuteMs } from '@/core/text';
import { handleCallCommand } from './callCommand';

/**
 * Months count from 0: this is Tuesday, March 3, 2026, 10:00 local time, which makes "tomorrow"
 * Wednesday, March 4.
 */
const now = new Date(2026, 2, 3, 10).getTime();
const say = (said: string, origin: 'call-in' | 'ai-app' = 'call-in') =>
  handleCallCommand({ said, origin, now });

// A question left over from another test would take the next "yes" for its answer.
beforeEach(async () => {
  await db.tracker.clear();
  await setLastAsked(null);
});

it('keeps Your list as the listener says', async () => {
  expect((await say('remind me to call the plumber tomorrow at 9'))?.line).toBe(
    'Added to Your list: Call the plumber, and I will remind you Wednesday, March 4 at 9 AM.',
  );
  await say('add pay the water bill to my list');
  await say('add pay the power bill to my list');
  expect(await say('I paid the bill')).toMatchObject({
    kind: 'needs',
    // Both came at the same moment: either may be named first.
    line: expect.stringMatching(
      /^Which one did you finish: Pay the \w+ bill, or Pay the \w+ bill\?$/,
    ),
  });
  expect((await say('I paid the water bill'))?.line).toBe('Nice, I ticked off Pay the water bill.');
  const done = (await allListItems()).filter(({ status }) => status === 'done');
  expect(done).toMatchObject([{ what: 'Pay the water bill', doneBy: 'call-in' }]);
  expect(await say('what a lovely song')).toBeUndefined();
});

it('lets only the listener answer what the hosts asked, and bring back what they took off', async () => {
  const { item } = await addListItem(
    { what: 'Send the quotes', kind: 'todo', source: { type: 'you', label: '' } },
    now,
  );
  await setLastAsked({ itemId: item.id, at: now - 5 * minuteMs });
  // The AI app's yes leaves the question open, so the listener's own answer below still finds it.
  // That answer uses it up, and the second "yes" means nothing.
  expect(await say('yes', 'ai-app')).toBeUndefined();
  expect((await say('yes, I did'))?.line).toBe('Great, I ticked off Send the quotes.');
  expect(await say('yes')).toBeUndefined();

  await dismissListItem(item.id, now);
  expect((await say('add send the quotes to my list', 'ai-app'))?.line).toBe(
    'You took "Send the quotes" off Your list earlier, so I left it off.',
  );
  expect((await say('add send the quotes to my list'))?.item?.status).toBe('open');
});

it('leaves the list alone when it is switched off', async () => {
  await saveSettings({ connections: { tracker: { enabled: false } } });
  expect(await say('add milk to my list')).toBeUndefined();
  // The setup before each test doesn't reset settings, so the switch is put back here.
  await saveSettings({ connections: {} });
});
