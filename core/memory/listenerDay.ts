import type { LifeEvent, ProfileNote, ProfileReminder } from '@/core/db';
import { dayMs, dayStart, hourMs } from '@/core/text';

interface LifeEventMoment {
  event: LifeEvent;
  daysAway: number;
  /** For a yearly event: how many years it has been. */
  years?: number;
  when: string;
}

/** When a birthday or a big day comes; nothing for a date no one can read. */
export function lifeEventWhen(event: LifeEvent, now: number): LifeEventMoment | undefined {
  const date = /^(\d{4})-(\d\d)-(\d\d)$/.exec(event.date)?.slice(1).map(Number);
  if (!date) return undefined;
  const [year = 0, month = 1, dayOfMonth = 1] = date;
  const today = dayStart(now);
  const daysTo = (inYear: number) =>
    Math.round((new Date(inYear, month - 1, dayOfMonth).getTime() - today) / dayMs);

  const thisYear = new Date(now).getFullYear();
  const nearest = event.yearly
    ? [thisYear - 1, thisYear, thisYear + 1].reduce((best, next) =>
        Math.abs(daysTo(next)) < Math.abs(daysTo(best)) ? next : best,
      )
    : year;
  const daysAway = daysTo(nearest);
  return {
    event,
    daysAway,
    ...(event.yearly && nearest > year && { years: nearest - year }),
    when:
      { 0: 'today', 1: 'tomorrow', [-1]: 'yesterday' }[daysAway] ??
      (daysAway > 0 ? `in ${daysAway} days` : `${-daysAway} days ago`),
  };
}

/** From yesterday to some days ahead, the nearest first. */
export const upcomingLifeEvents = (events: readonly LifeEvent[], now: number, days = 7) =>
  events
    .flatMap((event) => lifeEventWhen(event, now) ?? [])
    .filter(({ daysAway }) => daysAway >= -1 && daysAway <= days)
    .sort((a, b) => Math.abs(a.daysAway) - Math.abs(b.daysAway));

export const activeNotes = (notes: readonly ProfileNote[], now: number) =>
  notes
    .filter(({ text, until }) => text.trim() && (until === undefined || until > now))
    .map(({ text }) => text.trim());

/** Due from an hour ago to three hours ahead, the soonest first. */
export const dueReminders = (reminders: readonly ProfileReminder[], now: number) =>
  reminders
    .filter(({ at }) => at > now - hourMs && at < now + 3 * hourMs)
    .sort((a, b) => a.at - b.at);
