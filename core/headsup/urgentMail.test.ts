/*
 * Checks how a mail is judged by its words and sender, how an urgent one is put into a sentence,
 * and which lines a host may say about a heads-up. No brain is asked and nothing is stored, so the
 * results follow from the arguments alone.
 */
import { expect, it } from 'vitest';
import type { WatchedMessage } from '@/core/server';
import { sayLineOk } from './hostNote';
import { storedMailItem } from './mail';
import { makeHeadsUp } from './store';
import { organizerNote, urgentHeadsUp } from './urgentMail';
import { urgentRules } from './urgentRules';

const mail = (subject: string, rest: Partial<WatchedMessage> = {}): WatchedMessage => ({
  id: 'm',
  from: 'Ana Lopez <ana@x.example>',
  subject,
  at: 0,
  ...rest,
});

// Each row gives the mail, then `candidate`, `urgent` and `why`. The two deck mails carry the same
// text: it is urgent from Ben, who is met today, but from Ana it is just worth a closer look.
it.each([
  [mail('URGENT: last chance', { bulk: true }), false, false, 'Mass mail or an automatic sender'],
  [
    mail('Urgent', { from: 'no-reply@x.example' }),
    false,
    false,
    'Mass mail or an automatic sender',
  ],
  [mail('Hello'), false, false, 'Nothing urgent'],
  [
    mail('The deck', { from: 'Ben <b@x.example>', body: 'Can you send it by 5pm?' }),
    true,
    true,
    'Urgent email: asks for something urgent, from Ben, who you meet today',
  ],
  [mail('The deck', { body: 'Can you send it by 5pm?' }), true, false, 'asks for something urgent'],
  [
    mail('Re: lunch', { reply: true, gmailImportant: true }),
    true,
    false,
    'a reply in your conversation, marked important',
  ],
  [
    mail('Need this today', { body: 'Right now.' }),
    true,
    true,
    'Urgent email: asks for something urgent',
  ],
])('judges %j', (message, candidate, urgent, why) => {
  expect(urgentRules(message, ['ben'])).toEqual({ candidate, urgent, why });
});

it('puts an urgent mail and an organizer’s notice into words', () => {
  // The forward mark, the brackets and the long number go, and the exclamation mark gives way to
  // the sentence's own full stop.
  expect(urgentHeadsUp(mail('Fwd: Sign the [lease] 20261 today!'), 'why', 0).fact).toBe(
    'An urgent email just came in from Ana Lopez: Sign the lease today.',
  );
  const body =
    'You have a change. Note from the organizer: I am ill, see https://x.example/1 or a@b.c';
  // The title matches despite its different case. Link and address are cut out without mending the
  // sentence, hence "see or".
  expect(organizerNote('Budget review', [mail('Cancelled: Budget Review', { body })])).toBe(
    'I am ill, see or',
  );
});

it('keeps who wrote a mail, so that a known sender stays known', () => {
  const kept = storedMailItem(mail('Hi', { gmailImportant: true, bulk: false, starred: true }));
  // The Gmail mark and the star end up as the single flag `important`.
  expect(kept).toEqual({ ...mail('Hi'), address: 'ana@x.example', important: true });
});

const moved = makeHeadsUp({
  id: 'x',
  kind: 'moved',
  title: 'Meeting with legal',
  fact: '"Meeting with legal" moved.',
  why: '',
  major: true,
  at: 0,
});
// The first two lines differ only in what they call the meeting: "legal" passes, "your meeting"
// does not.
it.each([
  ['Quick heads-up: legal moved to 4 PM.', true],
  ['Quick heads-up: your meeting moved to 4 PM.', false],
  ['Legal moved, call 5550 for more.', false],
  ['Legal moved, I couldn’t find out why.', false],
])('a host may say "%s": %s', (line, isOk) => {
  expect(sayLineOk(line, moved)).toBe(isOk);
});
