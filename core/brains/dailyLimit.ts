import { changeKv } from '@/core/db';
import { dayKey } from '@/core/text';

/** Takes one of the requests that a kind of background work has in a day; false when none is left. */
export async function takeDailyRequest(
  id: string,
  perDay: number,
  now = Date.now(),
): Promise<boolean> {
  const day = dayKey(now);
  let isLeft = false;
  await changeKv<{ day: string; n: number }>(id, (count) => {
    const n = count?.day === day ? count.n : 0;
    isLeft = n < perDay;
    return isLeft ? { day, n: n + 1 } : undefined;
  });
  return isLeft;
}
