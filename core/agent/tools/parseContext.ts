import { localTimeZone } from '@/core/brains';
import type { ParseContext } from '../words';

/** Times are read as the listener's device tells them. */
export const parseContext = (): ParseContext => ({
  now: Date.now(),
  tz: localTimeZone() ?? 'UTC',
});
