import { sleep, withFallback } from '@/core/flow';
import { isServing, msSinceServing, whenNotServing } from '@/core/music';
import { minuteMs } from '@/core/text';

const quietMs = 30_000;
const longestMs = 30 * minuteMs;

/** Songs on their way to another device come first. Resolves to how long it waited. */
export async function untilServingRests(): Promise<number> {
  const start = Date.now();
  const left = () => start + longestMs - Date.now();
  while (left() > 0 && msSinceServing() < quietMs) {
    if (isServing()) await withFallback(whenNotServing(), left(), undefined);
    else await sleep(Math.min(quietMs - msSinceServing(), left()));
  }
  return Date.now() - start;
}
