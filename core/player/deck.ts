import type { Track, TrackSource } from '@/core/db';
import { createEmitter, withDoubt } from '@/core/flow';
import {
  createAudioElement,
  findStation,
  mediaErrorText,
  openFile,
  releaseElement,
  stationLostText,
  waitForMetadata,
} from './element';
import { DeviceOfflineError, PlaybackError, ServiceAwayError } from './errors';
import { type AudioGraph, type Channel, isSameOrigin, scheduleGain } from './graph';
import { playerPorts } from './ports';
import { clamp01, LevelRamp } from './ramp';
import { clearRemoteStatus, deviceOfflineText, isRemoteDeviceAvailable } from './remoteSongs';
import { StationWatch } from './stationWatch';
import type { AdapterEvents, PlayerAdapter } from './types';

const deckSources: ReadonlySet<TrackSource> = new Set([
  'local',
  'server',
  'stream',
  'subsonic',
  'device',
  'remote',
]);

/** Seeking to the very end would end the song before the listener hears where they are. */
const endMarginSeconds = 0.05;

/** Sound cut in the middle of a wave clicks. This is enough not to, and too short for a fade. */
const gateMs = 12;
/** What an element plays reaches the gate a moment after it said so. */
const arrivalMs = 40;
/** By now the gate is closed for sure. */
const closedMs = 20;

/** A song that takes longer makes sure that who has it is there. */
const doubtMs = 3000;

/** Browsers wait far longer for a server that is switched off than a listener for the next song. */
async function mustAnswer(track: Track): Promise<void> {
  const problem = await playerPorts.serviceProblem(track).catch(() => undefined);
  if (problem) throw new ServiceAwayError(problem);
}

/** One of the player's two decks: plays what has an address. */
export interface Deck extends PlayerAdapter {
  /** The song runs through the audio graph, whose buses carry volume and duck. */
  readonly routed: boolean;
  readonly gainValue: number;
}

export class AudioDeck implements Deck {
  private readonly emitter = createEmitter<AdapterEvents>();
  private readonly level = new LevelRamp(1);
  private routedEl: HTMLAudioElement | undefined;
  private directEl: HTMLAudioElement | undefined;
  private channel: Channel | undefined;
  private isClosed = false;
  /** What is done as soon as the gate is closed. */
  private closing: { timer?: ReturnType<typeof setTimeout>; seekTo?: number; pause?: true } = {};
  private el: HTMLAudioElement | undefined;
  private track: Track | undefined;
  private loading: AbortController | undefined;
  private station: StationWatch | undefined;
  routed = false;

  readonly on = this.emitter.on;

  constructor(
    readonly id: string,
    private readonly graph?: AudioGraph,
  ) {}

  get positionMs(): number {
    return (this.closing.seekTo ?? this.el?.currentTime ?? 0) * 1000;
  }

  get gainValue(): number {
    return (this.routed ? this.channel?.level.gain.value : this.el?.volume) ?? 0;
  }

  canPlay(track: Track): boolean {
    return deckSources.has(track.source);
  }

  async load(track: Track): Promise<void> {
    this.letGo();
    this.el?.pause();
    this.loading = new AbortController();
    const { signal } = this.loading;
    if (track.source === 'remote') clearRemoteStatus(track.ref);
    const address = await playerPorts.songUrl(track);
    signal.throwIfAborted();

    const throughGraph =
      !!this.graph?.supported && track.source !== 'stream' && isSameOrigin(address);
    const element = throughGraph ? this.routedElement() : this.directElement();
    releaseElement(throughGraph ? this.directEl : this.routedEl);
    this.el = element;
    this.track = track;
    this.routed = throughGraph && this.channel !== undefined;
    element.src = address;
    element.load();
    await withDoubt(waitForMetadata(element, track, signal), doubtMs, () => mustAnswer(track));
    // A song begins with its first sound.
    this.isClosed = false;
    if (this.channel) scheduleGain(this.channel.gate, 1, 1, 0);
    if (track.source === 'stream') {
      const lost = () => new Error(stationLostText(track));
      const onLost = () => this.emitter.emit('error', lost());
      this.station = new StationWatch(element, address, onLost, lost);
    }
  }

  async probe(track: Track): Promise<void> {
    if (track.source === 'remote' && !isRemoteDeviceAvailable(track.ref)) {
      throw new DeviceOfflineError(deviceOfflineText(track.ref));
    }
    if (track.source === 'stream') await findStation(await playerPorts.songUrl(track));
    if (track.source === 'local') await openFile(await playerPorts.songUrl(track), track);
  }

  async play(): Promise<void> {
    if (!this.el) throw new Error('Nothing loaded');
    if (this.routed) this.graph?.resume();
    delete this.closing.pause;
    try {
      await (this.station ?? this.el).play();
      this.open();
    } catch (error) {
      // The browser's own words are for developers, and the next song would fare no better.
      if ((error as Error).name !== 'NotAllowedError') throw error;
      throw new PlaybackError(
        'The browser paused the music until you press play.',
        'needs-gesture',
      );
    }
  }

  pause(): void {
    this.station?.stop();
    this.closing.pause = true;
    this.close();
  }

  seek(ms: number): void {
    const seconds = this.el?.duration ?? Number.NaN;
    if (!this.el || !Number.isFinite(seconds)) return;
    this.closing.seekTo = Math.max(0, Math.min(ms / 1000, seconds - endMarginSeconds));
    this.close();
  }

  private close(): void {
    if (this.el?.paused !== false || !this.routed || !this.channel) {
      this.afterClosing();
      return;
    }
    this.moveGate(true);
    this.closing.timer ??= setTimeout(() => this.afterClosing(), closedMs);
  }

  private afterClosing(): void {
    const { el } = this;
    const { timer, seekTo, pause } = this.closing;
    clearTimeout(timer);
    this.closing = {};
    if (!el) return;
    if (seekTo !== undefined) el.currentTime = seekTo;
    if (pause || el.paused) el.pause();
    else if (el.seeking) el.addEventListener('seeked', () => this.open(), { once: true });
    else this.open();
  }

  private open(): void {
    if (!this.closing.timer) this.moveGate(false);
  }

  private moveGate(closed: boolean): void {
    if (this.isClosed === closed || !this.channel) return;
    this.isClosed = closed;
    const { gate } = this.channel;
    if (closed) scheduleGain(gate, 1, 0, gateMs);
    else scheduleGain(gate, 0, 1, gateMs, arrivalMs);
  }

  private letGo(): void {
    this.station?.stop();
    this.station = undefined;
    this.loading?.abort();
    clearTimeout(this.closing.timer);
    this.closing = {};
  }

  volume(level: number): void {
    this.level.set(level);
    if (this.routed && this.channel) {
      scheduleGain(this.channel.level, this.level.value, this.level.value, 0);
      if (this.el) this.el.volume = 1;
    } else if (this.el) {
      this.el.volume = clamp01(level);
    }
  }

  rampVolume(level: number, ms: number): void {
    if (!this.routed || !this.channel) {
      this.volume(level);
      return;
    }
    // Not every browser tells where a ramp of its own stands.
    scheduleGain(this.channel.level, this.level.rampTo(level, ms), this.level.target, ms);
  }

  unload(): void {
    this.letGo();
    releaseElement(this.routedEl);
    releaseElement(this.directEl);
    this.el = undefined;
    this.track = undefined;
    this.routed = false;
  }

  private routedElement(): HTMLAudioElement {
    this.routedEl ??= this.listenTo(createAudioElement());
    this.channel ??= this.graph?.route(this.routedEl, 'music');
    return this.routedEl;
  }

  private directElement(): HTMLAudioElement {
    this.directEl ??= this.listenTo(createAudioElement());
    return this.directEl;
  }

  private listenTo(element: HTMLAudioElement): HTMLAudioElement {
    const listen = (type: string, tell: () => void) =>
      element.addEventListener(type, () => {
        if (element === this.el) tell();
      });
    const tellTime = () => {
      const seconds = element.duration;
      // The listener is somewhere else already.
      if (this.closing.seekTo !== undefined) return;
      this.emitter.emit('time', {
        positionMs: element.currentTime * 1000,
        durationMs:
          Number.isFinite(seconds) && seconds > 0 ? seconds * 1000 : (this.track?.durationMs ?? 0),
      });
    };
    listen('timeupdate', tellTime);
    listen('durationchange', tellTime);
    // Both arrive late: by then the opposite may have been asked for.
    listen('play', () => {
      if (element.paused) return;
      this.open();
      this.emitter.emit('play');
    });
    listen('pause', () => element.paused && !element.ended && this.emitter.emit('pause'));
    listen('ended', () => {
      if (!this.station?.brokeOff()) this.emitter.emit('ended');
    });
    listen('error', () => {
      if (!element.hasAttribute('src') || this.station?.brokeOff()) return;
      this.emitter.emit('error', new Error(mediaErrorText(element.error, this.track)));
    });
    return element;
  }
}
