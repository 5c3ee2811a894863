/*
 * Answers the routes for connectors, for the log of lookups and for fetching the text of a page.
 * Connectors and lookups live in two maps in memory, one list per signed-in user, and last as long
 * as the routes do. Fetching a page keeps nothing and makes a real request.
 */
import { randomBytes } from 'node:crypto';
import type { LookupLogEntry } from '@/core/research';
import type { Connector } from '@/core/server';
import { type Routes, refusal } from './peer';
import type { BenchUser, Users } from './users';

/** The connections of the listener's AI apps, what the hosts looked up, and reading for the page. */
export function aiAppRoutes(users: Users): Routes {
  const connectors = new Map<BenchUser, Connector[]>();
  const lookups = new Map<BenchUser, LookupLogEntry[]>();
  // A user without entries gets a fresh empty list that is not in the map, so a change has to be
  // stored with `set`.
  const of = <Entry>(map: Map<BenchUser, Entry[]>, user: BenchUser) => map.get(user) ?? [];

  return users.only({
    'GET /api/connectors': (_, user) => ({ json: { connectors: of(connectors, user) } }),
    'POST /api/connectors': ({ json, headers }, user) => {
      const key = randomBytes(12).toString('hex');
      const { name } = json as { name: string };
      // The key has 24 hex digits: the whole of it goes into the address, the first 8 are the id
      // that a deletion names.
      const made = { id: key.slice(0, 8), name, url: `http://${headers.host}/mcp/${key}` };
      connectors.set(user, [...of(connectors, user), made]);
      return { json: made };
    },
    'DELETE /api/connectors/:id': ({ params }, user) => {
      const left = of(connectors, user).filter(({ id }) => id !== params.id);
      connectors.set(user, left);
      return { status: 204 };
    },
    'GET /api/agent/lookups': ({ query }, user) => ({
      json: { lookups: of(lookups, user).slice(0, Number(query.get('limit'))) },
    }),
    'POST /api/agent/lookups': ({ json }, user) => {
      const { items } = json as { items: LookupLogEntry[] };
      // The last one sent comes first: after [a, b] and then [c] the list is c, b, a, and a limit
      // of 2 gives c and b.
      lookups.set(user, [...items.toReversed(), ...of(lookups, user)]);
      return { status: 204 };
    },
    'DELETE /api/agent/lookups': (_, user) => {
      lookups.delete(user);
      return { status: 204 };
    },
    'POST /api/fetch-text': async ({ json }) => {
      const { url } = json as { url: string };
      const { host } = new URL(url);
      const signal = AbortSignal.timeout(12_000);
      const answer = await fetch(url, { signal }).catch(() => undefined);
      if (!answer) return refusal(502, 'unreachable', `${host} could not be reached`);
      return answer.ok
        ? { json: { text: await answer.text() } }
        : refusal(502, 'refused', `${host} answered ${answer.status}`);
    },
  });
}
