import type { ListItem } from '@/core/db';
import { zonedTime } from './wallTime';

export const tz = 'America/Los_Angeles';

/** A time of March 2026 in Los Angeles. The 3rd is a Tuesday. */
export const march = (d: number, h = 10, mi = 0) => zonedTime({ y: 2026, m: 3, d, h, mi }, tz);

export const tuesday = { now: march(3), tz };

export const listItem = (what: string, fields: Partial<ListItem> = {}): ListItem => ({
  id: what,
  createdAt: march(1),
  updatedAt: march(1),
  what,
  kind: 'todo',
  source: { type: 'you', label: 'You said it on a call-in' },
  status: 'open',
  key: '',
  ...fields,
});
