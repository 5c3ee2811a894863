/*
 * Supplies the player's tests with songs, with outputs that keep their state in plain fields, and
 * with a real engine on two such decks. A test fills `faults`, `playFaults` or `gates` before the
 * step they should affect, and reads the fields afterwards. What a real output would report by
 * itself, the test sets off by calling methods such as `at` or `end`. `testPlayer` also collects
 * the engine's events as lines of text, so that their order can be compared.
 */
import type { Track } from '@/core/db';
import { createEmitter } from '@/core/flow';
import type { Deck } from './deck';
import { PlayerEngine } from './engine';
import type { AdapterEvents, PlayerAdapter } from './types';

/**
 * Two calls with the same id give two separate objects, which tests use for copies of one song.
 */
export const song = (id: string, more: Partial<Track> = {}): Track => ({
  id,
  source: 'local',
  ref: id,
  title: id,
  artist: '',
  album: '',
  durationMs: 200_000,
  playCount: 0,
  createdAt: 0,
  updatedAt: 0,
  addedAt: 0,
  ...more,
});

/**
 * One song for each character: "ab" gives the songs a and b, both with the fields of `more`.
 */
export const songs = (ids: string, more: Partial<Track> = {}): Track[] =>
  [...ids].map((id) => song(id, more));

/** Plays without sound. `faults` names the songs that fail, and how; `gates` holds loads back. */
export class FakeOutput implements PlayerAdapter {
  private readonly events = createEmitter<AdapterEvents>();
  readonly on = this.events.on;
  readonly faults = new Map<string, Error>();
  /**
   * Strikes in `play`, when the song is loaded already; `faults` strikes in `load`.
   */
  readonly playFaults = new Map<string, Error>();
  readonly gates = new Map<string, Promise<void>>();
  readonly loads: string[] = [];
  track: Track | undefined;
  playing = false;
  position = 0;
  level = 1;

  constructor(
    readonly id: string,
    private readonly sources: Track['source'][],
  ) {}

  canPlay(track: Track): boolean {
    return this.sources.includes(track.source);
  }
  async load(track: Track): Promise<void> {
    // `push` returns the new length, which serves as this load's number. If a second load begins
    // during the wait, the length is 2 and the first, with number 1, gives up.
    const turn = this.loads.push(track.id);
    // Waits a moment even for a song without a gate, so no load finishes at once.
    await this.gates.get(track.id);
    if (turn < this.loads.length) throw new Error('Another song was asked for');
    const fault = this.faults.get(track.id);
    if (fault) throw fault;
    // Reached only by a load that succeeds; a failed one leaves the earlier song and position in
    // place.
    this.track = track;
    this.position = 0;
  }
  async play(): Promise<void> {
    const fault = this.track && this.playFaults.get(this.track.id);
    if (fault) throw fault;
    // With nothing loaded this resolves all the same, but stays silent.
    this.playing = this.track !== undefined;
  }
  pause(): void {
    this.playing = false;
  }
  seek(ms: number): void {
    this.position = ms;
  }
  volume(level: number): void {
    this.level = level;
  }
  unload(): void {
    this.track = undefined;
    this.playing = false;
  }
  /** The song reaches a place, or its end. */
  at(positionMs: number, durationMs = this.track?.durationMs ?? 0): void {
    // Set before the event, so a listener that reads the field sees the same place as the payload.
    this.position = positionMs;
    this.events.emit('time', { positionMs, durationMs });
  }
  end(): void {
    // Already silent when the event goes out; a start made by a listener is therefore not undone
    // here.
    this.playing = false;
    this.events.emit('ended');
  }
  /** Started from outside, as in a service's own app. */
  startItself(): void {
    this.playing = true;
    this.events.emit('play');
  }
  fail(error: Error): void {
    this.events.emit('error', error);
  }
}

class FakeDeck extends FakeOutput implements Deck {
  readonly routed = false;
  get gainValue(): number {
    return this.level;
  }
}

/** A player on silent decks, with what it told in the order it told it. */
export function testPlayer() {
  // YouTube is missing on purpose of the tests: those that need it register an output of their
  // own.
  const sources: Track['source'][] = ['local', 'server', 'stream', 'remote', 'subsonic'];
  const decks = [new FakeDeck('audio-a', sources), new FakeDeck('audio-b', sources)] as const;
  const player = new PlayerEngine({ graph: null, decks, persist: false });
  const heard: string[] = [];
  for (const event of ['trackstart', 'trackend', 'nearend'] as const) {
    player.on(event, (track) => heard.push(`${event} ${track.id}`));
  }
  player.on('userskip', ({ track }) => heard.push(`userskip ${track.id}`));
  player.on('breakskip', () => heard.push('breakskip'));
  player.on('skipped', ({ track, reason }) => heard.push(`skipped ${track.id}: ${reason}`));
  player.on('leftout', ({ count, reason }) => heard.push(`leftout ${count}: ${reason}`));
  player.on('error', (error) => heard.push(`error: ${error.message}`));
  return { player, decks, heard, sounding: () => decks.filter((deck) => deck.playing) };
}
