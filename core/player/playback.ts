import type { Track } from '@/core/db';
import { createEmitter } from '@/core/flow';
import { LookAhead } from './ahead';
import { AudioDeck, type Deck } from './deck';
import { AudioGraph } from './graph';
import { BreakHolds } from './holds';
import { Mixer } from './mixer';
import { NowPlaying, type NowPlayingReport } from './nowPlaying';
import { emptyQueue, nextIndex, type PlayQueue } from './queue';
import { defaultPrefs } from './saved';
import { Saver } from './saver';
import type { Standby } from './standby';
import type { AdapterEvents, PlayerAdapter, PlayerEvents, PlayerState } from './types';
import { VoiceChannel } from './voiceChannel';

export interface PlayerOptions {
  /** Null: plain audio elements only. */
  graph?: AudioGraph | null;
  decks?: readonly [Deck, Deck];
  /** Keep queue and preferences across restarts. */
  persist?: boolean;
  holdIdleTimeoutMs?: number;
}

/** Where events lead. Handed in, since what they lead to stands on this file. */
export interface Reactions {
  adapter: {
    [Event in keyof AdapterEvents]: (p: Playback, payload: AdapterEvents[Event]) => void;
  };
  /** Goes on past a song that failed. */
  passOver(p: Playback): void;
  /** The device stopped the hosts in the middle of a word. */
  voicePaused(p: Playback): void;
}

interface ScreenRules {
  /** Which songs play only while they can be seen. */
  only?: (track: Track) => boolean;
  off: boolean;
  videoHidden: boolean;
  /** The song that waits to be seen, and since when. */
  held?: { id: string; at: number };
}

const positionReportMs = 4000;
const fadeSettleMs = 100;
const inWindow = typeof window !== 'undefined';

/**
 * What the player's files share: the queue, the state, the outputs, and the marks by which a slow
 * step finds out that it was overtaken.
 */
export class Playback {
  state: PlayerState = {
    status: 'idle',
    index: -1,
    queue: [],
    positionMs: 0,
    durationMs: 0,
    shuffle: defaultPrefs.shuffle,
    repeat: defaultPrefs.repeat,
    volume: defaultPrefs.volume,
    muted: defaultPrefs.muted,
    holding: false,
    ducked: false,
    live: false,
  };
  queue: PlayQueue = emptyQueue;
  readonly events = createEmitter<PlayerEvents>();

  readonly graph: AudioGraph | undefined;
  readonly mixer: Mixer;
  readonly decks: readonly [Deck, Deck];
  /** The deck that serves deck songs now; the other one takes part in crossfades. */
  deck: Deck;
  readonly services: PlayerAdapter[] = [];
  /** Plays the current song. */
  active: PlayerAdapter | undefined;
  standby: Standby | undefined;
  private readonly wired = new Set<PlayerAdapter>();

  /** Raised by all that replaces the current song; a slow step that finds it changed gives up. */
  token = 0;
  private startingToken = 0;
  /** Raised once by every song start, end of queue and full stop. */
  visit = 0;
  loadedId: string | undefined;
  startedId: string | undefined;
  nearendFired = false;
  passOverTimer: ReturnType<typeof setTimeout> | undefined;
  errorsInRow = 0;
  failedStarts = 0;

  /** How often someone changed the level of the music. */
  duckings = 0;
  crossfadeMs = defaultPrefs.crossfadeMs;
  /** A crossfade from its first step on; the object tells one from the next. */
  fade: { loading: boolean; timer?: ReturnType<typeof setTimeout> } | undefined;
  /** The visit whose song has had its try at a crossfade. */
  fadeTriedFor = 0;

  readonly screen: ScreenRules = { off: false, videoHidden: false };
  /** The wait for a radio station that broke off; another object, or none, ends it. */
  lostStation: object | undefined;
  stationBackAt = 0;
  readonly holds: BreakHolds;
  readonly voices: Record<'voice' | 'sting', VoiceChannel>;
  readonly ahead = new LookAhead();
  readonly saver: Saver;
  readonly nowPlaying = new NowPlaying();
  private reportedAt = 0;

  constructor(
    options: PlayerOptions,
    readonly reactions: Reactions,
  ) {
    const graph = options.graph === undefined && inWindow ? new AudioGraph() : options.graph;
    this.graph = graph ?? undefined;
    if (this.graph) this.graph.isBusy = () => this.isSounding;
    this.mixer = new Mixer(this.graph);
    this.decks = options.decks ?? [
      new AudioDeck('audio-a', this.graph),
      new AudioDeck('audio-b', this.graph),
    ];
    this.deck = this.decks[0];
    this.holds = new BreakHolds({
      ...(options.holdIdleTimeoutMs && { idleTimeoutMs: options.holdIdleTimeoutMs }),
      voiceBusy: () => this.voices.voice.playing,
      stopVoice: () => this.stopVoice(),
      onChange: (holding) => this.publish({ holding }),
    });
    const channel = () =>
      new VoiceChannel({
        ...(this.graph && { graph: this.graph }),
        onActivity: () => this.holds.activity(),
        onPausedByDevice: () => this.reactions.voicePaused(this),
        level: () => (this.mixer.muted ? 0 : this.mixer.volume),
      });
    this.voices = { voice: channel(), sting: channel() };
    this.saver = new Saver(options.persist ?? inWindow, {
      prefs: () => ({
        volume: this.mixer.volume,
        muted: this.mixer.muted,
        shuffle: this.state.shuffle,
        repeat: this.state.repeat,
        crossfadeMs: this.crossfadeMs,
      }),
      place: () => [this.queue, this.state.positionMs],
    });
  }

  /** Another song becomes the current one, or none does. `loaded`: it is ready to play. */
  turnTo(loaded?: Track): void {
    this.token++;
    this.visit++;
    this.loadedId = loaded?.id;
    this.startedId = undefined;
    this.nearendFired = false;
  }

  /** The next "play" loads the current song anew. */
  mustReload(): void {
    this.loadedId = undefined;
  }

  /** A start in progress handles the adapter's errors itself. */
  get isStarting(): boolean {
    return this.startingToken === this.token;
  }

  async whileStarting(steps: () => Promise<void>): Promise<void> {
    const { token } = this;
    this.startingToken = token;
    try {
      await steps();
    } finally {
      if (this.startingToken === token) this.startingToken = 0;
    }
  }

  publish(change: Partial<PlayerState>): void {
    this.state = { ...this.state, ...change };
    this.events.emit('state', this.state);
  }

  /** Replaces the queue, tells everyone and has it kept. */
  setQueue(queue: PlayQueue, change: Partial<PlayerState> = {}): void {
    this.showQueue(queue, change);
    this.saver.soon();
  }

  showQueue(queue: PlayQueue, change: Partial<PlayerState> = {}): void {
    this.queue = queue;
    const { items, index, original } = queue;
    this.publish({
      queue: items,
      index,
      track: items[index],
      shuffle: original !== undefined,
      ...change,
    });
  }

  private get isSounding(): boolean {
    const { status, holding } = this.state;
    const { voice, sting } = this.voices;
    return (
      status === 'playing' || status === 'loading' || holding || voice.playing || sting.playing
    );
  }

  /** Shows the current song on the displays outside the page. */
  notify(playing: boolean, more: NowPlayingReport = {}): void {
    const { track, positionMs, live, waiting } = this.state;
    void this.nowPlaying.publish(track, playing, {
      positionMs,
      live,
      canPrev: this.queue.items.length > 0,
      canNext: this.following(false) >= 0 || this.holds.pending,
      ...(waiting && waiting !== 'resume' && { note: waitingNotes[waiting] }),
      ...more,
    });
  }

  /** `now`: the position jumped, so the displays must not go on counting from the old one. */
  reportPosition(now = false): void {
    if (!now && Date.now() - this.reportedAt <= positionReportMs) return;
    this.reportedAt = Date.now();
    const { positionMs, durationMs, live } = this.state;
    this.nowPlaying.position(positionMs, durationMs, live);
  }

  /** `auto`: as when the song ends by itself. */
  following(auto: boolean): number {
    return nextIndex(this.queue.items.length, this.queue.index, this.state.repeat, auto);
  }

  adapterFor(track: Track): PlayerAdapter | undefined {
    return [...this.services, this.deck].find((adapter) => adapter.canPlay(track));
  }

  /** Listens to an adapter, from its first use on and whenever it is the one in use. */
  wire(adapter: PlayerAdapter): void {
    if (this.wired.has(adapter)) return;
    this.wired.add(adapter);
    const listen = <Event extends keyof AdapterEvents>(event: Event) =>
      adapter.on(event, (payload) => {
        if (this.active === adapter) this.reactions.adapter[event](this, payload);
      });
    listen('time');
    listen('play');
    listen('pause');
    listen('ended');
    listen('error');
  }

  release(adapter: PlayerAdapter): void {
    adapter.pause();
    adapter.unload?.();
    this.mixer.detach(adapter);
  }

  /** Ends a crossfade at once: only the deck in use goes on, at its full level. */
  finishFade(): void {
    if (!this.fade) return;
    clearTimeout(this.fade.timer);
    if (this.fade.loading) this.fadeTriedFor = 0;
    this.fade = undefined;
    for (const deck of this.decks) {
      if (deck === this.active) {
        this.mixer.rampDeck(deck, 1, fadeSettleMs);
      } else {
        this.release(deck);
        this.mixer.setDeck(deck, 1);
      }
    }
  }

  duck(level: number, ms: number): void {
    this.duckings++;
    this.mixer.setDuck(level, ms);
    this.publish({ ducked: level < 1 });
  }

  stopVoice(): void {
    this.voices.voice.stop();
    this.voices.sting.stop();
  }
}

const waitingNotes = {
  screen: 'Waiting: YouTube plays while Tembrel is open',
  video: 'Waiting: YouTube plays when you show the video',
};
