import { createEmitter } from '@/core/flow';
import type { PlayerEngine } from '@/core/player';
import type { BreakRequest, PreparedBreak, RadioEvents, RadioState } from '../types';
import type { Show } from './show';

export interface StudioOptions {
  player: PlayerEngine;
  prepareBreak: (request: BreakRequest) => Promise<PreparedBreak>;
}

/** What outlives a station's time on air: the published state, and the one microphone. */
export class Studio {
  state: RadioState = { onAir: false, phase: 'off', nextBreakIn: 0 };
  readonly events = createEmitter<RadioEvents>();
  readonly player: PlayerEngine;
  readonly prepareBreak: StudioOptions['prepareBreak'];
  show: Show | undefined;
  /** Raised by every start and stop: a start that is still under way finds itself overtaken. */
  turn = 0;
  /** Settles when nobody is on air any more; whoever wants to speak waits behind it. */
  airLock: Promise<unknown> = Promise.resolve();
  /** The hosts talk to the listener, so they can't talk on air. */
  inCall = false;
  /** How long the last breaks took to get ready, in milliseconds. */
  prepTimes: number[] = [];

  constructor({ player, prepareBreak }: StudioOptions) {
    this.player = player;
    this.prepareBreak = prepareBreak;
  }

  set(patch: Partial<RadioState>): void {
    this.state = { ...this.state, ...patch };
    this.events.emit('state', this.state);
  }
}

/** Nobody speaks. */
export const silent = {
  speakingHostId: undefined,
  caption: undefined,
  script: undefined,
  lineIndex: undefined,
} satisfies Partial<RadioState>;

export const noNotice = {
  notice: undefined,
  noticeLink: undefined,
} satisfies Partial<RadioState>;
