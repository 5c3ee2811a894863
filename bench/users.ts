import { createHash, randomBytes } from 'node:crypto';
import type { SessionUser } from '@/core/server';
import { type Answer, type Call, type Reply, type Routes, refusal } from './peer';

export interface BenchUser extends SessionUser {
  password?: string;
}

/** What the user has let the server read at their providers. */
export const scopesOf = ({ identities = [] }: BenchUser): string[] =>
  identities.flatMap(({ scopes = [] }) => scopes);

interface BenchSession {
  user: BenchUser;
  /** What the request carries: a cookie of the page's own origin, or an app's token. */
  key: string;
  app: boolean;
}

/** Answers a request of somebody who is signed in. */
export type UserAnswer = (call: Call, user: BenchUser) => Reply | Promise<Reply>;

const cookieName = 'tembrel_session';

/** Who has an account on the server, and who is signed in where. */
export class Users {
  readonly all: BenchUser[] = [];
  #sessions: BenchSession[] = [];

  /**
   * Routes that want a signed-in user; anybody else gets 401 "not_signed_in". A file of routes is
   * a function of the users, and is listed in `startAccountServer`:
   * `export const syncRoutes = (users: Users) => users.only({ 'GET /api/sync': (call, user) => … })`
   */
  only(routes: Record<string, UserAnswer>): Routes {
    const guarded = Object.entries(routes).map(([route, answer]): [string, Answer] => [
      route,
      (call) => {
        const user = this.of(call);
        return user ? answer(call, user) : refusal(401, 'not_signed_in', 'Sign in first');
      },
    ]);
    return Object.fromEntries(guarded);
  }

  of(call: Call): BenchUser | undefined {
    return this.#sessionOf(call)?.user;
  }

  add(user: Partial<BenchUser>): BenchUser {
    const made: BenchUser = {
      id: `user-${this.all.length + 1}`,
      emailVerified: true,
      identities: [],
      // Whoever comes first runs the server.
      admin: this.all.length === 0,
      serverOwner: this.all.length === 0,
      ...user,
    };
    this.all.push(made);
    return made;
  }

  byEmail(email: string): BenchUser | undefined {
    return this.all.find((user) => user.email?.toLowerCase() === email.trim().toLowerCase());
  }

  /** A token for an app; the page of the server's own origin gets a cookie that scripts can't read. */
  signIn(user: BenchUser, app: boolean): Reply {
    const key = randomBytes(18).toString('base64url');
    this.#sessions.push({ user, key, app });
    const session = { user: shown(user), kind: app ? 'app' : 'web' };
    if (app) return { json: { ...session, token: key } };
    return {
      json: session,
      headers: { 'Set-Cookie': `${cookieName}=${key}; Path=/; HttpOnly; SameSite=Lax` },
    };
  }

  signOut(call: Call): void {
    const session = this.#sessionOf(call);
    this.#sessions = this.#sessions.filter((other) => other !== session);
  }

  /** Ends a user's sessions everywhere, or everywhere else. */
  signOutAll(user: BenchUser, keep?: Call): void {
    const kept = keep && this.#sessionOf(keep);
    this.#sessions = this.#sessions.filter((other) => other.user !== user || other === kept);
  }

  remove(user: BenchUser): void {
    this.signOutAll(user);
    this.all.splice(this.all.indexOf(user), 1);
  }

  kindOf(call: Call): string {
    return this.#sessionOf(call)?.app ? 'app' : 'web';
  }

  /** Tells one sign-in from another. */
  sessionKey(call: Call): string {
    return this.#sessionOf(call)?.key ?? '';
  }

  #sessionOf({ headers }: Call): BenchSession | undefined {
    const token = /^Bearer (.+)$/.exec(headers.authorization ?? '')?.[1];
    const cookie = new RegExp(`${cookieName}=([^;]+)`).exec(headers.cookie ?? '')?.[1];
    return this.#sessions.find(({ key, app }) => key === (app ? token : cookie));
  }
}

/** The user as the server sends it. */
export const shown = ({ password, ...user }: BenchUser): SessionUser => ({
  ...user,
  hasPassword: password !== undefined,
});

/** The fingerprint that a sign-in by app link starts with, of the secret it ends with. */
export const challengeOf = (verifier: string): string =>
  createHash('sha256').update(verifier).digest('base64url');
