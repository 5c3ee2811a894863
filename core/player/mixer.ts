/*
 * Turns changes of volume, mute, duck and crossfade into commands for the outputs that are
 * playing. A change first moves a LevelRamp, which knows its value, target and time left; then
 * syncGraph schedules the shared gains and push tells the outputs. That order matters, as both
 * read the ramps. Since the state lies in the ramps and not in the outputs, one that is attached
 * in the middle of a change can join it where it stands.
 */
import type { Deck } from './deck';
import { type AudioGraph, scheduleGain } from './graph';
import { clamp01, LevelRamp } from './ramp';
import type { PlayerAdapter } from './types';

const tickMs = 30;

/**
 * Goes by the presence of the field, not its value: a deck that is not routed through the graph is
 * still a deck, and is moved in steps.
 */
const isDeck = (adapter: PlayerAdapter): adapter is Deck => 'routed' in adapter;

/**
 * Keeps every level, and brings each output to volume × duck × its own level: through the graph's
 * gains where the sound passes them, with the output's own ramps where it has some, else in steps.
 */
export class Mixer {
  volume = 0.85;
  muted = false;
  private readonly master = new LevelRamp(this.volume);
  private readonly duck = new LevelRamp(1);
  private readonly own = new Map<PlayerAdapter, LevelRamp>();
  private readonly live = new Set<PlayerAdapter>();
  private ticker: ReturnType<typeof setInterval> | undefined;

  /**
   * The graph makes its context late, and until then there are no gains to set; this brings new
   * ones to the levels reached meanwhile.
   */
  constructor(private readonly graph?: AudioGraph) {
    if (graph) graph.onCreate = () => this.syncGraph();
  }

  attach(adapter: PlayerAdapter): void {
    this.live.add(adapter);
    this.syncGraph();
    this.push(adapter, 0);
  }

  /**
   * Its own level stays in the map, so an output attached again resumes from there unless setDeck
   * is called.
   */
  detach(adapter: PlayerAdapter): void {
    this.live.delete(adapter);
  }

  setVolume(level: number, muted = this.muted, ms = 120): void {
    this.volume = clamp01(level);
    this.muted = muted;
    // Muting moves only the ramp; `volume` keeps the listener's level for when the sound comes
    // back.
    this.master.rampTo(muted ? 0 : this.volume, ms);
    this.syncGraph();
    this.pushAll(ms);
  }

  setDuck(level: number, ms: number): void {
    this.duck.rampTo(level, ms);
    this.syncGraph();
    this.pushAll(ms);
  }

  /** Moves one output's own level, for crossfades. */
  rampDeck(adapter: PlayerAdapter, level: number, ms: number): void {
    this.levelOf(adapter).rampTo(level, ms);
    this.push(adapter, ms);
  }

  setDeck(adapter: PlayerAdapter, level: number): void {
    this.levelOf(adapter).set(level);
    this.push(adapter, 0);
  }

  levels(adapter?: PlayerAdapter): Record<string, unknown> {
    const deck = adapter && isDeck(adapter) ? adapter : undefined;
    return {
      context: this.graph?.state ?? 'none',
      master: this.graph?.master?.gain.value,
      music: this.graph?.bus('music')?.gain.value,
      voice: this.graph?.bus('voice')?.gain.value,
      volume: this.volume,
      muted: this.muted,
      duck: Number(this.duck.value.toFixed(3)),
      duckTarget: this.duck.target,
      deck: deck?.gainValue,
      routed: deck?.routed ?? false,
    };
  }

  private levelOf(adapter: PlayerAdapter): LevelRamp {
    const level = this.own.get(adapter) ?? new LevelRamp(1);
    this.own.set(adapter, level);
    return level;
  }

  private ramps(adapter: PlayerAdapter): LevelRamp[] {
    return [this.master, this.duck, this.levelOf(adapter)];
  }

  /**
   * The duck goes to the music bus alone, so the voice that speaks over the music keeps its level.
   */
  private syncGraph(): void {
    for (const [gain, ramp] of [
      [this.graph?.master, this.master],
      [this.graph?.bus('music'), this.duck],
    ] as const) {
      if (gain) scheduleGain(gain, ramp.value, ramp.target, ramp.remainingMs);
    }
  }

  private pushAll(ms: number): void {
    for (const adapter of this.live) this.push(adapter, ms);
  }

  private push(adapter: PlayerAdapter, ms: number): void {
    const own = this.levelOf(adapter);
    const ramps = this.ramps(adapter);
    const output = ramps.reduce((product, ramp) => product * ramp.value, 1);
    // The graph's gains already apply volume and duck to a routed deck; sending the whole product
    // would apply them twice.
    if (isDeck(adapter) && adapter.routed) {
      // A fade that is under way goes on, whatever else changes meanwhile.
      if (own.ramping) adapter.rampVolume?.(own.target, own.remainingMs);
      else adapter.volume(own.value);
    } else if (!isDeck(adapter) && adapter.rampVolume) {
      // With no time given the output is first put at the present level, then sent on for as long
      // as the slowest ramp still needs.
      if (ms <= 0) adapter.volume(output);
      const left = ms > 0 ? ms : Math.max(...ramps.map((ramp) => ramp.remainingMs));
      if (left > 0) {
        adapter.rampVolume(
          ramps.reduce((product, ramp) => product * ramp.target, 1),
          left,
        );
      }
    } else {
      adapter.volume(output);
      // Also for a song that starts while the music is still coming back from a break.
      if (ramps.some((ramp) => ramp.ramping))
        this.ticker ??= setInterval(() => this.tick(), tickMs);
    }
  }

  private tick(): void {
    const stepped = [...this.live].filter((a) => (isDeck(a) ? !a.routed : !a.rampVolume));
    if (!stepped.some((a) => this.ramps(a).some((ramp) => ramp.ramping))) {
      clearInterval(this.ticker);
      this.ticker = undefined;
    }
    // Also done on the pass that stops the ticker, or the outputs would stay a step short of their
    // target.
    for (const adapter of stepped) this.push(adapter, 0);
  }
}
