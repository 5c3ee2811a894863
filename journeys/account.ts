import type { AccountServer } from '../bench/account';
import type { Records } from '../bench/records';
import { type OpenApp, openApp } from './open';

export const login = { email: 'ada@example.com', password: 'a long password' };

/** A device of Ada's, signed in as she starts the app. */
export async function signedIn(server: AccountServer, records: Records = {}): Promise<OpenApp> {
  if (!server.users.byEmail(login.email)) server.users.add({ name: 'Ada', ...login });
  return openApp({
    origin: server.url,
    records,
    before: async (_, context) => {
      const headers = { 'X-Tembrel': '1' };
      await context.request.post(`${server.url}/api/auth/local/login`, { data: login, headers });
    },
  });
}
