/** A day of the local calendar: the text alone would be read as midnight in Greenwich. */
export function dateOf(day: string): Date | undefined {
  const parts = /^(\d{4})-(\d\d)-(\d\d)$/.exec(day)?.slice(1).map(Number);
  if (!parts) return undefined;
  const [year = 0, month = 1, date = 1] = parts;
  return new Date(year, month - 1, date);
}

/** The last minute of the chosen day. */
export function endOfDay(day: string): number | undefined {
  return dateOf(day)?.setHours(23, 59, 0, 0);
}
