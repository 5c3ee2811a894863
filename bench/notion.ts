/*
 * Answers the app's Notion requests from one object in memory, which a test and the routes both
 * change. Connecting begins at start, which returns a consent address. For the web the consent
 * route connects at once and leads back to the page; for an app it passes a code to the app's own
 * link scheme, and finish connects when that code is redeemed. The other routes read and change
 * the same object, so a test's edit shows in the next reply.
 */
import { randomBytes } from 'node:crypto';
import type {
  NotionActivity,
  NotionChoice,
  NotionPage,
  NotionSettings,
  NotionStatus,
} from '@/core/server';
import type { ServerFacts } from './account';
import { type Reply, type Routes, refusal } from './peer';
import { type BenchUser, challengeOf, type Users } from './users';

/** The listener's Notion; a test changes it in place. */
export interface BenchNotion {
  configured: boolean;
  connected: boolean;
  workspace: { name: string; icon?: string };
  settings: NotionSettings;
  /**
   * Milliseconds, set anew at each connect; status shows it only while connected.
   */
  connectedAt?: number;
  /** What the listener shares with the app. */
  pages: NotionPage[];
  activity: NotionActivity[];
}

/**
 * Each call builds new arrays and objects, so one test's changes do not reach another's.
 */
export const benchNotion = (): BenchNotion => ({
  configured: true,
  connected: false,
  workspace: { name: 'Ada’s notes', icon: '🪴' },
  settings: { read: [], writesOn: true, recapOn: false },
  pages: [
    { id: 'page-home', type: 'page', title: 'Home', icon: '🏠', edited: 'yesterday' },
    { id: 'page-trip', type: 'page', title: 'Trip to Oslo' },
    { id: 'data-tasks', type: 'data_source', title: 'Tasks', edited: 'today' },
  ],
  activity: [],
});

/** Saves a change as Notion would take it: a page of the app's own is made in the picked one. */
function withSettings(notion: BenchNotion, change: NotionChoice): NotionSettings {
  // The picked pages come without titles, so read is held back until they are looked up. A change
  // without read keeps the stored list, while an empty list replaces it.
  const { read, ...others } = change;
  const settings = { ...notion.settings, ...others };
  const titleOf = (id: string) => notion.pages.find((page) => page.id === id)?.title ?? '';
  if (read) settings.read = read.map((one) => ({ ...one, title: titleOf(one.id) }));
  if (change.write) {
    const { id, mode } = change.write;
    // In mode "new" the picked page becomes the parent: picking "page-trip" stores the id
    // "page-trip-own" with the parent title "Trip to Oslo". In another mode the picked page itself
    // is written to. The new page is not added to notion.pages.
    settings.write =
      mode === 'new'
        ? { id: `${id}-own`, title: 'Tembrel', mode, parentId: id, parentTitle: titleOf(id) }
        : { id, title: titleOf(id), mode };
  }
  return settings;
}

export function notionRoutes(users: Users, notion: BenchNotion, facts: ServerFacts): Routes {
  // Codes that start gave out and finish has not yet seen, each tied to the user and the challenge
  // it was made for.
  const codes = new Map<string, { user: BenchUser; challenge: string }>();
  const connect = () => Object.assign(notion, { connected: true, connectedAt: Date.now() });
  const goTo = (address: string): Reply => ({ status: 302, headers: { Location: address } });
  const status = (): NotionStatus => {
    const { configured, connected, workspace, settings, connectedAt } = notion;
    return connected
      ? { configured, connected, workspace, settings, connectedAt }
      : { configured, connected };
  };

  return {
    // Notion's own page would ask; here it says yes and comes back at once.
    'GET /notion/consent': ({ query }) => {
      const code = query.get('code');
      // Nothing is connected yet on this path; the app must still bring the code to finish.
      if (code) return goTo(`${facts.appScheme}://notion?code=${code}`);
      connect();
      // A return of "/settings" leads to "/#/settings?notion=connected".
      return goTo(`/#${query.get('return')}?notion=connected`);
    },
    ...users.only({
      'GET /api/notion/status': () => ({ json: status() }),
      'POST /api/notion/start': ({ json, headers }, user) => {
        const { app, cc = '', ...asked } = json as { app?: boolean; cc?: string; return: string };
        const query = new URLSearchParams({ return: asked.return });
        if (app) {
          const code = randomBytes(9).toString('hex');
          codes.set(code, { user, challenge: cc });
          query.set('code', code);
        }
        // Built from the request's own Host header, so the consent page opens at the address by
        // which this request came.
        return { json: { url: `http://${headers.host}/notion/consent?${query}` } };
      },
      'POST /api/notion/finish': ({ json }, user) => {
        const { code = '', verifier = '' } = json as { code?: string; verifier?: string };
        const waiting = codes.get(code);
        // Deleted before the checks, so a code works for one try, even a failed one. An unknown
        // code leaves waiting undefined, which is not the user either, so it gets the same refusal
        // as another user's code or a verifier that does not fit the challenge.
        codes.delete(code);
        if (waiting?.user !== user || waiting.challenge !== challengeOf(verifier))
          return refusal(400, 'code_invalid', 'That connect link expired. Try again.');
        connect();
        return { json: status() };
      },
      'GET /api/notion/pages': ({ query }) => {
        const words = query.get('q')?.toLowerCase() ?? '';
        const items = notion.pages.filter(({ title }) => title.toLowerCase().includes(words));
        return { json: { items } };
      },
      'PUT /api/notion/settings': ({ json }) => {
        notion.settings = withSettings(notion, json as NotionChoice);
        return { json: { settings: notion.settings } };
      },
      'GET /api/notion/context': () => {
        const { read } = notion.settings;
        // The type must match as well as the id. When a test takes a picked page out of
        // notion.pages, the page moves from notes to problems, still under the title saved when it
        // was picked.
        const isThere = ({ id, type }: NotionSettings['read'][number]) =>
          notion.pages.some((page) => page.id === id && page.type === type);
        const notes = read
          .filter(isThere)
          .map(({ id, title }) => ({ id, title, text: 'To do: water the plants' }));
        const problems = read
          .filter((one) => !isThere(one))
          .map(({ title }) => ({ title, message: 'Notion does not show it any more' }));
        return { json: { notes, problems } };
      },
      'GET /api/notion/activity': () => ({ json: { items: notion.activity } }),
      'POST /api/notion/activity/:id/undo': ({ params }) => {
        const entry = notion.activity.find(({ id }) => id === params.id);
        if (!entry) return refusal(404, 'not_found', 'That note is gone already.');
        // Changed in place, so the entry stays in the activity list and shows there as undone.
        Object.assign(entry, { status: 'undone', canUndo: false });
        return { json: { item: entry } };
      },
      'DELETE /api/notion': () => {
        // The pages stay, so connecting again offers the same ones, while the picks and the
        // activity are gone.
        Object.assign(notion, { connected: false, activity: [], settings: { read: [] } });
        return { status: 204 };
      },
    }),
  };
}
