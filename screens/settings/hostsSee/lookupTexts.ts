import { timeAgo } from '@/components';
import type { LookupLogEntry } from '@/core/research';
import { capitalized } from '@/core/text';

const purposeTexts = new Map(
  Object.entries({
    research: 'getting ready for your day',
    'call-in': 'answering your call-in',
    question: 'answering your AI app',
  }),
);

/** Newest first. The account and this device may each have kept the same lookup. */
export function distinctLookups(lookups: readonly LookupLogEntry[]): LookupLogEntry[] {
  const seen = new Set<string>();
  return lookups
    .toSorted((a, b) => b.at - a.at)
    .filter(({ tool, what, at }) => {
      const key = JSON.stringify([tool, what, Math.round(at / 1000)]);
      return !seen.has(key) && seen.add(key);
    });
}

export function aboutLookup(
  { what, ok, host, purpose = '', at }: LookupLogEntry,
  now = Date.now(),
): { title: string; reason?: string; sub: string } {
  // A failed one says so in brackets, often with the reason, and may be cut off.
  const failure = ok ? null : /^(.*?)\s*\(did not work(?::\s*(.*?))?\)?$/s.exec(what);
  const [, title = what, reason] = failure ?? [];
  const why = purposeTexts.get(purpose) ?? purpose;
  const who = host ? [host, why].filter(Boolean).join(', ') : capitalized(why);
  const ago = timeAgo(at, now).replaceAll(' ', '\u00a0');
  return {
    title: capitalized(title.trim()),
    reason: reason || undefined,
    sub: [who, ago].filter(Boolean).join(' · '),
  };
}
