// The library without its screens, for figures that don't depend on what is drawn.
import { db, openDatabase } from '@/core/db';
import { libraryStore, watchLibrary } from '@/core/music';
import { songRecords } from './records';

export interface Figure {
  ms: number;
  /** The longest time the page could not answer. */
  blockedMs: number;
}

/** Times some work, with a clock that ticks beside it. */
async function timed(work: () => Promise<unknown>): Promise<Figure> {
  const { port1, port2 } = new MessageChannel();
  let last = performance.now();
  let blockedMs = 0;
  port1.onmessage = () => {
    const now = performance.now();
    blockedMs = Math.max(blockedMs, now - last);
    last = now;
    port2.postMessage(0);
  };
  port2.postMessage(0);
  const start = performance.now();
  await work();
  const ms = performance.now() - start;
  // What the work left behind counts as well.
  await new Promise((resolve) => setTimeout(resolve, 600));
  port1.close();
  return { ms, blockedMs };
}

const nextChange = () =>
  new Promise<void>((resolve) => {
    const stop = libraryStore.subscribe(() => {
      stop();
      resolve();
    });
  });

const figures = {
  async seed(count: number): Promise<void> {
    await openDatabase();
    const songs = songRecords(count) as Parameters<typeof db.tracks.bulkPut>[0][number][];
    for (let at = 0; at < count; at += 5000) await db.tracks.bulkPut(songs.slice(at, at + 5000));
  },
  async read(): Promise<Figure> {
    await openDatabase();
    return timed(async () => {
      watchLibrary();
      while (!libraryStore.getState().tracks.length) await nextChange();
    });
  },
  async change(): Promise<Figure & { told: number }> {
    let told = 0;
    const stop = libraryStore.subscribe(() => told++);
    const figure = await timed(async () => {
      await db.tracks.update('song-25000', { liked: true, updatedAt: Date.now() });
      await nextChange();
    });
    stop();
    return { ...figure, told };
  },
};

export type Figures = typeof figures;
Object.assign(window, { figures });
