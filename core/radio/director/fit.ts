import type { PlayerEngine } from '@/core/player';
import { mentions, songNames } from '../plan/songNames';
import type { BreakLine } from '../types';
import { type BreakSlot, slotNextStarted, slotStillCurrent, slotUnchanged } from './slot';
import { type AirMode, duckLevel } from './sound';

/**
 * Whether a break, and each line of it, still fits where the player is. Without a slot it does until
 * the listener pauses the music: then the hosts are not to talk on.
 */
export class BreakFit {
  /** The next song plays under the hosts. */
  private overNext: boolean;
  private introStarts = false;
  private aboutNext = false;
  private readonly overMusic: boolean;

  constructor(
    private readonly player: PlayerEngine,
    private readonly mode: AirMode,
    private readonly slot: BreakSlot | undefined,
  ) {
    this.overNext = mode === 'over';
    this.overMusic = mode === 'over' && player.state.status === 'playing';
  }

  get holds(): boolean {
    const { player, slot } = this;
    if (!slot) return !this.overMusic || player.state.status !== 'paused';
    if (this.introStarts) return true;
    if (this.overNext) return slotNextStarted(player, slot);
    return this.aboutNext ? slotUnchanged(player, slot) : slotStillCurrent(player, slot);
  }

  /** `isHandOff`: the line leads into the next song, named or not. */
  private leadsOn({ text, fromApp }: BreakLine, isHandOff: boolean): boolean {
    if (!this.slot || fromApp) return false;
    return isHandOff || songNames(this.slot.to).some((name) => mentions(text, name));
  }

  /** The line speaks of a next song that is another one by now, or has started. */
  isOutdated(line: BreakLine, isHandOff: boolean): boolean {
    const { slot, player, mode } = this;
    if (!slot || !this.leadsOn(line, isHandOff)) return false;
    return mode === 'over' || !slotUnchanged(player, slot);
  }

  /** From here on a change of the next song ends the break. */
  speak(line: BreakLine, isHandOff: boolean): void {
    this.aboutNext = this.leadsOn(line, isHandOff);
  }

  spoken(): void {
    this.aboutNext = false;
  }

  startNext(station: Parameters<typeof duckLevel>[0]): void {
    // The player passes through several states before the next song is the current one.
    this.introStarts = true;
    void this.player.introNext(duckLevel(station));
    this.introStarts = false;
    this.overNext = true;
  }

  /** Resolves when the next song plays, or the wait for it has no point any more. */
  nextPlays(signal: AbortSignal): Promise<void> {
    return new Promise((resolve) => {
      const check = () => {
        if (this.player.state.status === 'loading' && !signal.aborted && this.holds) return;
        off();
        signal.removeEventListener('abort', check);
        resolve();
      };
      const off = this.player.on('state', check);
      signal.addEventListener('abort', check);
      check();
    });
  }
}
