import { apiRequest } from './account';
import type { CalendarEvent, EmailMessage, EventChange, WatchedMessage } from './sources';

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
  artUrl?: string;
  liked?: boolean;
}

export interface YouTubeItem {
  videoId?: string;
  title?: string;
  [field: string]: unknown;
}

/** A query of the values that are there. */
export function queryOf(values: Record<string, string | number | undefined>): string {
  const given = Object.entries(values).filter(([, value]) => value !== undefined && value !== '');
  const query = new URLSearchParams(given.map(([name, value]) => [name, String(value)]));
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

export const googleYouTubeApi = {
  playlists: () =>
    apiRequest<{ playlists: YouTubePlaylist[] }>('GET', '/api/google/youtube/playlists'),
  playlist: (id: string, limit = 200) =>
    apiRequest<{ items: YouTubeItem[] }>(
      'GET',
      `/api/google/youtube/playlist/${encodeURIComponent(id)}?limit=${limit}`,
    ),
  search: (query: string, options: { music?: boolean; max?: number } = {}) =>
    apiRequest<{ items: YouTubeItem[] }>(
      'GET',
      `/api/google/youtube/search${queryOf({
        q: query,
        music: options.music === false ? 0 : undefined,
        max: options.max,
      })}`,
    ),
};
