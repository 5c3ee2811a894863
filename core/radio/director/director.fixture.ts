// A radio whose songs make no sound, whose hosts speak by the clock, and whose breaks are written
// by the test.
import { vi } from 'vitest';
import { db, type Station, type Track } from '@/core/db';
import { testPlayer, song as track } from '@/core/player/player.fixture';
import { aHost, aPlan, aStation } from '../fixture';
import type { BreakRequest, PreparedBreak } from '../types';
import { Director } from './director';

export const minute = 60_000;

/** Time passes, and so does what happens in the database meanwhile. */
export async function pass(ms: number): Promise<void> {
  await settle();
  await vi.advanceTimersByTimeAsync(ms);
  await settle();
}

/** Second by second, for what takes turns between the clock and the database. */
export async function listen(seconds: number): Promise<void> {
  for (let second = 0; second < seconds; second++) await pass(1000);
}

export async function settle(): Promise<void> {
  for (let turn = 0; turn < 40; turn++) await new Promise((next) => setImmediate(next));
}

export const clip = (text: string) =>
  Promise.resolve({ kind: 'device', text, voiceId: '', rate: 1, pitch: 1 } as const);

/** A break of two lines: the second leads into the next song. */
export function written(
  { station, kind, songBefore, songAfter }: BreakRequest,
  over: Partial<PreparedBreak> = {},
): PreparedBreak {
  const texts = ['What a morning.', `Up next, ${songAfter?.title ?? 'more music'}.`];
  return {
    ...{ station, hosts: [aHost('Maya')], packet: {}, airAt: Date.now(), mode: 'builtin' },
    plan: aPlan({ kind, intro: true }),
    lines: texts.map((text) => ({ hostId: 'maya', text })),
    clips: texts.map(clip),
    ...(songBefore && { songBefore }),
    ...(songAfter && { songAfter }),
    tookMs: 1000,
    ...over,
  };
}

export async function testRadio(
  stations: Partial<Station>[],
  titles: string,
  durationMs = 3 * minute,
) {
  const tracks: Track[] = [...titles].map((title, n) => track(title, { durationMs, addedAt: -n }));
  await Promise.all([
    db.stations.bulkPut(stations.map((station) => aStation({ hostIds: ['maya'], ...station }))),
    db.hosts.put(aHost('Maya')),
    db.tracks.bulkPut(tracks),
  ]);
  const { player, heard, sounding } = testPlayer();
  const prepareBreak = vi.fn(async (request: BreakRequest) => written(request));
  const radio = new Director({ player, prepareBreak });
  return {
    ...{ radio, player, heard, sounding, prepareBreak },
    /** The song plays to its end, and what comes after it begins. */
    async playOut(): Promise<void> {
      const [deck] = sounding();
      const length = player.state.durationMs;
      const at = player.state.positionMs;
      await pass(length - at - 20_000);
      deck?.at(length - 20_000);
      await pass(20_000);
      deck?.end();
      await pass(0);
    },
  };
}
