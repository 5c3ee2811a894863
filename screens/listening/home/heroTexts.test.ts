/*
 * Pins the exact wording of the status line and of the notices.
 */
import { expect, test } from 'vitest';
import { airStatus, noticeText } from './heroTexts';

test('the hosts’ status follows the break, then the music', () => {
  // `nextBreakIn` shows in the text only during music that is not live: 1 reads "after this song",
  // 2 gives a number.
  const rows = [
    [airStatus({ phase: 'talking', nextBreakIn: 1 }), 'Your host is on the mic'],
    [
      airStatus({ phase: 'preparing', nextBreakIn: 1 }, { live: true }),
      'The hosts are getting ready',
    ],
    [
      airStatus({ phase: 'music', nextBreakIn: 1 }, { live: true }),
      'The hosts break in every few minutes',
    ],
    [airStatus({ phase: 'music', nextBreakIn: 1 }), 'The hosts are on after this song'],
    [airStatus({ phase: 'music', nextBreakIn: 2 }), 'The hosts are on in 2 songs'],
  ];
  for (const [text, wanted] of rows) expect(text).toBe(wanted);
});

// An exclamation mark and three dots both end up as one full stop. Of these two notices, just the
// skipped break gains the sentence about the music.
test('a notice ends as a sentence, and says that the music goes on', () => {
  expect(noticeText('Break skipped: no answer!')).toBe(
    'Break skipped: no answer. The music plays on.',
  );
  expect(noticeText('A fallback stood in...')).toBe('A fallback stood in.');
});
