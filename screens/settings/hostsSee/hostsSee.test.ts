/*
 * Pins down two texts of the source cards: how a raw fetch error is put to the listener, and how
 * stations are summed up.
 */
import { expect, test } from 'vitest';
import { fetchErrorText } from './fetchStatus';
import { stationsLine } from './sourceCard';

// The last row matches no known pattern and must come back unchanged.
test.each([
  ['offline', 'Needs you signed in and online.'],
  ['The operation was aborted', 'It took too long to answer.'],
  ['192.168.1.20 answered 503', 'The site said no (503).'],
  ['HTTP 404', 'The site said no (404).'],
  ['feeds.example.com could not be reached', 'feeds.example.com could not be reached'],
])('"%s" is told as "%s"', (error, text) => {
  expect(fetchErrorText(error)).toBe(text);
});

// A single station is named, while two with none off are counted.
test.each([
  [[], [], true, 'No stations yet'],
  [[], ['A'], true, 'Off on every station'],
  [['A'], [], true, 'On for A'],
  [['A', 'B'], [], false, 'On for all 2 stations once it is connected'],
  [['A', 'B'], ['C'], true, 'On for A, B. Off for C'],
])('on for %j and off for %j', (on, off, connected, line) => {
  expect(stationsLine({ on, off, connected })).toBe(line);
});
