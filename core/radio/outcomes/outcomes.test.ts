import { expect, test } from 'vitest';
import { dropEchoes } from './echoes';
import { looksLikeNotionAsk, parseNotionAsk, readNotionIntent } from './notion';
import type { Effect } from './types';
import { readYesNo } from './yesNo';

const asked: Pick<Effect, 'kind' | 'line'> = {
  kind: 'asked',
  line: 'Just to check: add dentist to your Google Tasks? Should I go ahead? Just say yes or no.',
};
const done: Pick<Effect, 'kind' | 'line'> = {
  kind: 'done',
  line: 'Done. Dentist is in your Google Tasks.',
};
const listItem = { ...asked, item: { what: 'dentist' } as Effect['item'] };

test.each([
  [asked, 'Sure thing! Should I add that for you?', ['Sure thing!']],
  [asked, "Done, it's in your Google Tasks.", []],
  [
    asked,
    "Happy to. I've added it to Google Tasks. Nice and early!",
    ['Happy to. Nice and early!'],
  ],
  [asked, 'I added it to your calendar. Lovely day!', ['Lovely day!']],
  [asked, "Sorry, I can't add that for you.", []],
  [asked, 'Okay then. Add dentist to your Google Tasks? Good plan.', ['Okay then. Good plan.']],
  [listItem, "Good call. I've put it on your list.", ['Good call.']],
  [done, 'All done, enjoy!', []],
  [done, 'Great song coming up next.', ['Great song coming up next.']],
])('beside the app’s line (%o) the hosts keep of "%s": %o', (action, text, kept) => {
  expect(dropEchoes([{ text }], action).map((line) => line.text)).toEqual(kept);
});

test.each([
  ['add oat milk to my list', { kind: 'todo', text: 'oat milk' }],
  [
    'put this in my notes: call the vet on Monday',
    { kind: 'note', text: 'Call the vet on Monday' },
  ],
  [
    'make a note that the quiz night moved to Thursday, thanks',
    { kind: 'note', text: 'The quiz night moved to Thursday' },
  ],
  ['in Notion, please add buy batteries', { kind: 'todo', text: 'buy batteries' }],
  ['Remind me in Notion to call the plumber please.', { kind: 'todo', text: 'Call the plumber' }],
  ['Could you put some bread on the shopping list?', { kind: 'todo', text: 'bread' }],
  ['what a lovely song', undefined],
])('"%s" asks to write %o', (said, ask) => {
  expect(parseNotionAsk(said)).toEqual(ask);
  expect(looksLikeNotionAsk(said)).toBe(ask !== undefined);
});

test('a brain cannot write what the listener did not say', () => {
  const said = 'note that the vet is at 4';
  const intent = (text: string) => readNotionIntent({ action: 'add_note', text }, said);
  expect(intent('The vet is at 4')).toEqual({ kind: 'note', text: 'The vet is at 4' });
  expect(intent('Remember the dentist appointment')).toBeUndefined();
  expect(intent('x')).toBeUndefined();
  expect(readNotionIntent({ action: 'none' }, said)).toBe('none');
});

test.each([
  ['Yeah, sure, go ahead!', 'yes'],
  ['Nope, not now.', 'no'],
  ['No thanks', 'no'],
  ['yes but not on Friday', 'other'],
  ['yes yes yes yes yes yes yes yes yes yes yes', 'other'],
  ['', 'other'],
  ['yes, both of them', 'yes'],
])('"%s" is %s', (said, answer) => {
  expect(readYesNo(said)).toBe(answer);
});
