import { minuteMs } from '@/core/text';

const maxTries = 15;
const withinMs = 5 * minuteMs;

/**
 * A server between two devices has one guess in a million at making both show the same code. It sees
 * the codes, and would win within minutes if it could have new ones made until two are alike.
 */
export class CodeTries {
  #times: number[] = [];

  /** Whether another code may be made now. */
  take(now: number): boolean {
    this.#times = this.#times.filter((at) => now - at < withinMs);
    return this.#times.length < maxTries && this.#times.push(now) > 0;
  }
}
