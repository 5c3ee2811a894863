/*
 * Talks to the account server about Notion and carries a connect from start to end. On a phone or
 * desktop `connect` stores a PKCE verifier, sends its challenge along and opens the sign-in; the
 * link that comes back goes to `finishNotionLink`, which takes the verifier out and sends it to
 * the server with the code. In a browser the listener simply goes to the address the server gives.
 * The outcome of a link, and a disconnect, are told as `change` events.
 */
import { deleteKv } from '@/core/db';
import { isDesktop, isNative, openForSignIn, readAppLink } from '@/core/platform';
import { apiRequest, serverClient } from './account';
import { ApiError } from './apiError';
import { queryOf } from './google';
import { notionEvents as events } from './notionEvents';
import { storePkce, takePkce } from './pkce';

export interface NotionPage {
  id: string;
  type: 'page' | 'data_source';
  title: string;
  icon?: string;
  edited?: string;
}

export interface NotionSettings {
  read: Pick<NotionPage, 'id' | 'title' | 'type'>[];
  write?: { id: string; title?: string; mode: string; parentId?: string; parentTitle?: string };
  writesOn?: boolean;
  recapOn?: boolean;
}

/** What the listener picks; the server knows the titles. */
export type NotionChoice = Partial<Omit<NotionSettings, 'read'>> & {
  read?: Pick<NotionPage, 'id' | 'type'>[];
};

export interface NotionStatus {
  configured: boolean;
  connected: boolean;
  workspace?: { name: string; icon?: string };
  settings?: NotionSettings;
  connectedAt?: number;
}

export interface NotionNote {
  id?: string;
  title: string;
  edited?: string;
  text: string;
}

export interface NotionActivity {
  id: string;
  kind: string;
  text: string;
  at: number;
  source: 'call' | 'app' | 'recap';
  status: string;
  error?: string;
  pageTitle?: string;
  canUndo?: boolean;
}

export interface NotionWrite {
  kind: string;
  text: string;
  source?: string;
  ref?: string;
}

/** The cached notes. */
export const notionCacheKey = 'notion:context';

const pkceKey = 'notion:pkce';

/**
 * An empty zone becomes undefined, which both `queryOf` and `JSON.stringify` leave out.
 */
const timeZone = () => ({ tz: Intl.DateTimeFormat().resolvedOptions().timeZone || undefined });

export const notionClient = {
  on: events.on,

  get reachable(): boolean {
    return serverClient.ready;
  },

  status: () => apiRequest<NotionStatus>('GET', '/api/notion/status'),

  // Resolves once the sign-in has been opened, not once Notion is connected; in the app the
  // outcome follows as a `change` event.
  async connect(returnTo = '/settings/connections'): Promise<void> {
    const start = (body: object) =>
      apiRequest<{ url: string }>('POST', '/api/notion/start', { ...body, return: returnTo });
    if (!isNative && !isDesktop) {
      const { url } = await start({});
      // With a server elsewhere the app's page has to stay open.
      if (serverClient.baseUrl) window.open(url, '_blank', 'noopener');
      else location.assign(url);
      return;
    }
    // Stored before the sign-in opens, so that the verifier is there when the link returns. A
    // second connect writes to the same key, so only the last one begun can be finished.
    const challenge = await storePkce(pkceKey);
    const { url } = await start({ app: true, cc: challenge });
    await openForSignIn(url);
  },

  async disconnect(): Promise<void> {
    // The server comes first: if this request fails, the cached notes stay and no event is sent.
    await apiRequest('DELETE', '/api/notion');
    await deleteKv(notionCacheKey);
    events.emit('change', { connected: false });
  },

  pages: (query = '') =>
    apiRequest<{ items: NotionPage[] }>(
      'GET',
      `/api/notion/pages${queryOf({ q: query, ...timeZone() })}`,
    ),

  saveSettings: (settings: NotionChoice) =>
    apiRequest<{ settings: NotionSettings }>('PUT', '/api/notion/settings', settings, {
      timeoutMs: 45_000,
    }),

  context: () =>
    apiRequest<{ notes: NotionNote[]; problems?: { title: string; message: string }[] }>(
      'GET',
      `/api/notion/context${queryOf(timeZone())}`,
    ),

  write: (body: NotionWrite) =>
    apiRequest<{ ok: boolean; pageTitle?: string; code?: string }>(
      'POST',
      '/api/notion/write',
      { ...body, ...timeZone() },
      { timeoutMs: 15_000 },
    ),

  recap: (day: string, text: string) =>
    apiRequest<{ ok: boolean; code?: string }>('POST', '/api/notion/recap', {
      day,
      text,
      ...timeZone(),
    }),

  activity: () => apiRequest<{ items: NotionActivity[] }>('GET', '/api/notion/activity'),

  undo: (id: string) => apiRequest('POST', `/api/notion/activity/${encodeURIComponent(id)}/undo`),
};

/** Ends a connect that came back by an app link; false for any other link. */
export async function finishNotionLink(
  link: string,
  wait?: () => Promise<unknown>,
): Promise<boolean> {
  const { target, query } = readAppLink(link) ?? {};
  // A true further down means that the link was Notion's and has been dealt with, not that the
  // connect succeeded.
  if (target !== 'notion' || !query) return false;
  const refusal = query.get('error');
  const code = query.get('code');
  // Taken before the link's contents are judged, so a refused or incomplete link uses the verifier
  // up as well and a new connect has to be started.
  const verifier = await takePkce(pkceKey);
  const fail = (reason: string) =>
    events.emit('change', { error: notionErrorText(reason), code: reason, link: true });

  // A refusal wins over a code; with neither, `state_invalid` gives the text for an expired link.
  if (refusal || !code) fail(refusal || 'state_invalid');
  else if (!verifier) fail('code_invalid');
  else {
    try {
      // Inside the try, so that a failed wait is told as an event too and the code is not sent.
      await wait?.();
      await apiRequest('POST', '/api/notion/finish', { code, verifier });
      events.emit('change', { connected: true, link: true });
    } catch (error) {
      if (error instanceof ApiError) fail(error.code);
      else events.emit('change', { error: String(error), link: true });
    }
  }
  return true;
}

const expired = 'That connect link expired. Try again.';
const unfinished = 'Notion did not finish the connection. Try again.';

/**
 * A Map finds just its own keys, so a code such as `constructor` does not hit an inherited
 * property, as it would in a plain object.
 */
const errorTexts = new Map(
  Object.entries({
    access_denied: 'You cancelled on Notion. Nothing was connected.',
    state_invalid: expired,
    link_expired: expired,
    code_invalid: expired,
    provider_disabled: 'Notion is not set up on this server.',
    token_exchange_failed: unfinished,
    token_revoked: unfinished,
  }),
);

/**
 * An unknown code is shown only when it is 1 to 40 lower-case letters and underscores:
 * `rate_limited` appears as it is, while `Bad code` becomes `error`.
 */
export const notionErrorText = (code: string): string =>
  errorTexts.get(code) ??
  `Notion could not connect (${/^[a-z_]{1,40}$/.test(code) ? code : 'error'}).`;
