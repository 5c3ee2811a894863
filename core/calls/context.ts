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

  private async load(): Promise<CallContext | undefined> {
    try {
      const songs = { songBefore: this.nowPlaying() };
      const packet = await buildPacket(this.station, songs, { budgetMs });
      return { packet, items: await askableItems(packet).catch(() => []) };
    } catch {
      return undefined;
    }
  }
}
