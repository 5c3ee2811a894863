/** A date and time as a wall clock shows it, in whichever zone the clock hangs. */
export interface WallTime {
  y: number;
  /** 1 to 12. */
  m: number;
  d: number;
  h: number;
  mi: number;
}

/** Making a formatter takes longer than a thousand uses of it. Null: no zone the platform knows. */
const formatters = new Map<string, Intl.DateTimeFormat | null>();

function formatterFor(zone: string): Intl.DateTimeFormat | null {
  let formatter = formatters.get(zone);
  if (formatter === undefined) {
    try {
      formatter = new Intl.DateTimeFormat('en-US', {
        timeZone: zone,
        hourCycle: 'h23',
        year: 'numeric',
        month: 'numeric',
        day: 'numeric',
        hour: 'numeric',
        minute: 'numeric',
        second: 'numeric',
      });
    } catch {
      formatter = null;
    }
    formatters.set(zone, formatter);
  }
  return formatter;
}

export const isTimeZone = (zone: string): boolean => !!zone && formatterFor(zone) !== null;

/** What the clocks of a zone show at an instant; those of UTC where the zone is unknown. */
export function wallParts(instant: number, zone: string): WallTime & { s: number } {
  const formatter = formatterFor(zone) ?? formatterFor('UTC');
  const [m = 1, d = 1, y = 0, h = 0, mi = 0, s = 0] =
    formatter?.format(instant).match(/\d+/g)?.map(Number) ?? [];
  return { y, m, d, h: h % 24, mi, s };
}

/** How far a zone's clocks are ahead of UTC at an instant, in milliseconds. */
export function zoneOffsetMs(instant: number, zone: string): number {
  const { y, m, d, h, mi, s } = wallParts(instant, zone);
  return Date.UTC(y, m - 1, d, h, mi, s) - Math.floor(instant / 1000) * 1000;
}
