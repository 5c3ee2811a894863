import { useNow } from '@/components';
import type { CallState } from '@/core/calls';
import { minuteMs } from '@/core/text';

/** What is left of the longest call, once a host has spoken of it. */
export function TimeLeft({ call: { startedAt = 0, maxMs } }: { call: CallState }) {
  const leftMs = startedAt + maxMs - useNow(500);
  return leftMs > 0 && <p>About {Math.ceil(leftMs / minuteMs)} min left on this call</p>;
}
