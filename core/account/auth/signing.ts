/*
 * Sends the sign-ins, links and account changes a listener asks for to the server. Provider
 * sign-ins go through the one shared `ProviderSignIn`, while the answers to a password or an
 * e-mail code reach the session store by `sessions.adopt`, which also clears a sign-out still
 * owed. Changes to the signed-in user are written back with `sessions.set`, so that the client,
 * the stored record and whoever follows `change` get the new user.
 */
import { openForSignIn } from '@/core/platform';
import {
  type AccountSession,
  ApiError,
  apiRequest,
  type SessionUser,
  serverClient,
} from '@/core/server';
import { ProviderSignIn } from './providers';
import { isAppMode, sessions } from './session';

export interface Credentials {
  email: string;
  password: string;
  name?: string;
  /** Makes the account. */
  create?: boolean;
}

export const providers = new ProviderSignIn({
  client: serverClient,
  sessions,
  isAppMode,
  open: openForSignIn,
});

/** With "local" by e-mail and password, otherwise with an account at that provider. */
export async function signIn(
  method: string,
  credentials?: Credentials,
  options: { scopes?: string[]; returnTo?: string } = {},
): Promise<AccountSession | undefined> {
  needServer();
  if (method !== 'local') return providers.start(method, { returnTo: '/', ...options });
  if (!credentials?.email || !credentials.password) {
    throw new ApiError(400, 'invalid_request', 'Enter your email and password');
  }
  // `create` only picks the path and stays out of the body; a `name`, if given, is sent on both
  // paths.
  const { create, ...given } = credentials;
  const path = create ? '/api/auth/local/signup' : '/api/auth/local/login';
  return sessions.adopt(await apiRequest('POST', path, { ...given, app: isAppMode() }));
}

export async function link(
  provider: string,
  returnTo = currentRoute(),
): Promise<AccountSession | undefined> {
  needServer();
  return providers.start(provider, { link: true, returnTo });
}

/** More rights at Google, for the signed-in account where there is one. */
export async function connectGoogle(
  scopes: string[],
  returnTo = currentRoute(),
): Promise<AccountSession | undefined> {
  needServer();
  return providers.start('google', { scopes, link: serverClient.signedIn, returnTo });
}

/** The server's answer says for how long the code works. */
export const startEmail = (email: string): Promise<{ minutes: number }> =>
  apiRequest('POST', '/api/auth/email/start', { email });

/** Signs in, or confirms the address of the signed-in account. */
export async function verifyEmail(email: string, code: string): Promise<AccountSession> {
  const body = { email, code, app: isAppMode() };
  // When the answer has no token, the one held now is kept; adopting the bare answer would replace
  // the session with one that has none.
  const { token = serverClient.session?.token, ...session } = await apiRequest<AccountSession>(
    'POST',
    '/api/auth/email/verify',
    body,
  );
  return sessions.adopt(token ? { ...session, token } : session);
}

export const rename = (name: string): Promise<SessionUser> =>
  changeUser('PATCH', '/api/me', { name });

export const setPassword = (
  password: string,
  more: { email?: string; current?: string } = {},
): Promise<SessionUser> => changeUser('PUT', '/api/me/password', { password, ...more });

/** "local" takes the password away. */
export const unlink = (provider: string): Promise<SessionUser> =>
  changeUser('DELETE', `/api/me/identities/${encodeURIComponent(provider)}`);

async function changeUser(method: string, path: string, body?: object): Promise<SessionUser> {
  const { user } = await apiRequest<{ user: SessionUser }>(method, path, body);
  const { session } = serverClient;
  // The session is read after the answer has come, so a sign-out during the request is not undone.
  // Spreading it keeps the token beside the new user.
  if (session) await sessions.set({ ...session, user });
  return user;
}

function needServer(): void {
  if (!serverClient.available) {
    throw new ApiError(0, 'offline', 'No Tembrel server is reachable');
  }
}

/**
 * `#/library` gives `/library`; an empty hash, or no `location` at all, gives `/`.
 */
const currentRoute = (): string => globalThis.location?.hash.slice(1) || '/';
