/*
 * Checks the text rules of a call: which words end it, how one reply is shared out among its
 * hosts, and where it is cut for speaking.
 */
import { expect, test } from 'vitest';
import { isGoodbye } from './goodbye';
import { replyLines, splitReply } from './replyText';

test.each([
  ['ok thanks bye', true],
  ['Bye for now, thanks so much!', true],
  ["that's all, thanks Maya", true],
  ["I've got to go", true],
  ['later', true],
  ['what time is it, bye', false],
  ["that's all for the dentist question", false],
  ["I'm good at chess", false],
  ['play See You Again', false],
  ['play Bye Bye Bye', false],
  ['bye?', false],
  ['nice to see you', false],
  ["I'm good, thanks", true],
])('"%s" ends the call: %s', (words, ends) => {
  // Maya is left out as a host's name; in the dentist row words remain after the closing phrase,
  // so the call goes on.
  expect(isGoodbye(words, ['Maya'])).toBe(ends);
});

test('"What\'s up?" can be answered with "I\'m good"', () => {
  // Only the "good" phrases are held back on the first turn; "that's all" still ends the call.
  expect(isGoodbye("I'm good, thanks", [], { isFirst: true })).toBe(false);
  expect(isGoodbye("no, that's all", [], { isFirst: true })).toBe(true);
});

test('a reply becomes the lines of those who say them', () => {
  const hosts = [
    { id: 'm', name: 'Maya' },
    { id: 'j', name: 'Jules' },
  ];
  const text = 'It rains today. **Jules:** Take a coat.\nJules: And a hat.\nNote: stay dry.';
  // "Note" is no host's name, so that line falls to the default speaker, m.
  expect(replyLines(text, { id: 'm' }, hosts)).toMatchObject([
    { hostId: 'm', text: 'It rains today.' },
    { hostId: 'j', text: 'Take a coat. And a hat.' },
    { hostId: 'm' },
  ]);
});

test('a reply is spoken in pieces that are worth a breath', () => {
  // The dot in 3.5 ends no sentence, and the short "Oh." and "Bye." join a neighbour.
  expect(splitReply('Oh. It is 3.5 degrees outside. Take your coat along. Bye.')).toEqual([
    'Oh. It is 3.5 degrees outside.',
    'Take your coat along. Bye.',
  ]);
  expect(splitReply('Hi.')).toEqual(['Hi.']);
});
