import { readYesNo } from '@/core/radio';
import type { ToolCallRecord } from '../types';

const chained =
  /\b(?:and|then|also|plus)\b(?: (?:also|then|please))? (?:remind|add|put|move|delete|remove|cancel|remember|mark|tick|book|schedule|play|change|accept|decline|tell|set)\b/i;

/** "Add milk and remind me tomorrow": one finished step is not all that was asked. */
const asksForMore = (said: string): boolean => chained.test(said);

/**
 * Ends a turn as soon as its tools have done what was asked, without one more request to the brain:
 * either the app tells the outcome itself, or the host has a sentence ready.
 */
export class StopRule {
  private seen = 0;
  private finished = 0;

  constructor(
    private readonly said: string,
    private readonly records: readonly ToolCallRecord[],
  ) {}

  /** Asked after each step, with the names of its calls. */
  isDone = (names: readonly string[]): boolean => {
    const step = this.records.slice(this.seen);
    this.seen = this.records.length;
    // A call that was refused, or that only found tools, leaves no record.
    const isFinished =
      names.length > 0 &&
      step.length === names.length &&
      step.every(({ exact, ok, said, more }) => !more && (exact || (ok && said)));
    // Of the calls of one step the last knows of the others.
    const last = step.findLast(({ complete }) => complete !== undefined);
    if (!isFinished || last?.complete === false) return false;
    const onlyCancels = step.every(({ name }) => name === 'cancel_action');
    if (onlyCancels && readYesNo(this.said) !== 'no') return false;
    this.finished++;
    return this.finished > 1 || !asksForMore(this.said);
  };
}
