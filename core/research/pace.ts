import { takeDailyRequest } from '@/core/brains';
import { sleep } from '@/core/flow';

const researchPerDay = 60;

/** Counts a research of today; false when today has had enough. */
export const takeResearchRun = (now?: number): Promise<boolean> =>
  takeDailyRequest('agent:research:count', researchPerDay, now);

let busy = 0;

/** Raised while a break is written: background work then leaves the brain to it. */
export function setStationBusy(isBusy: boolean): void {
  busy = Math.max(0, busy + (isBusy ? 1 : -1));
}

const checkEveryMs = 1_000;
const maxChecks = 60;

/** Waits while a break is being written, for a minute at most. */
export async function untilStationFree(): Promise<void> {
  for (let checks = 0; busy > 0 && checks < maxChecks; checks++) {
    await sleep(checkEveryMs);
  }
}
