export interface VideoLink {
  provider: string;
  url: string;
}

export interface NamedLink {
  url: string;
  label?: string;
}

export type Attendance = 'accepted' | 'declined' | 'tentative' | 'needsAction';

export interface Attendee {
  name: string;
  status: Attendance;
  organizer?: boolean;
  optional?: boolean;
  /** The listener. */
  self?: boolean;
}

/** An event of any calendar; times in milliseconds since the epoch. */
export interface CalendarEvent {
  id: string;
  title: string;
  start: number;
  end?: number;
  allDay?: boolean;
  location?: string;
  source: 'ics' | 'google';
  description?: string;
  video?: VideoLink;
  links?: NamedLink[];
  organizer?: string;
  guests?: number;
  attendees?: Attendee[];
  rooms?: string[];
  attachments?: string[];
  /** The rule in words. */
  recurrence?: string;
  updated?: number;
  uid?: string;
  /** The listener organizes it. */
  organizerSelf?: boolean;
  /** Waits for the listener's answer. */
  invitation?: boolean;
  myResponse?: Attendance;
  calendarRole?: string;
  /** The name of the calendar it stands in. */
  calendar?: string;
  /** Its own page. */
  link?: string;
}

export interface RemovedEvent {
  id: string;
  cancelled: true;
  declinedByMe?: boolean;
  title?: string;
  start?: number;
}

export type EventChange = CalendarEvent | RemovedEvent;

export interface EmailMessage {
  id: string;
  /** A name and the address in angle brackets, or an address alone. */
  from: string;
  address?: string;
  subject: string;
  snippet?: string;
  body?: string;
  at: number;
  important?: boolean;
  invite?: {
    method?: string;
    answer?: string;
    title?: string;
    eventId?: string;
    uid?: string;
    unknownSender?: boolean;
  };
  threadSize?: number;
  links?: NamedLink[];
}

/** A message as the watch reports it, with what tells people from machines. */
export interface WatchedMessage extends EmailMessage {
  bulk?: boolean;
  /** In a conversation the listener takes part in. */
  reply?: boolean;
  gmailImportant?: boolean;
  starred?: boolean;
}

/** What the listener's AI apps send to the radio. */
export interface InboxItem {
  id: string;
  kind: 'note' | 'segment' | 'song_request' | 'life_event';
  text: string;
  createdAt: number;
  until?: number;
}
