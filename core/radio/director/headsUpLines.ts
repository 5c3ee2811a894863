import type { Host, Station } from '@/core/db';
import { type HeadsUp, headsUpLine, pendingHeadsUps } from '@/core/headsup';
import { headsUpItem } from '../plan/items';
import { voiceLines } from '../prepare/voiceLines';
import type { BreakPlan, PreparedBreak } from '../types';
import type { HeadsUpOnAir, Show } from './show';

const voiceAheadMs = 20_000;
const voiceNowMs = 15_000;
const staysTrueMs = 90_000;
const perBreak = 2;

/** Mail and calendar are told only on stations that have them switched on. */
export const mayTell = ({ segments }: Pick<Station, 'segments'>, { mailId }: HeadsUp): boolean =>
  mailId ? segments.email : segments.calendar;

/** The break tells of the same event or mail, as it was known when the break was written. */
export const tellsAsWas = (
  { items }: Pick<BreakPlan, 'items'>,
  { id, eventId, mailId }: HeadsUp,
): boolean =>
  items.some(({ key }) => key === `calendar:${eventId}` || key === `email:${mailId}`) &&
  !items.some(({ key }) => key === headsUpItem({ id }).key);

function voiced(
  { station }: Show,
  host: Host,
  headsUp: HeadsUp,
  at: number,
  timeoutMs: number,
): HeadsUpOnAir | undefined {
  const text = headsUp.say || headsUpLine(headsUp, at);
  const [clip] = voiceLines([{ host, text }], { stationId: station.id, timeoutMs }, {});
  return clip && { at, text, clip };
}

/** So that the line is there when the moment comes. */
export function voiceAhead(show: Show, headsUp: HeadsUp, at: number): void {
  const [lead] = show.hosts;
  if (!lead || show.headsUpLines.has(headsUp.id)) return;
  const line = voiced(show, lead, headsUp, at, voiceAheadMs);
  if (line) show.headsUpLines.set(headsUp.id, line);
}

export function lineNow(show: Show, host: Host, headsUp: HeadsUp): HeadsUpOnAir | undefined {
  const now = Date.now();
  const ahead = show.headsUpLines.get(headsUp.id);
  // The music may have stood still since.
  return ahead && Math.abs(now - ahead.at) < staysTrueMs
    ? ahead
    : voiced(show, host, headsUp, now, voiceNowMs);
}

/** Puts what waits to be told in front of a break. */
export async function addHeadsUpLines(show: Show, ready: PreparedBreak): Promise<void> {
  const { plan, hosts, station } = ready;
  const [lead] = hosts;
  if (!lead || plan.kind === 'callin' || plan.kind === 'headsup') return;
  const planned = plan.items.filter(({ segment }) => segment === 'headsUp').map(({ key }) => key);
  const room = perBreak - planned.length;
  if (room <= 0) return;
  const added = (await pendingHeadsUps())
    .filter((headsUp) => mayTell(station, headsUp) && !planned.includes(headsUpItem(headsUp).key))
    // "It's cancelled" and "it starts in ten minutes" don't go together; the next break has it right.
    .filter((headsUp) => !tellsAsWas(plan, headsUp))
    .slice(0, room)
    .flatMap((headsUp) => {
      const line = lineNow(show, lead, headsUp);
      return line ? [{ ...line, item: headsUpItem(headsUp) }] : [];
    });
  const count = added.length;
  if (!count) return;

  ready.lines.unshift(...added.map(({ text }) => ({ hostId: lead.id, text })));
  ready.clips.unshift(...added.map(({ clip }) => clip));
  plan.items.unshift(...added.map(({ item }) => item));
  if (ready.timeLine) ready.timeLine = { ...ready.timeLine, index: ready.timeLine.index + count };
  if (ready.relative) {
    ready.relative = new Map([...ready.relative].map(([index, line]) => [index + count, line]));
  }
}
