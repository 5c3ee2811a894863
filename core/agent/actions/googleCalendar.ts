import { getKv, getSettings, putKv } from '@/core/db';
import { type CalendarEvent, cachedFetch } from '@/core/headsup';
import { googleApi, serverClient } from '@/core/server';
import { dayMs, minuteMs } from '@/core/text';

export const googleEventsKey = 'actions:invites';
const zoneKey = 'actions:google-tz';

/** The two weeks within which the hosts change events. */
const aheadHours = 336;
const maxAgeMs = 10 * minuteMs;

/** The listener's Google events of the next two weeks; the last ones read when Google can't be reached. */
export async function googleCalendarEvents(): Promise<CalendarEvent[]> {
  const { connections } = await getSettings();
  if (!connections.calendar?.google || !serverClient.signedIn) return [];
  const { value = [] } = await cachedFetch(googleEventsKey, maxAgeMs, async () => {
    const { events, timeZone } = await googleApi.calendar(aheadHours);
    if (timeZone) await putKv(zoneKey, { tz: timeZone, at: Date.now() });
    return events;
  });
  return value;
}

/** After a change: the next one who asks gets the events anew, or the old ones where that fails. */
export async function forgetGoogleEvents(): Promise<void> {
  const record = await getKv(googleEventsKey);
  if (record) await putKv(googleEventsKey, record.value, 0);
}

/** The time zone of the listener's Google Calendar, which need not be this device's. */
export async function googleTimeZone(now = Date.now()): Promise<string | undefined> {
  const known = async () => (await getKv<{ tz: string; at: number }>(zoneKey))?.value;
  const zone = await known();
  if (zone && now - zone.at < dayMs) return zone.tz;
  await googleCalendarEvents();
  return (await known())?.tz;
}
