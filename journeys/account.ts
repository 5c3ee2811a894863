/*
 * Signs browsers in to a bench account server as one fixed user, so journeys can open several
 * devices of the same account.
 */
import type { BrowserContext } from 'playwright-core';
import type { AccountServer } from '../bench/account';
import type { OpenOptions } from '../bench/open';
import { type OpenApp, openApp } from './open';

export const login = { email: 'ada@example.com', password: 'a long password' };

/** Gives a browser Ada's session. */
export async function signInAs(server: AccountServer, context: BrowserContext): Promise<void> {
  // Added once only, since a second device signs in to the same server.
  if (!server.users.byEmail(login.email)) server.users.add({ name: 'Ada', ...login });
  const headers = { 'X-Tembrel': '1' };
  await context.request.post(`${server.url}/api/auth/local/login`, { data: login, headers });
}

/** A device of Ada's, signed in as she starts the app. */
export async function signedIn(
  server: AccountServer,
  { before, ...options }: Partial<OpenOptions> = {},
): Promise<OpenApp> {
  return openApp({
    origin: server.url,
    ...options,
    // The session comes first, so the caller's own hook already runs signed in.
    before: async (page, context) => {
      await signInAs(server, context);
      await before?.(page, context);
    },
  });
}
