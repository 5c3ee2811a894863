/**
 * Formats counts, byte sizes and lengths of time as short English texts, and estimates the time a
 * running job still needs. Times come in as milliseconds, and hoursAndMinutes splits whole minutes
 * for the three time formatters.
 */
export const clamp = (value: number, low: number, high: number): number =>
  Math.max(low, Math.min(high, value));

export function countNoun(count: number, singular: string, plural = `${singular}s`): string {
  return `${count.toLocaleString('en-US')} ${count === 1 ? singular : plural}`;
}

const sizeUnits = ['B', 'KB', 'MB', 'GB', 'TB'] as const;

export function formatSize(bytes: number): string {
  // Written as a negation so that NaN is caught along with zero, negative and infinite sizes.
  if (!(bytes > 0 && Number.isFinite(bytes))) return '0 MB';
  let unit = 0;
  let figure = bytes;
  while (figure >= 1024 && unit < sizeUnits.length - 1) {
    figure /= 1024;
    unit++;
  }
  // Bytes and kilobytes are never shown with a decimal: 1536 gives "2 KB", while 1,572,864 gives
  // "1.5 MB".
  const whole = figure >= 100 || unit < 2;
  return `${whole ? Math.round(figure) : figure.toFixed(1)} ${sizeUnits[unit]}`;
}

const hoursAndMinutes = (minutes: number) => [Math.floor(minutes / 60), minutes % 60] as const;

export function formatDuration(ms: number): string {
  // Any positive length counts as at least one minute, so ten seconds do not read "0 min".
  const minutes = Math.max(Math.round(ms / 60_000), ms > 0 ? 1 : 0);
  if (minutes < 60) return `${minutes} min`;
  const [hours, rest] = hoursAndMinutes(minutes);
  return `${hours} hr${rest ? ` ${rest} min` : ''}`;
}

/** A length as a clock shows it: "3:07", "1:02:05". */
export function clockText(ms: number): string {
  if (!(ms >= 0 && Number.isFinite(ms))) return '0:00';
  const seconds = Math.floor(ms / 1000);
  const [hours, minutes] = hoursAndMinutes(Math.floor(seconds / 60));
  const two = (n: number) => String(n).padStart(2, '0');
  return `${hours ? `${hours}:${two(minutes)}` : minutes}:${two(seconds % 60)}`;
}

export function timeLeftText(
  { done, total, startedAt }: { done: number; total: number; startedAt: number },
  now = Date.now(),
): string {
  const spent = now - startedAt;
  // Too few items or too short a time give no usable pace; done >= total leaves nothing to
  // estimate.
  if (done < 5 || spent < 3000 || done >= total) return '';
  // Assumes the pace so far holds: 20 of 100 done in 60,000 ms leaves 80 * 60,000 / 20 = 240,000
  // ms, "about 4 min left".
  const left = ((total - done) * spent) / done;
  if (left < 45_000) return 'less than a minute left';
  const minutes = Math.max(1, Math.round(left / 60_000));
  if (minutes < 60) return `about ${minutes} min left`;
  const [hours, rest] = hoursAndMinutes(minutes);
  return `about ${hours} h${rest ? ` ${rest} min` : ''} left`;
}
