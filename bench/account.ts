/*
 * Starts a test server that answers the account API from memory. The state of each area is an
 * object made here, handed to the functions that build its routes, and then returned on the
 * server. A test therefore works on the same objects as the routes, and needs no request to
 * prepare or inspect them.
 */
import { answerFromSite } from '../scripts/site';
import { accountActionRoutes, BenchActions } from './accountActions';
import { BenchDevices, deviceRoutes } from './accountDevices';
import { SyncedAccounts, syncRoutes } from './accountSync';
import { accountTaskRoutes, type BenchGoogle, benchGoogle } from './accountTasks';
import { aiAppRoutes } from './aiApps';
import { type BenchPlan, benchPlan, planRoutes } from './chatgpt';
import { type BenchNotion, benchNotion, notionRoutes } from './notion';
import { type Call, type Peer, type Routes, refusal, startPeer } from './peer';
import { secretRoutes } from './secrets';
import { ownerRoutes } from './serverOwner';
import { accountRoutes } from './signIn';
import { type BenchSources, benchSources, sourceRoutes } from './sources';
import { Users } from './users';
import { BenchYouTube, youTubeRoutes } from './youTube';

export { refusal };

/** What the server says of itself; a test changes it in place. */
export interface ServerFacts {
  edition: string;
  version: string;
  appScheme: string;
  signIn: Record<string, boolean>;
  signups: boolean;
  chatgptPlan: boolean;
  serverLibrary: boolean;
  /**
   * Further facts are allowed, and go out with `GET /api/config` because that route sends the
   * whole object.
   */
  [more: string]: unknown;
}

export interface AccountServer extends Peer {
  facts: ServerFacts;
  /** Who has an account; a test may add some. */
  users: Users;
  /** The keys that were handed over, by "<user id> <reference>". */
  secrets: Map<string, string>;
  google: BenchGoogle;
  youTube: BenchYouTube;
  actions: BenchActions;
  /** What the accounts hold. */
  synced: SyncedAccounts;
  devices: BenchDevices;
  sources: BenchSources;
  notion: BenchNotion;
  /** The listener's ChatGPT plan. */
  plan: BenchPlan;
}

/**
 * A listener's own server. It serves the built app from its origin, as the real one does, and
 * grows by routes: `server.add({ 'GET /api/me': … })`.
 */
export async function startAccountServer(
  options: { appDir?: string; port?: number; routes?: Routes } = {},
): Promise<AccountServer> {
  // Shared by reference, so after `server.facts.signups = false` the next `GET /api/config` says
  // so. Replacing the `facts` property of the server with a new object would not reach the routes.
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
  const users = new Users();
  const secrets = new Map<string, string>();
  const google = benchGoogle();
  const youTube = new BenchYouTube();
  // Gets the same `google` object as the task routes, so an executed action changes the tasks that
  // they work with.
  const actions = new BenchActions(google);
  const synced = new SyncedAccounts();
  const devices = new BenchDevices();
  // Tells the account's devices to sync, and names the device of the calling session as the
  // origin. `from` is undefined when that session has no device.
  const nudgeOthers = (userId: string, call: Call) => {
    const from = devices.sessions.get(users.sessionKey(call));
    devices.hub.tell(devices.of(userId), { t: 'sync' }, from);
  };
  const sources = benchSources();
  const notion = benchNotion();
  const plan = benchPlan();
  // The route sets are spread into one object: if two of them had the same method and path, the
  // later one would take its place.
  const peer = await startPeer(
    {
      ...accountRoutes(users, facts),
      ...secretRoutes(users, secrets),
      ...syncRoutes(users, synced, nudgeOthers),
      ...deviceRoutes(users, devices),
      ...ownerRoutes(users),
      ...accountTaskRoutes(users, google),
      ...youTubeRoutes(users, youTube),
      ...accountActionRoutes(users, actions),
      ...sourceRoutes(users, sources),
      ...notionRoutes(users, notion, facts),
      ...aiAppRoutes(users),
      ...planRoutes(plan, (routes) => users.only(routes)),
      'GET /api/config': () => ({ json: facts }),
      'GET /api/health': () => ({ json: { ok: true, version: facts.version } }),
      '* /api/*': () => refusal(404, 'not_found', 'No such path'),
    },
    {
      port: options.port,
      cors: true,
      sockets: devices.hub,
      // Reading needs no header. A POST without `x-tembrel: 1`, for example, is answered with 403.
      guard: ({ method, headers }) =>
        /^(GET|HEAD)$/.test(method) || headers['x-tembrel'] === '1'
          ? undefined
          : refusal(403, 'missing_header', 'Writes need the header X-Tembrel'),
      rest: appDir ? (request, response) => answerFromSite(appDir, request, response) : undefined,
    },
  );
  if (options.routes) peer.add(options.routes);
  // Adds the state to the peer itself and returns that same object, so the peer's own members,
  // such as `add`, stay available.
  return Object.assign(peer, {
    facts,
    users,
    secrets,
    google,
    youTube,
    actions,
    synced,
    devices,
    sources,
    notion,
    plan,
  });
}
