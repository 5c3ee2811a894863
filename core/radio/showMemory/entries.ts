import { dayKey, hourMs } from '@/core/text';
import type { ShowMemoryEntry } from './types';

/** Notes that two hosts were on air together; made beside the entry of a line. */
export const isPair = ({ id }: ShowMemoryEntry) => id.endsWith(':pair');

export const isLasting = ({ kept, kind }: ShowMemoryEntry) =>
  !!kept || kind === 'detail' || kind === 'occasion';

/** A question or promise that the hosts may still come back to. */
export const isOpenThread = (entry: ShowMemoryEntry, now: number) =>
  (entry.kind === 'question' || entry.kind === 'promise') &&
  !entry.answeredBy &&
  entry.day === dayKey(now) &&
  entry.at <= now &&
  now - entry.at < 4 * hourMs;

export const maxKept = 100;

export function pruneEntries(entries: readonly ShowMemoryEntry[], now: number): ShowMemoryEntry[] {
  const newestFirst = [...entries].sort((a, b) => b.at - a.at);
  const lasting = newestFirst.filter((entry) => !entry.kept && isLasting(entry));
  const passing = newestFirst.filter((entry) => !isLasting(entry) && now - entry.at < 72 * hourMs);
  return [
    ...newestFirst.filter(({ kept }) => kept),
    ...lasting.slice(0, 150),
    ...passing.slice(0, 240),
  ].sort((a, b) => a.at - b.at);
}
