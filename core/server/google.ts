/*
 * Wraps the server's calendar, mail, IMAP and YouTube endpoints as typed calls. Each method builds
 * a path, and sometimes a body, and hands it to `apiRequest`, so failures reach the caller as that
 * function raises them. Optional query values go through `queryOf`, which the Notion client uses
 * too. Nothing is kept between calls: the place where a watch or a playlist goes on is for the
 * caller to remember and pass in.
 */
import { apiRequest } from './account';
import type { CalendarEvent, EmailMessage, EventChange, WatchedMessage } from './sources';

/**
 * Either part may be absent, so test for each before using it.
 */
export interface GoogleWatch {
  calendar?: { changed: EventChange[]; checkedAt: number };
  gmail?: { messages: WatchedMessage[]; historyId?: string };
}

export interface ImapSettings {
  host: string;
  port: number;
  secure: boolean;
  user: string;
  password?: string;
}

export interface ImapAccount extends Partial<ImapSettings> {
  configured: boolean;
}

export interface YouTubePlaylist {
  id: string;
  title: string;
  count?: number;
  thumbnail?: string;
  liked?: boolean;
}

export interface YouTubeVideo {
  videoId: string;
  title: string;
  channel?: string;
  durationMs?: number;
  thumbnail?: string;
  /** False when its owner lets it play on YouTube alone. */
  embeddable?: boolean;
}

/** An entry whose video is gone has no id. */
export type YouTubeItem = Partial<YouTubeVideo>;

export interface YouTubePage {
  items: YouTubeItem[];
  /** Of the whole playlist. */
  total?: number;
  /** Where the next page begins. */
  next?: string;
  /** What the page leaves out, and why. */
  left?: { private?: number; deleted?: number; unavailable?: number };
}

/** A query of the values that are there. */
export function queryOf(values: Record<string, string | number | undefined>): string {
  // Zero stays in: only undefined and the empty string are dropped, so `{ q: '', max: 0 }` becomes
  // `?max=0`.
  const given = Object.entries(values).filter(([, value]) => value !== undefined && value !== '');
  const query = new URLSearchParams(given.map(([name, value]) => [name, String(value)]));
  // With no value left there is no bare `?` either, so the result can be put straight after a
  // path.
  return given.length > 0 ? `?${query}` : '';
}

export const googleApi = {
  calendar: (hours = 36) =>
    apiRequest<{ events: CalendarEvent[]; calendars?: number; timeZone?: string }>(
      'GET',
      `/api/google/calendar?hours=${hours}`,
    ),
  /** What changed since the given time and place in the mail's history. */
  watch: (since: { since?: number; historyId?: string } = {}) =>
    apiRequest<GoogleWatch>('GET', `/api/google/watch${queryOf(since)}`),
  email: (max = 10) =>
    apiRequest<{ messages: EmailMessage[]; unread?: number }>(
      'GET',
      `/api/google/gmail?max=${max}`,
    ),
  fetchText: (url: string) => apiRequest<{ text: string }>('POST', '/api/fetch-text', { url }),
  googleStatus: () =>
    apiRequest<{ connected?: boolean; email?: string; scopes?: string[] }>(
      'GET',
      '/api/google/status',
    ),
  imap: {
    get: () => apiRequest<ImapAccount>('GET', '/api/imap'),
    test: (settings: ImapSettings) =>
      apiRequest<{ unread?: number }>('POST', '/api/imap/test', settings),
    save: (settings: ImapSettings) => apiRequest<{ unread?: number }>('PUT', '/api/imap', settings),
    remove: () => apiRequest('DELETE', '/api/imap'),
    summary: (max = 10) =>
      apiRequest<{ messages: EmailMessage[]; unread?: number }>(
        'GET',
        `/api/imap/summary?max=${max}`,
      ),
  },
};

/**
 * Applies to playlist pages alone; the other calls here keep the default limit of `apiRequest`.
 */
const pageTimeoutMs = 60_000;

export const googleYouTubeApi = {
  playlists: () =>
    apiRequest<{ playlists: YouTubePlaylist[] }>('GET', '/api/google/youtube/playlists'),
  // With a limit of 50 and no token the query is `?paged=1&limit=50`. To go on, pass the `next` of
  // one page as the `pageToken` of the following call.
  playlist: (id: string, limit: number, pageToken?: string) =>
    apiRequest<YouTubePage>(
      'GET',
      `/api/google/youtube/playlist/${encodeURIComponent(id)}${queryOf({ paged: 1, limit, pageToken })}`,
      undefined,
      { timeoutMs: pageTimeoutMs },
    ),
  search: (q: string, max: number) =>
    apiRequest<{ items?: YouTubeItem[] }>(
      'GET',
      `/api/google/youtube/search${queryOf({ q, max })}`,
    ),
};
