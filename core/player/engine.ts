import type { Track } from '@/core/db';
import { advance, endPaused, introNext, next, stopAll } from './advance';
import { failStart } from './failures';
import { awaitStation } from './lostStation';
import { setOnScreen, setVideoHidden } from './offScreen';
import { pause } from './pause';
import { Playback, type PlayerOptions, type Reactions } from './playback';
import {
  appendToQueue,
  clearUpcomingItems,
  insertAfterCurrent,
  makeQueue,
  moveQueueItem,
  type PlayQueue,
  prevIndex,
  removeQueueIds,
  removeQueueItem,
  shuffleQueue,
  unshuffleQueue,
  updateQueued,
} from './queue';
import { defaultPrefs, loadResume, readPrefs } from './saved';
import { playStandby } from './standby';
import { asCurrent, markStarted, play, startTrack } from './starts';
import { leaveOut } from './takeOut';
import { onTime } from './timeline';
import type {
  HoldJob,
  HoldLimits,
  LoadOptions,
  PlayerAdapter,
  PlayerEvents,
  PlayerState,
  RepeatMode,
  VoiceClip,
} from './types';
import { mustWait } from './waiting';

/** "previous" restarts a song that has played for longer than this. */
const restartMs = 3000;
const maxCrossfadeMs = 12_000;
/** From the listener's first click, which allows sound, to the moment its response stands. */
const settleMs = 500;
const nextRepeat: Record<RepeatMode, RepeatMode> = { off: 'all', all: 'one', one: 'off' };

/** The song that an adapter's news are about: none while the current one still loads. */
const loadedTrack = ({ state: { track }, loadedId }: Playback): Track | undefined =>
  track?.id === loadedId ? track : undefined;

const reactions: Reactions = {
  adapter: {
    time: onTime,
    ended: (p) => {
      if (!loadedTrack(p)) return;
      // A service's own player may tell of its song's end as of a pause.
      if (p.state.status === 'paused' && p.active === p.deck) {
        void endPaused(p);
        return;
      }
      playStandby(p);
      void advance(p, true);
    },
    // Resumed and paused from outside: by a headset, or in the service's own app.
    play: (p) => {
      const track = loadedTrack(p);
      if (!track || p.state.status !== 'paused' || p.isStarting) return;
      if (mustWait(p, track)) {
        p.active?.pause();
        return;
      }
      p.graph?.resume();
      p.publish({ status: 'playing' });
      markStarted(p, track);
      p.notify(true);
    },
    pause: (p) => {
      if (p.state.status !== 'playing') return;
      p.finishFade();
      p.publish({ status: 'paused' });
      p.notify(false);
    },
    error: (p, error) => {
      const track = loadedTrack(p);
      // A start in progress, and a song that failed already, are taken care of.
      if (!track || p.isStarting) return;
      // Nobody listens, so nothing else starts; the next "play" loads the song anew.
      if (p.state.status === 'paused') p.mustReload();
      else {
        failStart(p, track, error, true);
        void awaitStation(p, track);
      }
    },
  },
  passOver: (p) => void advance(p, false),
  voicePaused: pause,
};

/** The one player: its queue, and all that callers can ask of it. */
export class PlayerEngine {
  private readonly p: Playback;

  constructor(options: PlayerOptions = {}) {
    this.p = new Playback(options, reactions);
    if (typeof window !== 'undefined') this.bindPlatform();
  }

  get state(): PlayerState {
    return this.p.state;
  }

  /** Grows by one whenever another song starts or the music ends. */
  get playbackVisit(): number {
    return this.p.visit;
  }

  /** What plays next if nobody intervenes. */
  get followingTrack(): Track | undefined {
    return this.p.queue.items[this.p.following(true)];
  }

  get crossfade(): number {
    return this.p.crossfadeMs;
  }

  on<Event extends keyof PlayerEvents>(
    event: Event,
    handler: (payload: PlayerEvents[Event]) => void,
  ): () => void {
    return this.p.events.on(event, handler);
  }

  /** Services are asked before the decks, in the order of their registration. */
  registerAdapter(adapter: PlayerAdapter): void {
    if (!this.p.services.includes(adapter)) this.p.services.push(adapter);
  }

  /** Resolves when the song is ready, paused. */
  load(tracks: readonly Track[], startIndex = 0, options: LoadOptions = {}): Promise<void> {
    return this.replaceQueue(tracks, startIndex, options, false);
  }

  playQueue(tracks: readonly Track[], startIndex = 0, options: LoadOptions = {}): Promise<void> {
    return this.replaceQueue(tracks, startIndex, options, true);
  }

  play(): Promise<void> {
    return play(this.p);
  }

  pause(): void {
    pause(this.p);
  }

  /** Pauses, and takes the phone's notification away. */
  stop(): void {
    pause(this.p);
    this.p.notify(false, { dismiss: true });
  }

  /** For a sign-out: what played is not kept. */
  forget(): void {
    this.p.saver.stop();
    this.stop();
  }

  async toggle(): Promise<void> {
    if (this.state.status === 'playing') this.pause();
    else await this.play();
  }

  next(): Promise<void> {
    return next(this.p);
  }

  async prev(): Promise<void> {
    const { positionMs, live, repeat } = this.state;
    const { items, index } = this.p.queue;
    if (!items.length) return;
    // While the hosts talk, the last song has ended: from where it stands it would stay silent.
    if (this.p.holds.between) await this.start(index);
    else if (positionMs > restartMs && !live) this.seek(0);
    else await this.start(prevIndex(items.length, index, repeat));
  }

  async jumpTo(index: number): Promise<void> {
    if (!this.p.queue.items[index]) return;
    this.p.holds.clear();
    await this.start(index);
  }

  seek(ms: number): void {
    const { live, durationMs, track } = this.state;
    if (live || !track) return;
    const positionMs = Math.max(0, durationMs > 0 ? Math.min(ms, durationMs) : ms);
    if (this.p.loadedId === track.id) this.p.active?.seek(positionMs);
    this.p.publish({ positionMs });
    this.p.reportPosition(true);
    this.p.notify(this.state.status === 'playing');
    this.p.saver.soon();
  }

  seekBy(deltaMs: number): void {
    this.seek(this.state.positionMs + deltaMs);
  }

  /** A level above 0 also unmutes. */
  setVolume(level: number): void {
    this.applyVolume(level, level > 0 ? false : this.state.muted);
  }

  setMuted(muted: boolean): void {
    this.applyVolume(this.state.volume || 0.5, muted);
  }

  /** Lowers the music, not the hosts. */
  duck(level: number, ms = 400): void {
    this.p.duck(level, ms);
  }

  unduck(ms = 600): void {
    this.p.duck(1, ms);
  }

  /** Resolves when the clip has ended or was stopped. */
  playVoice(clip: VoiceClip, onEnded?: () => void): Promise<void> {
    this.p.holds.activity();
    return this.p.voices.voice.play(clip, onEnded);
  }

  playSting(clip: VoiceClip): Promise<void> {
    this.p.holds.activity();
    return this.p.voices.sting.play(clip);
  }

  stopVoice(): void {
    this.p.stopVoice();
  }

  /** Whether keys outside the page work; during a call they would start the music. */
  setMediaKeys(work: boolean): void {
    this.p.nowPlaying.hasKeys = work;
  }

  /** Queues a break that airs when the current song ends, before the next one starts. */
  holdAfterCurrent(job: HoldJob, limits?: HoldLimits): void {
    this.p.holds.add(job, limits);
  }

  /** Starts the next song, quietly, under the break that airs. */
  async introNext(level = 0.18): Promise<void> {
    introNext(this.p, level);
  }

  /** Tells the watchdog that a silent break still works. */
  markActivity(): void {
    this.p.holds.activity();
  }

  /** Resolves when `followingTrack` is known to be fit to play, or after `ms`. */
  aheadReady(ms = 4000): Promise<void> {
    return this.p.ahead.ready(ms);
  }

  /** Which songs play only while they can be seen. */
  setScreenOnly(rule?: (track: Track) => boolean): void {
    this.p.screen.only = rule;
  }

  setOnScreen(visible: boolean): void {
    setOnScreen(this.p, visible);
  }

  setVideoHidden(hidden: boolean): void {
    setVideoHidden(this.p, hidden);
  }

  setShuffle(on: boolean): void {
    this.p.setQueue(on ? shuffleQueue(this.p.queue) : unshuffleQueue(this.p.queue));
    this.p.saver.prefs();
  }

  toggleShuffle(): void {
    this.setShuffle(!this.state.shuffle);
  }

  setRepeat(repeat: RepeatMode): void {
    this.p.publish({ repeat });
    this.p.saver.prefs();
  }

  cycleRepeat(): void {
    this.setRepeat(nextRepeat[this.state.repeat]);
  }

  setCrossfade(ms: number): void {
    this.p.crossfadeMs = Math.max(0, Math.min(ms, maxCrossfadeMs));
    this.p.saver.prefs();
  }

  playNext(tracks: readonly Track[]): Promise<void> {
    return this.add(insertAfterCurrent(this.p.queue, tracks));
  }

  addToQueue(tracks: readonly Track[]): Promise<void> {
    return this.add(appendToQueue(this.p.queue, tracks));
  }

  /** Any but the current one. */
  removeFromQueue(index: number): void {
    if (index !== this.p.queue.index) this.p.setQueue(removeQueueItem(this.p.queue, index));
  }

  moveInQueue(from: number, to: number): void {
    this.p.setQueue(moveQueueItem(this.p.queue, from, to));
  }

  clearUpcoming(): void {
    this.p.setQueue(clearUpcomingItems(this.p.queue));
  }

  /** Takes upcoming songs out, with one piece of news for the listener; returns how many. */
  leaveOut(matches: (track: Track) => boolean, reason: string): number {
    return leaveOut(this.p, matches, reason);
  }

  /** For songs that leave the library. */
  async removeTracks(trackIds: readonly string[]): Promise<void> {
    const { p } = this;
    const ids = new Set(trackIds);
    const { track, status } = this.state;
    const queue = removeQueueIds(p.queue, ids);
    if (!track || !ids.has(track.id)) {
      p.setQueue(queue);
      return;
    }
    if (p.active) p.release(p.active);
    p.queue = queue;
    if (queue.items.length) {
      await startTrack(p, queue.index, { autoplay: status === 'playing' });
    } else stopAll(p);
  }

  /** For songs whose record changed. */
  updateTracks(tracks: readonly Track[]): void {
    const queue = updateQueued(this.p.queue, tracks);
    if (queue === this.p.queue) return;
    const { track, status } = this.state;
    this.p.setQueue(queue);
    const hasNewCover = this.state.track?.artworkId !== track?.artworkId;
    if (hasNewCover && status === 'playing') this.p.notify(true);
  }

  /** For diagnostics. */
  levels(): Record<string, unknown> {
    return {
      ...this.p.mixer.levels(this.p.active),
      voicePlaying: this.p.voices.voice.playing,
      holding: this.state.holding,
    };
  }

  /** Brings back the preferences and, paused, the queue of the last time. */
  async restore(): Promise<void> {
    const { p } = this;
    const isEmpty = () => !p.queue.items.length;
    const prefs = await readPrefs().catch(() => defaultPrefs);
    p.mixer.setVolume(prefs.volume, prefs.muted, 0);
    p.crossfadeMs = prefs.crossfadeMs;
    // An empty unshuffled order keeps shuffle on through what is added now.
    if (prefs.shuffle && isEmpty()) p.queue = { ...p.queue, original: [] };
    const { volume, muted } = p.mixer;
    p.showQueue(p.queue, { volume, muted, repeat: prefs.repeat });

    const resume = isEmpty() ? await loadResume().catch(() => undefined) : undefined;
    if (resume && isEmpty()) {
      const { positionMs, original, ...queue } = resume;
      p.showQueue(
        { ...queue, ...(this.state.shuffle && original && { original }) },
        { status: 'paused', ...asCurrent(queue.items[queue.index], positionMs) },
      );
      p.notify(false, { webOnly: true });
    }
    p.saver.start();
  }

  private start(index: number): Promise<void> {
    return startTrack(this.p, index, { autoplay: true });
  }

  private async replaceQueue(
    tracks: readonly Track[],
    startIndex: number,
    { keepOrder = false, source }: LoadOptions,
    autoplay: boolean,
  ): Promise<void> {
    const { p } = this;
    const { shuffle } = this.state;
    p.saver.start();
    p.holds.clear();
    p.queue = makeQueue(tracks, startIndex, shuffle && !keepOrder);
    if (shuffle) p.queue.original ??= p.queue.items;
    p.publish({ source });
    if (tracks.length) await startTrack(p, p.queue.index, { autoplay });
    else stopAll(p);
  }

  private async add(queue: PlayQueue): Promise<void> {
    const begins = !this.p.queue.items.length && queue.items.length > 0;
    if (begins) this.p.saver.start();
    this.p.setQueue(queue);
    if (begins) await this.start(0);
  }

  private applyVolume(level: number, mute: boolean): void {
    this.p.mixer.setVolume(level, mute);
    const { volume, muted } = this.p.mixer;
    this.p.publish({ volume, muted });
    this.p.saver.prefs();
  }

  private bindPlatform(): void {
    this.p.nowPlaying.bind(this);
    const save = () => this.p.saver.leaving();
    document.addEventListener('visibilitychange', () => document.hidden && save());
    window.addEventListener('pagehide', save);
    const prepare = ({ target }: Event) => {
      // Making it takes longer than the pause between two keys.
      if (target instanceof HTMLInputElement) return;
      window.removeEventListener('click', prepare, true);
      setTimeout(() => this.p.graph?.prepare(), settleMs);
    };
    window.addEventListener('click', prepare, true);
  }
}
