import type { SongSummary, Station } from '@/core/db';
import { withFallback } from '@/core/flow';
import { buildPacket, type ContextPacket } from '@/core/memory';
import { type AskableItem, askableItems } from '@/core/research';
import { minuteMs } from '@/core/text';

export interface CallContext {
  packet: ContextPacket;
  items: AskableItem[];
}

const budgetMs = 6_000;
const freshMs = 5 * minuteMs;
export const contextPatienceMs = 1_500;

/** What the hosts know of the listener's day: read while it rings, and anew in a long conversation. */
export class ContextLoader {
  private loading: Promise<CallContext | undefined>;
  private loadedAt = Date.now();

  constructor(
    private readonly station: Station,
    private readonly nowPlaying: () => SongSummary | undefined,
  ) {
    this.loading = this.load();
  }

  /** What is there within a moment; the host answers without the rest. */
  get(): Promise<CallContext | undefined> {
    if (Date.now() - this.loadedAt > freshMs) {
      this.loadedAt = Date.now();
      this.loading = this.load();
    }
    return withFallback(this.loading, contextPatienceMs, undefined);
  }

  private load = () => readContext(this.station, this.nowPlaying(), budgetMs);
}

/** The listener's day as far as it can be read in time. */
export async function readContext(
  station: Station,
  songBefore: SongSummary | undefined,
  budgetMs: number,
): Promise<CallContext | undefined> {
  try {
    const packet = await buildPacket(station, { songBefore }, { budgetMs });
    return { packet, items: await askableItems(packet).catch(() => []) };
  } catch {
    return undefined;
  }
}
