/*
 * Drives one AudioGraph with a fake AudioContext on fake time through two rounds of music and
 * silence, so that the second round shows it waking again.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { AudioGraph } from './graph';

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

test('the sound device rests some seconds after the last sound, and wakes for the next', async () => {
  vi.useFakeTimers();
  class Context {
    state = 'suspended';
    createGain = () => ({ connect() {} });
    async resume() {
      this.state = 'running';
    }
    async suspend() {
      this.state = 'suspended';
    }
  }
  vi.stubGlobal('AudioContext', Context);
  const graph = new AudioGraph();
  let plays = true;
  graph.isBusy = () => plays;
  for (const _ of ['the first song', 'another']) {
    plays = true;
    graph.resume();
    await vi.advanceTimersByTimeAsync(60_000);
    expect(graph.state).toBe('running');
    plays = false;
    // The graph looks every 5 s: 4 s of silence meets no look, and those at 5 and 10 s are the two
    // quiet ones that suspend it.
    await vi.advanceTimersByTimeAsync(4000);
    expect(graph.state).toBe('running');
    await vi.advanceTimersByTimeAsync(10_000);
    expect(graph.state).toBe('suspended');
  }
});
