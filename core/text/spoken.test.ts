/*
 * Checks the phrases that are read aloud for events, mail and weather. Moments are built from
 * local hours around one fixed day and passed in as `now`, so the results don't depend on the real
 * clock. The mail tests go from the parts, sender and subject, to the whole phrase that
 * `emailPhrase` builds from both.
 */
import { expect, test } from 'vitest';
import { emailPhrase, eventPhrase, senderName, subjectWords, weatherSentence } from './spoken';

/**
 * Months count from 0, so this is Wednesday, March 4, 2026. Hours below 0 or from 24 on roll into
 * other days.
 */
const at = (hours: number) => new Date(2026, 2, 4, hours).getTime();

test('an event is told by when it is, or that it runs', () => {
  const now = at(10);
  expect(eventPhrase({ title: 'Lunch', start: at(9), end: at(11) }, now)).toBe(
    'Lunch, happening now',
  );
  expect(eventPhrase({ title: 'Holiday', start: at(0), end: at(24), allDay: true }, now)).toBe(
    'Holiday today',
  );
  // It ends at midnight as Saturday begins. `eventPhrase` takes one millisecond off the end, which
  // gives Friday, and names the weekday because that is less than six days away.
  const trip = { title: 'Lisbon', start: at(-48), end: at(72), allDay: true };
  expect(eventPhrase(trip, now)).toBe('Lisbon until Friday');
});

test('mail is told without addresses and numbers', () => {
  const senders = {
    'Ana Ruiz <ana@mail.example>': 'Ana Ruiz',
    '"Ruiz, Ana (External)" <ana@x.example>': 'Ana Ruiz',
    '"Ruiz & Sons, Inc." <ana@x.example>': 'Ruiz & Sons, Inc.',
    'Booking.com <noreply@x.example>': 'Booking',
    'billing@mail.waterworks.com': 'Waterworks',
    '<orders@shop.co.uk>': 'Shop',
    '': 'someone',
  };
  expect(Object.keys(senders).map(senderName)).toEqual(Object.values(senders));
  // Without the marks and the number nine words remain, and the first seven are kept.
  expect(subjectWords('Re: Fwd: [Team] order 12345678 of the new red office chairs is late')).toBe(
    'order of the new red office chairs...',
  );
});

// The second column includes its own joining space or comma, so an empty one means that the sender
// is all that is said. "hey" falls there with three letters, as four are needed.
test.each([
  ['Fwd: Re: Re: minutes from Tuesday', ' about minutes from Tuesday'],
  ['Re: Fwd: [EXT] Q3 numbers (draft)', ' about Q3 numbers (draft)'],
  ['Dinner on Saturday?', ' about Dinner on Saturday'],
  ['Your order GL-20391-AA has shipped', ', saying your order has shipped'],
  ['[acme/app] Run failed: CI - main (a1b2c3d)', ', saying Run failed: CI main'],
  ['RE: [] ', ''],
  ['Reminder: parent evening (room 4 or the hall upstairs)', ' about parent evening'],
  ['Action required: complete your forms', ', saying complete your forms'],
  ['(no subject)', ''],
  ['hey', ''],
])('a mail with the subject "%s" is a message%s', (subject, about) => {
  const from = 'Priya Nair <priya@work.example>';
  expect(emailPhrase({ from, subject })).toBe(`a message from Priya Nair${about}`);
});

test('the weather is a sentence of what is known', () => {
  const weather = { temperature: 12, condition: 'light rain', precipitationChance: 20, high: 14 };
  // A 20 percent chance is below the 30 from which rain is mentioned, and a high without a low is
  // left out.
  expect(weatherSentence(weather)).toBe('12 degrees and light rain');
  expect(weatherSentence({ ...weather, place: 'Ghent', low: 6, precipitationChance: 80 })).toBe(
    '12 degrees and light rain in Ghent, high of 14, low of 6, 80 percent chance of rain',
  );
});
