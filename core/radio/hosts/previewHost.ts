/*
 * Plays a sample of a host opening a show, on a made-up station that is never stored here. The
 * station and a packet of context go into a plan, the plan is cut down to one line, and the
 * written result is voiced and played. Callers get the text through `onLines` before any sound,
 * and again as the result once playback is over.
 */
import { resolveBrain } from '@/core/brains';
import { defaultSegments, type Host, type Station } from '@/core/db';
import { buildPacket } from '@/core/memory';
import { playVoicePreview, renderClip } from '@/core/voice';
import { planBreak } from '../plan/planBreak';
import { fillTime } from '../plan/timeLine';
import { timeMark } from '../plan/timeMark';
import type { BreakLine } from '../types';
import { writeBreak } from '../write/writeBreak';

/** Exists only while a host tries out their first line. */
const testStation = (host: Host): Station => ({
  id: 'host-test',
  createdAt: 0,
  updatedAt: 0,
  name: 'Tembrel',
  frequency: '88.1',
  color: '#ff5a36',
  sources: [{ kind: 'library' }],
  hostIds: [host.id],
  talkEvery: 1,
  talkLength: 'short',
  segments: { ...defaultSegments(), email: false, news: false },
  talkOverIntro: false,
  duckLevel: 0.18,
  newsFeeds: [],
  shuffle: false,
});

/** Lets a host open a show, in their own brain and voice. */
export async function previewHost(
  host: Host,
  { signal, onLines }: { signal?: AbortSignal; onLines?: (lines: BreakLine[]) => void } = {},
): Promise<BreakLine[]> {
  const station = testStation(host);
  const packet = await buildPacket(station, {}, { budgetMs: 5_000 });
  const { rundown: _, ...opening } = planBreak(station, packet, [], {
    kind: 'opening',
    hostCount: 1,
  });
  // Items, topics and the line count are cut together, so that the writer is not given material
  // for more than the one line it may write.
  const plan = {
    ...opening,
    items: opening.items.slice(0, 1),
    topics: opening.topics.slice(0, 1),
    lines: 1,
  };
  const brains = new Map([[host.brainId ?? '', await resolveBrain(host.brainId)]]);
  const written = await writeBreak({
    station,
    hosts: [host],
    brains,
    plan,
    packet,
    signal,
    timeoutMs: 60_000,
  });
  // The time is filled in after the writing, which may take up to a minute, so that the spoken
  // time is current. Screen and voice get the same text.
  const lines = written.lines.map((line) =>
    line.text.includes(timeMark) ? { ...line, text: fillTime(line.text, Date.now()) } : line,
  );
  onLines?.(lines);
  for (const { text } of lines) {
    // An abort here ends the preview without an error, and the lines are still returned. It is
    // checked again after rendering, so a clip that finishes too late is not played.
    if (signal?.aborted) break;
    const clip = await renderClip(host, text, { signal });
    if (!signal?.aborted) await playVoicePreview(clip, host.language);
  }
  return lines;
}
