/*
 * Checks the wording of usageNotice and includedText with two tables, where each row pairs a usage
 * status with the text it must give. The usage helper builds the status from short words, so a row
 * shows just the states and hours that matter to it. Texts are compared in full, so a change of
 * wording has to be made here as well.
 */
import { expect, test } from 'vitest';
import type { UsageStatus } from './usageStore';
import { includedText, usageNotice } from './usageTexts';

/** Meters by their state; hours come after a blank. */
const usage = (meters: Record<string, string>, more: Partial<UsageStatus> = {}): UsageStatus => ({
  meters: Object.fromEntries(
    Object.entries(meters).map(([category, words]) => {
      const [state = '', hours] = words.split(' ');
      // Without a second word hoursLeft stays absent, which is not the same as 0: 'reached 0' is a
      // known amount, 'reached' an unknown one.
      const left = hours === undefined ? {} : { hoursLeft: Number(hours) };
      // The percent can be the same everywhere because no row depends on it: the notice for "near"
      // has its 80% written into the text, and the rows for includedText that give a text carry
      // hours.
      return [category, { state, percent: 50, ...left }];
    }),
  ),
  ...more,
});

/**
 * Months count from 0, so 2 is March. The date is built in local time and formatted in local time,
 * which keeps the day at 5 in every time zone. The expected "March 5, 2026" needs a US English
 * default locale.
 */
const renewsAt = new Date(2026, 2, 5).getTime();

test.each<[string, UsageStatus, string | undefined, string?]>([
  ['nothing used up', usage({ brain: 'ok', voice: 'ok' }), undefined],
  [
    'the brain',
    usage({ brain: 'reached', voice: 'ok' }, { renewsAt }),
    'reached',
    'You used this month’s Tembrel AI. The scripted fallback fills in until March 5, 2026.',
  ],
  [
    'brain and voices',
    usage({ brain: 'reached', voice: 'reached' }),
    'reached',
    'You used this month’s Tembrel AI and Tembrel Voices. The scripted fallback and this device’s voice fill in until your renewal.',
  ],
  [
    'voices with a backup',
    usage({ voice: 'reached', lite: 'near' }),
    'backup',
    'You used this month’s Tembrel Voices. Your hosts speak with a backup voice until your renewal.',
  ],
  [
    'voices and the backup',
    usage({ voice: 'reached', lite: 'reached' }),
    'reached',
    'You used this month’s Tembrel Voices. This device’s voice fills in until your renewal.',
  ],
  ['only the backup', usage({ voice: 'ok', lite: 'reached' }), undefined],
  ['what the account does not have', usage({ brain: 'off', voice: 'ok' }), undefined],
  [
    'premium voices',
    usage({ voice: 'near', premium: 'reached' }),
    'premium-reached',
    'You used this month’s premium voices. Your hosts speak with their standard Tembrel voice until your renewal.',
  ],
  [
    'most of two',
    usage({ brain: 'near', voice: 'near' }),
    'near',
    'You used 80% of this month’s Tembrel AI and Tembrel Voices.',
  ],
  [
    'a pause',
    usage({}, { paused: true }),
    'paused',
    'Tembrel AI is taking a short break for everyone today. The scripted fallback and this device’s voice fill in; the music keeps playing.',
  ],
])('what the listener hears of %s', (_, status, mark, text) => {
  // A row without a mark expects undefined, since `mark && …` then gives undefined itself.
  expect(usageNotice(status)).toEqual(mark && { mark, text });
});

// The first row has hours for the voices but no meter for the brain, so there is nothing to say.
// The last one has 0.5 hours of backup, which is below 1 and reads as "less than an hour".
test.each<['brain' | 'voices', UsageStatus, string | undefined]>([
  ['brain', usage({ voice: 'ok 3' }), undefined],
  [
    'brain',
    usage({ brain: 'ok 1' }),
    'about 1 hour of listening left this month. The scripted fallback fills in when it runs out.',
  ],
  [
    'voices',
    usage({ voice: 'reached 0', premium: 'ok 2' }),
    "This month is used up, premium voices about 2 hours. This device's voice fills in when it runs out.",
  ],
  [
    'voices',
    usage({ voice: 'ok 8', lite: 'ok 0.5' }),
    "about 8 hours of listening left this month. Backup voices take over when it runs out (less than an hour), then this device's voice.",
  ],
])('what is left of the %s', (kind, status, text) => {
  expect(includedText(kind, status)).toBe(text);
});
