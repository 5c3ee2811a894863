import type { BreakRecord, LifeEvent, ProfileReminder, SongSummary } from '@/core/db';
import type {
  CalendarEvent,
  EmailMessage,
  Headline,
  HeadsUp,
  InboxItem,
  Weather,
} from '@/core/headsup';
import type { StationFocus } from '@/core/music';
import type { DayPart } from '@/core/text';

/** What the hosts know at one moment. A source that has nothing to tell is absent. */
export interface ContextPacket {
  now: {
    /** In UTC. */
    iso: string;
    /** Full date and time as the device writes them. */
    local: string;
    partOfDay: DayPart;
    weekday: string;
  };
  listener: {
    name: string;
    callMe: string;
    about: string;
    interests: string[];
    avoid: string[];
  };
  songBefore?: SongSummary;
  songAfter?: SongSummary;
  upcomingSongs: SongSummary[];
  weather?: Weather;
  calendar?: CalendarEvent[];
  email?: EmailMessage[];
  news?: Headline[];
  /** Calendar and mail as they came. Your list warns of what the hosts leave out. */
  asReceived?: { calendar?: CalendarEvent[]; email?: EmailMessage[] };
  lifeEvents?: LifeEvent[];
  notes?: string[];
  reminders?: ProfileReminder[];
  inbox?: InboxItem[];
  /** The station's latest, newest first. */
  recentBreaks: BreakRecord[];
  headsUps?: HeadsUp[];
  /** The video window is hidden. */
  youtubeHidden?: true;
  focus?: {
    words: string;
    names: string[];
    scope: StationFocus['scope'];
    /** When it was set. */
    at: number;
  };
}
