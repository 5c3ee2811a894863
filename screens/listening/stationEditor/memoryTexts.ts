import { isOpenThread, type ShowMemoryEntry } from '@/core/radio';
import { countNoun } from '@/core/text';

export type MemoryList = 'today' | 'lasting';

/** The entries of one list, newest first. */
export function memoriesOf(
  list: MemoryList,
  entries: readonly ShowMemoryEntry[],
  today: string,
): ShowMemoryEntry[] {
  const listed = entries.filter(({ day, kept, kind }) =>
    list === 'today' ? day === today : kept || kind === 'detail' || kind === 'occasion',
  );
  return listed.sort((a, b) => b.at - a.at);
}

/** Whom else an entry is about, after the name of the host who said it. */
export function memoryPartner({ kind, toName, partnerName }: ShowMemoryEntry): string {
  if (kind === 'question' && toName) return ` → ${toName}`;
  return kind === 'occasion' && partnerName ? ` with ${partnerName}` : '';
}

function memoryStatus(entry: ShowMemoryEntry, now: number): string {
  switch (entry.kind) {
    case 'question':
    case 'promise':
      if (entry.answeredBy) return 'Closed';
      return `${isOpenThread(entry, now) ? 'Open' : 'Expired'} ${entry.kind}`;
    case 'occasion':
      return 'Shared occasion';
    case 'detail':
      return 'Host detail';
    case 'line':
      return 'Aired line';
  }
}

/** What stands in small type beside the names. */
export const memoryDetails = (entry: ShowMemoryEntry, now: number): string =>
  [
    entry.day,
    memoryStatus(entry, now),
    entry.sharedDays && `${countNoun(entry.sharedDays, 'show day')} together`,
  ]
    .filter(Boolean)
    .join(' · ');
