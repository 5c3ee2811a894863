import type { MemoryCard } from '@/core/db';
import { dayMs } from '@/core/text';

/** Wednesday noon, March 4, 2026: when the tests of this room happen. */
export const wednesday = new Date(2026, 2, 4, 12).getTime();

/** Something said on a call-in some days before. */
export const memoryCard = (
  id: string,
  text: string,
  fields: Partial<MemoryCard> = {},
): MemoryCard => ({
  id,
  text,
  kind: 'about',
  source: 'callin',
  learnedAt: wednesday - 9 * dayMs,
  createdAt: wednesday - 9 * dayMs,
  updatedAt: wednesday - 9 * dayMs,
  ...fields,
});
