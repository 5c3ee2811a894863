export const attendeeAnswerWords = {
  accepted: 'said yes',
  declined: 'said no',
  tentative: 'said maybe',
  needsAction: 'has not answered',
} as const;

interface CalendarEntry {
  id: string;
  source?: string;
  calendarRole?: string;
}

/** An event of a Google calendar the listener can see but not edit. */
export function isReadOnlyCalendar({ id, source, calendarRole }: CalendarEntry): boolean {
  if (source !== 'google') return false;
  if (calendarRole === 'reader' || calendarRole === 'freeBusyReader') return true;
  const calendar = id.split(':', 1)[0]?.toLowerCase() ?? '';
  // Holidays, contacts' birthdays and week numbers.
  if (calendar.endsWith('@group.v.calendar.google.com')) return true;
  return (
    calendar.endsWith('@group.calendar.google.com') &&
    calendarRole !== 'owner' &&
    calendarRole !== 'writer'
  );
}

interface PrepareItem {
  id: string;
  kind: string;
  status: string;
  source: { type: string; id?: string };
}

/** Things to prepare for events that are not the listener's own. */
export function readOnlyPrepareIds(
  items: readonly PrepareItem[],
  events: readonly CalendarEntry[],
): string[] {
  const byId = new Map(events.map((event) => [event.id, event]));
  return items
    .filter(({ kind, status, source: { type, id } }) => {
      if (kind !== 'prepare' || status === 'done' || status === 'dismissed') return false;
      if (type !== 'event' || !id) return false;
      return isReadOnlyCalendar(byId.get(id) ?? { id, source: 'google' });
    })
    .map((item) => item.id);
}
