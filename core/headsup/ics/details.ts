/*
 * Gathers the properties of one calendar event and turns them into the details that hosts may talk
 * about. IcsProperties keeps them by name, and icsEventDetails reads from it the text, links,
 * people, rooms and files, most of them up to a limit. Time, title and place are left to the
 * caller, and a detail that the event doesn't give is left out of the result.
 */
import type { Attendance, CalendarEvent } from '@/core/server';
import { personName } from '@/core/text';
import { cleanDescription } from '../description';
import { findMeetingLink } from '../meetingLinks';
import { icsInstant } from './dates';
import { type IcsProperty, icsTextLines } from './lines';
import { type IsListener, nobody } from './listener';
import { recurrenceWords } from './recurrence';

/** An event's properties; of most kinds only the first counts. */
export class IcsProperties {
  /**
   * Each list keeps the order in which properties were added, which decides what first() returns.
   */
  readonly #byName = new Map<string, IcsProperty[]>();

  add(property: IcsProperty): void {
    const same = this.#byName.get(property.name);
    if (same) same.push(property);
    else this.#byName.set(property.name, [property]);
  }

  all(name: string): readonly IcsProperty[] {
    return this.#byName.get(name) ?? [];
  }

  first(name: string): IcsProperty | undefined {
    return this.#byName.get(name)?.[0];
  }

  /**
   * A missing property reads as an empty string, so callers can chain fallbacks with ||.
   */
  value(name: string): string {
    return this.first(name)?.value ?? '';
  }
}

const answers = new Map<string | undefined, Attendance>([
  ['ACCEPTED', 'accepted'],
  ['DECLINED', 'declined'],
  ['TENTATIVE', 'tentative'],
]);

const maxLinks = 4;
const maxAttendees = 12;
const maxRooms = 3;
const maxAttachments = 6;

/** A person's name; an address is turned into one, since it may be read aloud. */
export function icsPersonName(commonName = '', address = ''): string {
  const name = personName(commonName.replace(/["<>]/g, ''));
  if (name && !name.includes('@')) return name;
  const words = (address || name)
    .replace(/^mailto:/i, '')
    .replace(/@[\s\S]*$/, '')
    .replace(/\d/g, ' ')
    .split(/[._+-]+/)
    .map((word) => word.trim())
    .filter((word) => word.length > 1)
    .slice(0, 3)
    .map((word) => word.charAt(0).toUpperCase() + word.slice(1).toLowerCase());
  return words.join(' ') || 'someone';
}

const personOf = ({ params, value }: IcsProperty) => icsPersonName(params.CN, value);

const isRoom = ({ params }: IcsProperty) => /^(?:ROOM|RESOURCE)$/i.test(params.CUTYPE ?? '');

/**
 * Blank values go before the cut, so they don't use up places.
 */
const texts = (values: (string | undefined)[], most: number) =>
  values.flatMap((value) => value?.trim() || []).slice(0, most);

/** Everything of an event but its time, title and place. */
export function icsEventDetails(
  event: IcsProperties,
  isListener: IsListener = nobody,
): Partial<CalendarEvent> {
  const written = icsTextLines(event.value('X-ALT-DESC') || event.value('DESCRIPTION'));
  const { text: description, links } = cleanDescription(written);
  const url = event.value('URL').trim();
  // The search gets the text as written, since the cleaned description may have lost the link.
  const video = findMeetingLink(
    event.value('X-GOOGLE-CONFERENCE'),
    event.value('LOCATION'),
    written,
    url,
  );
  // Meeting links are taken out before the cut, so up to four other links remain.
  const others = [...links, ...(url ? [{ url }] : [])]
    .filter((link) => !findMeetingLink(link.url))
    .slice(0, maxLinks);

  const organizer = event.first('ORGANIZER');
  const organizerAddress = organizer?.value.toLowerCase();
  // The wanted values come in the order true, false, which puts rooms first and guests second.
  const [rooms, guests] = [true, false].map((wanted) =>
    event.all('ATTENDEE').filter((attendee) => isRoom(attendee) === wanted),
  ) as [IcsProperty[], IcsProperty[]];
  // Only the first twelve are named, while the count below covers all guests: 30 guests give
  // guests: 30 and 12 attendees. A missing or unknown PARTSTAT counts as not answered yet. Without
  // an organizer the address is undefined and matches no guest.
  const attendees = guests.slice(0, maxAttendees).map((guest) => ({
    name: personOf(guest),
    ...(isListener(guest.params.CN ?? '', guest.value) && { self: true }),
    status: answers.get(guest.params.PARTSTAT?.toUpperCase()) ?? ('needsAction' as const),
    ...(guest.value.toLowerCase() === organizerAddress && { organizer: true }),
    ...(guest.params.ROLE?.includes('OPT-PARTICIPANT') && { optional: true }),
  }));
  const roomNames = texts(
    rooms.map(({ params }) => params.CN),
    maxRooms,
  );
  const attachments = texts(
    event.all('ATTACH').map(({ params }) => params.FILENAME || params['X-FILENAME']),
    maxAttachments,
  );
  const recurrence = recurrenceWords(event.value('RRULE'));
  // DTSTAMP is used only when LAST-MODIFIED is absent, not when its date can't be read.
  const changed = event.first('LAST-MODIFIED') ?? event.first('DTSTAMP');
  const updated = changed && icsInstant(changed.value, changed.params)?.at;
  const uid = event.value('UID');

  // The time of change is compared with undefined, because 0 is a valid instant; for the texts and
  // lists, empty means absent.
  return {
    ...(description && { description }),
    ...(video && { video }),
    ...(others.length > 0 && { links: others }),
    ...(organizer && { organizer: personOf(organizer) }),
    ...(organizer &&
      isListener(organizer.params.CN ?? '', organizer.value) && { organizerSelf: true }),
    ...(guests.length > 0 && { guests: guests.length, attendees }),
    ...(roomNames.length > 0 && { rooms: roomNames }),
    ...(attachments.length > 0 && { attachments }),
    ...(recurrence && { recurrence }),
    ...(updated !== undefined && { updated }),
    ...(uid && { uid }),
  };
}
