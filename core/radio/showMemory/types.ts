/** Something a host said on air that the hosts of its station remember. */
export interface ShowMemoryEntry {
  id: string;
  /** The break it was said in. */
  show: string;
  at: number;
  /** The local day, YYYY-MM-DD. */
  day: string;
  /** The hosts on the mic. */
  audience: string[];
  speaker: string;
  name: string;
  /** The listener may correct it; `quote` stays as it was aired. */
  text: string;
  quote: string;
  kind: 'question' | 'promise' | 'detail' | 'occasion' | 'line';
  /** Whom a question is put to; a promise is put to the host who gave it. */
  to?: string;
  toName?: string;
  /** The other host who spoke last in the same break. */
  partner?: string;
  partnerName?: string;
  replyTo?: string;
  /** The entry that answered this one; "manual" when the listener closed it. */
  answeredBy?: string;
  /** When a host last came back to it. */
  lastUsed?: number;
  corrected?: boolean;
  kept?: boolean;
  /** On how many days the two hosts of a pair were on air together. */
  sharedDays?: number;
  lastSharedDay?: string;
}

/** What the hosts carry from earlier breaks into the next one. */
export interface ShowBrief {
  history: Pick<ShowMemoryEntry, 'speaker' | 'name' | 'text' | 'audience'>[];
  question?: ShowMemoryEntry;
  memory?: ShowMemoryEntry;
  recent?: ShowMemoryEntry;
}
