/*
 * Wraps one host's line and its clip, which may still be rendering, in the shape of a prepared
 * break, so it airs through the same code as a written one. Without items the break has no topics
 * either.
 */
import type { Host, Station } from '@/core/db';
import type { Clip } from '@/core/voice';
import type { BreakItem, BreakKind, PreparedBreak } from '../types';

interface OneLine {
  station: Station;
  host: Host;
  kind: BreakKind;
  text: string;
  clip: Promise<Clip>;
  /** What it tells of. */
  items?: BreakItem[];
}

/** A break of a single line that needs no writing. */
export const oneLineBreak = ({
  station,
  host,
  kind,
  text,
  clip,
  items = [],
}: OneLine): PreparedBreak => ({
  station,
  hosts: [host],
  plan: {
    kind,
    topics: items.map(({ segment }) => segment),
    items,
    lines: 1,
    outro: false,
    intro: false,
    mix: 0,
  },
  packet: {},
  airAt: Date.now(),
  mode: 'builtin',
  tookMs: 0,
  lines: [{ hostId: host.id, text }],
  clips: [clip],
});
