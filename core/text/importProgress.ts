/**
 * Tracks one import: running counts plus a short list of items, newest first. start puts an item
 * on the reading list, finish moves it to the finished list and counts it, and snapshot joins both
 * lists with a copy of the counters for display.
 */
export type ImportStatus = 'reading' | 'added' | 'updated' | 'duplicate' | 'failed' | (string & {});

export interface ProgressItem {
  key: string;
  name: string;
  where?: string;
  status: ImportStatus;
  title?: string;
  artist?: string;
}

interface ImportCounters {
  total: number;
  done: number;
  added: number;
  skipped: number;
  failed: number;
  startedAt: number;
  stopping?: true;
}

export interface ImportSnapshot extends ImportCounters {
  recent: ProgressItem[];
}

const recentItems = 12;

/**
 * A status without an entry here, such as "duplicate" or an unknown one, counts as skipped.
 */
const counterOf: Partial<Record<ImportStatus, 'added' | 'failed'>> = {
  added: 'added',
  updated: 'added',
  failed: 'failed',
};

/** One long import of files or folders, as its progress panel shows it. */
export class ImportProgress {
  private readonly counters: ImportCounters;
  private reading: ProgressItem[] = [];
  private finished: ProgressItem[] = [];

  constructor(total: number, startedAt = Date.now()) {
    this.counters = { total, done: 0, added: 0, skipped: 0, failed: 0, startedAt };
  }

  start(key: string, name: string, where?: string): void {
    const item: ProgressItem = { key, name, status: 'reading' };
    if (where) item.where = where;
    this.reading.unshift(item);
  }

  finish(key: string, status: ImportStatus, tags: { title?: string; artist?: string } = {}): void {
    // A key that was never started, or was dropped meanwhile, still gets counted and listed, with
    // the key as its name.
    const item = this.reading.find((one) => one.key === key) ?? { key, name: key };
    this.reading = this.reading.filter((one) => one.key !== key);
    // The status comes last in the spread so that it replaces "reading".
    this.finished = [{ ...item, ...tags, status }, ...this.finished].slice(0, recentItems);
    this.counters.done++;
    // Each finish raises done and exactly one of these three, so added, skipped and failed add up
    // to done.
    this.counters[counterOf[status] ?? 'skipped']++;
  }

  stopping(): void {
    this.counters.stopping = true;
  }

  /**
   * Leaves the counters alone: dropped items were never counted as done.
   */
  dropReading(): void {
    this.reading = [];
  }

  snapshot(): ImportSnapshot {
    // At most three items being read are shown, which leaves at least nine of the twelve places to
    // finished ones.
    const recent = [...this.reading.slice(0, 3), ...this.finished].slice(0, recentItems);
    return { ...this.counters, recent };
  }
}
