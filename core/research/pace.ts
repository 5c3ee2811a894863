import { changeKv } from '@/core/db';
import { dayKey } from '@/core/text';

const researchPerDay = 60;

/** Counts a research of today; false when today has had enough. */
export async function takeResearchRun(now = Date.now()): Promise<boolean> {
  const day = dayKey(now);
  let isAllowed = false;
  await changeKv<{ day: string; n: number }>('agent:research:count', (count) => {
    const n = count?.day === day ? count.n : 0;
    isAllowed = n < researchPerDay;
    return isAllowed ? { day, n: n + 1 } : undefined;
  });
  return isAllowed;
}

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
    await new Promise((resolve) => setTimeout(resolve, checkEveryMs));
  }
}
