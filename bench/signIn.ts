/*
 * Answers the sign-in and account requests of the app against the users held in `users`. Password
 * and e-mail sign-ins end in `users.signIn` at once. A provider sign-in does so only in a browser;
 * for the app it leaves a one-time code, which the app trades in with the verifier behind its
 * challenge. Linking a provider from the app starts one step earlier, with a ticket that names the
 * user. Codes and tickets live in two maps shared by the handlers and leave them only through
 * `take`.
 */
import { randomBytes } from 'node:crypto';
import type { ServerFacts } from './account';
import { type Call, type Reply, type Routes, refusal } from './peer';
import { type BenchUser, challengeOf, shown, type Users } from './users';

/** A sign-in that waits for the app to fetch it with the secret it began with. */
interface Waiting {
  user: BenchUser;
  /**
   * Compared with `challengeOf(verifier)` when the code is redeemed, so the code alone is not
   * enough.
   */
  challenge: string;
}

const minPassword = 8;
/** What every e-mail with a code holds here. */
const emailCode = '123456';

/**
 * The body's shape is not checked, hence `Partial`. A request without JSON reads as an empty
 * object, so callers can destructure it and set defaults.
 */
const bodyOf = <Body>({ json }: Call): Partial<Body> => (json ?? {}) as Partial<Body>;

const redirect = (address: string): Reply => ({ status: 302, headers: { Location: address } });

/** Sign-in and the account itself. */
export function accountRoutes(users: Users, facts: ServerFacts): Routes {
  const codes = new Map<string, Waiting>();
  // Carries a signed-in app user into a provider start, which looks there for the user instead of
  // asking `users.of`.
  const tickets = new Map<string, BenchUser>();

  const ticketFor = <Value>(map: Map<string, Value>, value: Value): string => {
    const key = randomBytes(9).toString('hex');
    map.set(key, value);
    return key;
  };
  /** Once only. */
  const take = <Value>(map: Map<string, Value>, key = ''): Value | undefined => {
    // The entry goes before anyone judges the value, so a failed attempt uses it up as well.
    const value = map.get(key);
    map.delete(key);
    return value;
  };

  const linkProvider = (user: BenchUser, provider: string, scopes: string[]): void => {
    user.identities ??= [];
    const known = user.identities.find((identity) => identity.provider === provider);
    const label = user.email ?? `ada@${provider}.example`;
    // Scopes only grow: "calendar" held and "calendar,gmail" asked leaves one of each, and a start
    // without scopes removes none.
    if (known) known.scopes = [...new Set([...(known.scopes ?? []), ...scopes])];
    else user.identities.push({ provider, label, scopes });
  };

  /** Nobody asks here: the provider's page would say yes and come back at once. */
  const startProvider = (call: Call): Reply => {
    const { query, params } = call;
    const { provider = '' } = params;
    const app = query.get('app') === '1';
    const link = query.get('link') ?? '';
    // The app gets the result through its own URL scheme, a browser in the hash route it named. A
    // return of "/settings?tab=a" with `linked=google` becomes "/#/settings?tab=a&linked=google".
    const back = (values: Record<string, string>) => {
      const result = new URLSearchParams(values);
      if (app) return redirect(`${facts.appScheme}://auth?${result}`);
      const [route = '/', asked = ''] = (query.get('return') ?? '/').split('?');
      return redirect(
        `/#${route}?${new URLSearchParams([...new URLSearchParams(asked), ...result])}`,
      );
    };
    if (!facts.signIn[provider]) return back({ error: 'provider_disabled' });
    const scopes = query.get('scopes')?.split(',') ?? [];
    // The app proves who is linking with a ticket, a browser with its session. Without `link` this
    // is a plain sign-in and stays undefined.
    const linking = app ? take(tickets, link) : link === '1' ? users.of(call) : undefined;
    // Stops a used ticket or a missing session from turning into a sign-in to some other account.
    if (link && !linking) return back({ error: 'link_expired' });
    const email = `ada@${provider}.example`;
    // Looking up the address before adding makes a second start with the same provider land in the
    // same account.
    const user = linking ?? users.byEmail(email) ?? users.add({ name: 'Ada', email });
    linkProvider(user, provider, scopes);
    if (!app) {
      if (linking) return back({ linked: provider });
      return withCookie(back({ signedIn: provider }), users.signIn(user, false));
    }
    const challenge = query.get('cc') ?? '';
    // The name of the parameter tells the app whether the code finishes a link or a sign-in. Both
    // routes redeem it through `fetchCode`.
    return back({ [linking ? 'linkcode' : 'code']: ticketFor(codes, { user, challenge }) });
  };

  const fetchCode = (call: Call): BenchUser | undefined => {
    const { code, verifier = '' } = bodyOf<{ code: string; verifier: string }>(call);
    const waiting = take(codes, code);
    // A wrong verifier has already spent the code, so trying again with the right one fails, too.
    return waiting?.challenge === challengeOf(verifier) ? waiting.user : undefined;
  };
  const badCode = refusal(400, 'link_expired', 'The link expired. Try again.');
  const needed = refusal(
    400,
    'invalid_request',
    `Use a password of at least ${minPassword} characters.`,
  );

  // The routes listed before `users.only` must work for callers who are not signed in. Those
  // inside it are handed their user.
  return {
    'GET /auth/:provider/start': startProvider,
    'POST /api/auth/exchange': (call) => {
      const user = fetchCode(call);
      return user ? users.signIn(user, true) : badCode;
    },
    'POST /api/auth/local/signup': (call) => {
      const { email, password = '', name, app } = bodyOf<SignUp>(call);
      if (!facts.signups)
        return refusal(403, 'signups_closed', 'This server is not taking new accounts.');
      if (!email || password.length < minPassword) return needed;
      if (users.byEmail(email))
        return refusal(409, 'email_taken', 'There is already an account with that email.');
      return users.signIn(users.add({ email, password, name }), app === true);
    },
    'POST /api/auth/local/login': (call) => {
      const { email = '', password, app } = bodyOf<SignUp>(call);
      const user = users.byEmail(email);
      // An account made through a provider has no password. Without the first check, a request
      // that leaves the password out would match it, undefined against undefined.
      if (!password || user?.password !== password)
        return refusal(401, 'wrong_password', 'Wrong email or password.');
      return users.signIn(user, app === true);
    },
    'POST /api/auth/email/start': () => ({ json: { minutes: 10 } }),
    'POST /api/auth/email/verify': (call) => {
      const { email = '', code, app } = bodyOf<SignUp & { code: string }>(call);
      if (code !== emailCode)
        return refusal(400, 'wrong_code', 'That code is not right. Check the email and try again.');
      // A signed-in caller keeps the account and gets the address. Otherwise the address finds its
      // account or starts a new one.
      const user = users.of(call) ?? users.byEmail(email) ?? users.add({ email });
      Object.assign(user, { email, emailVerified: true });
      return users.signIn(user, app === true);
    },
    'POST /api/auth/logout': (call) => {
      users.signOut(call);
      return { status: 204 };
    },
    ...users.only({
      'POST /api/auth/link-ticket': (_, user) => ({ json: { ticket: ticketFor(tickets, user) } }),
      'POST /api/auth/link/finish': (call) => (fetchCode(call) ? { json: { ok: true } } : badCode),
      'GET /api/me': (call, user) => ({ json: { user: shown(user), kind: users.kindOf(call) } }),
      'PATCH /api/me': (call, user) => {
        user.name = bodyOf<{ name: string }>(call).name ?? user.name;
        return { json: { user: shown(user) } };
      },
      'DELETE /api/me': (_, user) => {
        users.remove(user);
        return { status: 204 };
      },
      'DELETE /api/me/sessions': (call, user) => {
        users.signOutAll(user, bodyOf<{ keepThis: boolean }>(call).keepThis ? call : undefined);
        return { status: 204 };
      },
      'PUT /api/me/password': (call, user) => {
        const { password = '', email, current } = bodyOf<SignUp & { current: string }>(call);
        // An account without a password may set its first one without naming a current one.
        if (user.password !== undefined && user.password !== current)
          return refusal(403, 'wrong_password', 'Your current password is not right.');
        if (password.length < minPassword) return needed;
        // An address already held stays. The one sent along only fills a gap.
        Object.assign(user, { password, email: user.email ?? email });
        return { json: { user: shown(user) } };
      },
      'DELETE /api/me/identities/:provider': ({ params }, user) => {
        // "local" stands for the password, which is no entry in `identities`. Once it is cleared,
        // the next one can be set without `current`.
        if (params.provider === 'local') user.password = undefined;
        user.identities = user.identities?.filter(({ provider }) => provider !== params.provider);
        return { json: { user: shown(user) } };
      },
    }),
  };
}

interface SignUp {
  email: string;
  password: string;
  name: string;
  app: boolean;
}

/**
 * Status and address stay those of the redirect. From the sign-in's reply only the headers are
 * taken, and they win where names meet.
 */
const withCookie = (reply: Reply, { headers }: Reply): Reply => ({
  ...reply,
  headers: { ...reply.headers, ...headers },
});
