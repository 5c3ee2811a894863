/*
 * Checks how clipText and firstSentences shorten text, and what textFromJson reads from whole and
 * broken-off JSON.
 */
import { expect, test } from 'vitest';
import { clipText, firstSentences, textFromJson } from './excerpt';

test('a long text is clipped on a word, dots included', () => {
  // Eight characters are kept first, "one two ", then the trailing space goes and three dots bring
  // it to ten.
  expect(clipText('one two three', 2, 10)).toBe('one two...');
  expect(clipText('one two three', 2, 12)).toBe('one two...');
  expect(clipText('x'.repeat(300))).toHaveLength(240);
  expect(clipText(undefined)).toBe('');
});

test('lines become one line of whole sentences', () => {
  // "Dr." ends no sentence, because clipText wants two small letters before the stop; "Lee." has
  // them.
  expect(clipText('Agenda:\n\n budget  plan\nMeet Dr. Lee. Bring notes. Then lunch.')).toBe(
    'Agenda: budget plan; Meet Dr. Lee. Bring notes.',
  );
  expect(firstSentences('Hi there!\nHow are you? Fine.')).toBe('Hi there! How are you?');
});

// The later rows stop in mid-answer; a half-received escape is left out.
test.each([
  ['{"text":"All of it"}', 'All of it'],
  ['{"description":"Told"}', 'Told'],
  ['{"title":"A","text":"So she said \\"go', 'So she said "go'],
  ['{"text":"A caf\\u00e9 and \\u00', 'A café and '],
  ['{"ti', ''],
])('%s holds the text %s', (json, text) => expect(textFromJson(json)).toBe(text));
