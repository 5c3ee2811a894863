// The library without its screens, for figures that don't depend on what is drawn.
import { musicSearch } from '@/core/agent/tools/musicSearch';
import type { ToolCallContext } from '@/core/agent/types';
import { db, getSettings, getStation, openDatabase, saveSettings, type Track } from '@/core/db';
import { buildPacket } from '@/core/memory';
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

const utc = (time: number) => new Date(time).toISOString().replace(/[-:]|\.\d+/g, '');

/** A calendar of 500 series that began years ago, 5 MB with all they were invited to. */
function longCalendar(): string {
  const started = Date.now() - 5 * 365 * 86_400_000;
  const rules = ['DAILY', 'WEEKLY;BYDAY=MO,WE,FR', 'MONTHLY', 'YEARLY'];
  const series = Array.from({ length: 500 }, (_, i) => [
    'BEGIN:VEVENT',
    `UID:series-${i}`,
    `SUMMARY:Series ${i}`,
    `DTSTART;TZID=Europe/Berlin:${utc(started + i * 3_600_000).slice(0, -1)}`,
    `RRULE:FREQ=${rules[i % rules.length]}`,
    `DESCRIPTION:${'Bring the notes of the last time\\, please. '.repeat(240)}`,
    'END:VEVENT',
  ]);
  return ['BEGIN:VCALENDAR', ...series.flat(), 'END:VCALENDAR'].join('\r\n');
}

const figures = {
  async seed(count: number): Promise<void> {
    await openDatabase();
    const songs = songRecords(count) as Track[];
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
  /** A host looks for a song, for the first time and then with every song's words worked out. */
  async search(): Promise<Figure> {
    return timed(async () => {
      for (const query of ['song 25000', 'artist 42', 'the sun']) {
        await musicSearch.run({ query }, {} as ToolCallContext);
      }
    });
  },
  /** What the hosts know before a break, with a calendar that is read and then with the kept one. */
  async packet(): Promise<Figure> {
    const link = URL.createObjectURL(new Blob([longCalendar()]));
    await saveSettings({ connections: { calendar: { icsUrls: [link] } } });
    const station = await getStation((await getSettings()).activeStationId);
    if (!station) throw new Error('There is no station');
    return timed(async () => {
      for (const _ of ['read', 'kept']) {
        const { calendar } = await buildPacket(station);
        if (!calendar) throw new Error('The calendar was not read in time');
      }
    });
  },
};

export type Figures = typeof figures;
Object.assign(window, { figures });
