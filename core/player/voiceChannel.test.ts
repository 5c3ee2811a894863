/*
 * Plays clips through a fake audio element to tell three endings apart: replaced by the next clip,
 * ended by itself, paused from outside. Without a graph all clips share one element, so events of
 * an earlier clip can reach a later one.
 */
import { expect, test, vi } from 'vitest';
import { VoiceChannel } from './voiceChannel';

/** As much of an audio element as a clip needs. */
class FakeAudio extends EventTarget {
  static made: FakeAudio[] = [];
  paused = true;
  ended = false;
  constructor() {
    super();
    FakeAudio.made.push(this);
  }
  setAttribute() {}
  removeAttribute() {}
  hasAttribute = () => true;
  load() {}
  async play() {
    this.paused = this.ended = false;
  }
  pause() {
    // The event comes a task later, when the next clip may already be playing.
    if (!this.paused) setTimeout(() => this.dispatchEvent(new Event('pause')));
    this.paused = true;
  }
  end() {
    this.paused = this.ended = true;
    this.dispatchEvent(new Event('pause'));
    this.dispatchEvent(new Event('ended'));
  }
}

test('a clip that the device pauses is over, and the player learns of it', async () => {
  vi.stubGlobal('Audio', FakeAudio);
  const onPausedByDevice = vi.fn();
  const channel = new VoiceChannel({ onActivity() {}, onPausedByDevice, level: () => 1 });
  const heard = vi.fn();
  const first = channel.play('first', heard);
  const [element] = FakeAudio.made;
  // The next clip ends the first: that is the app's own doing.
  const second = channel.play('second', heard);
  await first;
  // Gives a pause event left over from the first clip time to arrive during the second, which must
  // play on.
  await new Promise((resolve) => setTimeout(resolve));
  element?.end();
  await second;
  expect(heard).toHaveBeenCalledOnce();
  expect(onPausedByDevice).not.toHaveBeenCalled();

  const third = channel.play('third', heard);
  element?.pause();
  await third;
  expect(heard).toHaveBeenCalledOnce();
  expect(onPausedByDevice).toHaveBeenCalledOnce();
});
