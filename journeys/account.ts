import type { AccountServer } from '../bench/account';
import type { OpenOptions } from '../bench/open';
import { type OpenApp, openApp } from './open';

export const login = { email: 'ada@example.com', password: 'a long password' };

/** A device of Ada's, signed in as she starts the app. */
export async function signedIn(
  server: AccountServer,
  { before, ...options }: Partial<OpenOptions> = {},
): Promise<OpenApp> {
  if (!server.users.byEmail(login.email)) server.users.add({ name: 'Ada', ...login });
  return openApp({
    origin: server.url,
    ...options,
    before: async (page, context) => {
      const headers = { 'X-Tembrel': '1' };
      await context.request.post(`${server.url}/api/auth/local/login`, { data: login, headers });
      await before?.(page, context);
    },
  });
}
