import { longestTurnMs } from './types';

/** Stops a listen that waited so long for the first word; whoever began is heard out, within reason. */
export function waitLimit(maxMs: number, stop: () => void): { heard(): void; end(): void } {
  let timer = setTimeout(stop, maxMs);
  let begun = false;
  return {
    heard() {
      if (begun) return;
      begun = true;
      clearTimeout(timer);
      timer = setTimeout(stop, longestTurnMs);
    },
    end: () => clearTimeout(timer),
  };
}
