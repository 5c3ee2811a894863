/*
 * Exercises setDeviceChoice, chosenBrainId and mergeDeviceChoices, with fixed times in place of
 * the clock.
 */
import { expect, it } from 'vitest';
import { choiceNone, chosenBrainId, mergeDeviceChoices, setDeviceChoice } from '.';

it('a device uses its own brain, or none, until the choice is the common one again', () => {
  const common = setDeviceChoice(undefined, 'other', { kind: 'ears', value: 'phone' }, 1);
  const none = setDeviceChoice(common, 'me', { kind: 'brains', from: 'a', value: choiceNone }, 2);
  expect(chosenBrainId(none, 'me', 'a')).toBeNull();
  expect(chosenBrainId(none, 'other', 'a')).toBe('a');
  expect(chosenBrainId(none, undefined, 'a')).toBe('a');

  const back = setDeviceChoice(none, 'me', { kind: 'brains', from: 'a', value: 'a' }, 3);
  expect(chosenBrainId(back, 'me', 'a')).toBe('a');
  // Building `back` must leave `none` as it was, so setDeviceChoice has to copy the nested maps
  // and not edit them.
  expect(none.me?.brains).toEqual({ a: choiceNone });
});

it('of two versions of a device’s choices the later one stays, and a tie goes to the incoming', () => {
  // For `a`, 200 beats 100 and local stays; for `b`, 200 meets 200 and the incoming entry wins,
  // although it has no `ears`.
  const local = { a: { ears: 'mine', at: 200 }, b: { ears: 'mine', at: 200 } };
  const incoming = { a: { at: 100 }, b: { at: 200 }, c: { at: 1 } };
  expect(mergeDeviceChoices(local, incoming)).toEqual({
    a: local.a,
    b: incoming.b,
    c: incoming.c,
  });
});
