/*
 * Runs whole sentences through parseListCommand and matchListItem and checks what is added, what
 * is called done and which item is meant. The dates expected all hang on the `tuesday` fixture,
 * which stands for 10 AM on March 3, 2026; moving it breaks them.
 */
import { expect, it } from 'vitest';
import { listItem, tuesday } from './fixture';
import { matchListItem, parseListCommand } from './index';

// The third column is the spoken due time. Rows without one expect the sentence to yield no due
// time at all, as with "by 5", which has no "at" and so isn't read as a clock.
it.each([
  ['add oat milk to my list', 'Oat milk'],
  ['put eggs and bread on the shopping list', 'Eggs and bread'],
  ['remind me to turn in the essay by Friday', 'Turn in the essay', 'Friday, March 6'],
  [
    'remind me to put the roast in the oven at 5',
    'Put the roast in the oven',
    'Tuesday, March 3 at 5 PM',
  ],
  ['remind me to call Mom in 20 minutes', 'Call Mom', 'Tuesday, March 3 at 10:20 AM'],
  [
    'Remind me tomorrow at nine to call the plumber.',
    'Call the plumber',
    'Wednesday, March 4 at 9 AM',
  ],
  ['remind me to call the bank Monday morning', 'Call the bank', 'Monday, March 9'],
  ['remind me to pay Ben by the 15th', 'Pay Ben', 'Sunday, March 15'],
  ['remind me to leave at half past five tomorrow', 'Leave', 'Wednesday, March 4 at 5:30 PM'],
  ['put dentist on my to do list for Friday', 'Dentist', 'Friday, March 6'],
  ['remind me to drop the car off at the garage', 'Drop the car off at the garage'],
  ['remind me that I need to email my boss', 'Email your boss'],
  ['put 1/2 gallon of milk on my list', '1/2 gallon of milk'],
  ['remind me to mark 5 exams by Sunday', 'Mark 5 exams', 'Sunday, March 8'],
  ["remind me to read today's paper", "Read today's paper"],
  // Words that name no time it can read stay.
  ['remind me to send the form by 5', 'Send the form by 5'],
])('"%s" adds "%s"', (said, what, spokenDue?: string) => {
  expect(parseListCommand(said, tuesday)).toMatchObject({
    op: 'add',
    what,
    ...(spokenDue && { spokenDue }),
  });
  // toMatchObject passes over extra keys, so the absence of `due` needs a check of its own.
  if (!spokenDue) expect(parseListCommand(said, tuesday)).not.toHaveProperty('due');
});

it('knows bills, deadlines and Google Tasks by their words', () => {
  const read = (said: string) => parseListCommand(said, tuesday);
  expect(read('remind me to pay rent by friday')).toMatchObject({
    kind: 'bill',
    due: '2026-03-06',
    dueAllDay: true,
  });
  expect(read('add renew passport to my google tasks')).toMatchObject({
    kind: 'deadline',
    google: true,
  });
});

// For rows with undefined the `&&` below yields undefined, so they expect no command. The long
// letter makes a capture of 156 characters, over the limit of 140.
it.each([
  ['I sent the forms to the Accountant', 'sent the forms to the Accountant'],
  ['please tick off the dentist', 'the dentist'],
  ['the electric bill is paid', 'electric bill'],
  ['I did not pay the rent yet', undefined],
  ["we haven't called the bank", undefined],
  [`I sent ${'a very long letter '.repeat(8)}`, undefined],
  ['can you remind me about things?', undefined],
  ['add oat milk to my notion list', undefined],
])('"%s" says that "%s" is done', (said, words) => {
  expect(parseListCommand(said, tuesday)).toEqual(words && { op: 'done', words });
});

it('finds the item that is meant, and asks between two that fit alike', () => {
  const water = listItem('Pay the water bill');
  const power = listItem('Pay the power bill');
  const scam = listItem('Pay the tax office', { flags: { careful: true } });
  const find = (words: string) => matchListItem(words, [water, power, scam]);
  expect(find('paid the water bill')).toEqual({ item: water });
  // The two bills differ in one word that was not said, so they score alike, and neither is
  // covered whole by the sentence.
  expect(find('paid the bill')).toEqual({ ambiguous: [water, power] });
  const both = listItem('Pay the water and power bill');
  // Both items hold every word said and tie, but only the shorter one has no words left over,
  // which decides it.
  expect(matchListItem('paid the water bill', [both, water])).toEqual({ item: water });
  // Without a noun in common an item scores 0, even where the verb "pay" fits.
  expect(find('paid it')).toEqual({});
  // The item flagged careful is dropped before scoring, so even its exact words don't find it.
  expect(find('paid the tax office')).toEqual({});
});
