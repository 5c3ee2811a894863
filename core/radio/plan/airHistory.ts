import type { BreakRecord } from '@/core/db';

/** When a topic (a segment or an item's key) was last on air; minus infinity for never. */
export type LastAired = (topic: string) => number;

export function lastAiredAt(breaks: readonly BreakRecord[]): LastAired {
  const last = new Map<string, number>();
  for (const { at, topics } of breaks) {
    for (const topic of topics) last.set(topic, Math.max(at, last.get(topic) ?? at));
  }
  return (topic) => last.get(topic) ?? Number.NEGATIVE_INFINITY;
}
