import type { JournalEntry, MemoryCard } from '@/core/db';
import { createEmitter } from '@/core/flow';

export interface MemoryEvents {
  /** Cards were stored or deleted; without fields, anything may have changed. */
  change: { card?: MemoryCard; added?: boolean; removed?: string[] };
  /** An entry was written; without it, entries were deleted. */
  journal: { entry?: JournalEntry };
}

export const memoryEvents = createEmitter<MemoryEvents>();
