import { answerFromSite } from '../scripts/site';
import { type Peer, type Reply, type Routes, startPeer } from './peer';

export const refusal = (status: number, code: string, message: string): Reply => ({
  status,
  json: { error: { code, message } },
});

/** What the server says of itself; a test changes it in place. */
export interface ServerFacts {
  edition: string;
  version: string;
  appScheme: string;
  signIn: Record<string, boolean>;
  signups: boolean;
  chatgptPlan: boolean;
  serverLibrary: boolean;
  [more: string]: unknown;
}

export interface AccountServer extends Peer {
  facts: ServerFacts;
}

/**
 * A listener's own server. It serves the built app from its origin, as the real one does, and
 * grows by routes: `server.add({ 'GET /api/me': … })`.
 */
export async function startAccountServer(
  options: { appDir?: string; port?: number; routes?: Routes } = {},
): Promise<AccountServer> {
  const facts: ServerFacts = {
    edition: 'selfhost',
    version: '0.1.26',
    appScheme: 'tembrel',
    signIn: { local: true },
    signups: true,
    chatgptPlan: false,
    serverLibrary: false,
  };
  const { appDir } = options;
  const peer = await startPeer(
    {
      ...options.routes,
      'GET /api/config': () => ({ json: facts }),
      'GET /api/health': () => ({ json: { ok: true, version: facts.version } }),
      '* /api/*': () => refusal(404, 'not_found', 'No such path'),
    },
    {
      port: options.port,
      cors: true,
      guard: ({ method, headers }) =>
        /^(GET|HEAD)$/.test(method) || headers['x-tembrel'] === '1'
          ? undefined
          : refusal(403, 'missing_header', 'Writes need the header X-Tembrel'),
      rest: appDir ? (request, response) => answerFromSite(appDir, request, response) : undefined,
    },
  );
  return Object.assign(peer, { facts });
}
