import { createAudioElement, releaseElement } from './element';
import { type AudioGraph, isSameOrigin } from './graph';
import { clamp01 } from './ramp';
import type { VoiceClip } from './types';

export interface VoiceChannelOptions {
  graph?: AudioGraph;
  /** Called whenever a clip starts or ends. */
  onActivity(playing: boolean): void;
  /** Not the app but the device stopped a clip: the headphones were pulled out, or someone calls. */
  onPausedByDevice(): void;
  /** The volume for an element that the audio graph does not carry. */
  level(): number;
}

/** Plays the hosts' recordings one at a time: a new clip, or `stop`, ends the one before. */
export class VoiceChannel {
  playing = false;
  private stopCurrent: (() => void) | undefined;
  private routedEl: HTMLAudioElement | undefined;
  private directEl: HTMLAudioElement | undefined;
  private gain: GainNode | undefined;

  constructor(private readonly options: VoiceChannelOptions) {}

  stop(): void {
    this.stopCurrent?.();
  }

  /** Resolves when the clip has ended or was stopped; `onEnded` hears only of one that ended. */
  async play(clip: VoiceClip, onEnded?: () => void): Promise<void> {
    this.stop();
    const address = typeof clip === 'string' ? clip : URL.createObjectURL(clip);
    try {
      if (await this.sound(address)) onEnded?.();
    } finally {
      if (address !== clip) URL.revokeObjectURL(address);
    }
  }

  private sound(address: string): Promise<boolean> {
    const element = this.elementFor(address);
    return new Promise((resolve, reject) => {
      const finish = (settle: () => void) => {
        // The first ending counts: stopping an element also refuses the start it is at.
        if (this.stopCurrent !== stop) return;
        this.stopCurrent = undefined;
        element.removeEventListener('ended', ended);
        element.removeEventListener('error', failed);
        element.removeEventListener('pause', paused);
        releaseElement(element);
        this.tell(false);
        settle();
      };
      const stop = () => finish(() => resolve(false));
      const ended = () => finish(() => resolve(true));
      const failed = () => finish(() => reject(new Error('The voice clip could not be played')));
      const paused = () => {
        // A clip pauses before it ends, and the event of the one before may come late.
        if (!element.paused || element.ended) return;
        stop();
        this.options.onPausedByDevice();
      };
      this.stopCurrent = stop;
      element.addEventListener('pause', paused);
      element.addEventListener('ended', ended);
      element.addEventListener('error', failed);
      element.src = address;
      this.tell(true);
      element.play().catch((error) => finish(() => reject(error)));
    });
  }

  private tell(playing: boolean): void {
    this.playing = playing;
    this.options.onActivity(playing);
  }

  private elementFor(address: string): HTMLAudioElement {
    const { graph, level } = this.options;
    if (graph?.supported && isSameOrigin(address)) {
      this.routedEl ??= createAudioElement();
      this.gain ??= graph.route(this.routedEl, 'voice')?.level;
      graph.resume();
      this.routedEl.volume = this.gain ? 1 : clamp01(level());
      return this.routedEl;
    }
    this.directEl ??= createAudioElement();
    this.directEl.volume = clamp01(level());
    return this.directEl;
  }
}
