/*
 * Feeds made-up loudness levels to a fresh VoiceDetector and compares the events that come out.
 * Each case is a list of runs, spread out to one level per frame, so an expected time is the
 * number of frames before it times 20.
 */
import { expect, test } from 'vitest';
import { bargeInTuning, type VadOptions, VoiceDetector } from './voiceDetector';

const room = -60;
const voice = -25;
/** Levels as runs: [level in dB, frames of 20 ms]. */
type Run = [db: number, frames: number];

function hear(runs: Run[], options?: Partial<VadOptions>) {
  const detector = new VoiceDetector(options);
  const levels = runs.flatMap(([db, frames]) => Array<number>(frames).fill(db));
  return levels.flatMap((db) => detector.push(db) ?? []);
}

const measured: Run = [room, 10];
/**
 * Exactly the default hangoverMs: 35 frames are 700 ms. With one frame less the end would not
 * come.
 */
const pause: Run = [room, 35];

// The softer words at -50 dB could not begin a speech, which takes more than -48, but they carry
// one on, as the hold lowers the bar to -53.
test.each<[string, Run[], Partial<VadOptions> | undefined, object[]]>([
  [
    'begins at its first sound and ends after a pause',
    [measured, [room, 5], [voice, 50], pause],
    undefined,
    [
      { type: 'start', atMs: 300 },
      { type: 'end', atMs: 1300, capped: false },
    ],
  ],
  ['is no click or cough', [measured, [voice, 5], [room, 50]], undefined, []],
  [
    'goes on over a short pause and softer words',
    [measured, [voice, 20], [room, 30], [room + 10, 20], pause],
    undefined,
    [{ type: 'start', atMs: 200 }, { atMs: 1600 }],
  ],
  [
    'is heard from the first frame in a room that is known',
    [[voice, 20], pause],
    { floorDb: room },
    [{ type: 'start', atMs: 0 }, { atMs: 400 }],
  ],
  [
    'is taken after 20 s',
    [measured, [voice, 1100]],
    undefined,
    [{ type: 'start' }, { atMs: 20_200, capped: true }],
  ],
  ['is not what comes back of a host', [measured, [-45, 100]], bargeInTuning, []],
])('a speech %s', (_, runs, options, events) => {
  // Both lists must be equally long, so an extra event fails; fields that a case leaves out go
  // unchecked.
  expect(hear(runs, options)).toMatchObject(events);
});
