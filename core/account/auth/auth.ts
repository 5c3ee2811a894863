import { onDeepLink } from '@/core/platform';
import { sessions } from './session';

// Most people who open the app do not sign in just now.
const signing = () => import('./signing');
const leaving = () => import('./leaving');

/** Hands a call on to a function that is fetched for it. */
const later =
  <Args extends unknown[], Result>(load: () => Promise<(...args: Args) => Promise<Result>>) =>
  async (...args: Args): Promise<Result> =>
    (await load())(...args);

let listening = false;

/** The listener's account: who is signed in, and every way in and out. */
export const auth = {
  /** "change": the session, or nothing once signed out; also when another tab did it. */
  on: sessions.on,
  hasSession: () => sessions.hasSession(),
  restore: () => sessions.restore(),
  me: () => sessions.me(),
  followTabs: () => sessions.followTabs(),
  /** The server says that the session is no longer valid. */
  dropSession: () => sessions.drop(),

  /** Handles the links that bring a sign-in back into the app, each once `ready` has ended. */
  listenLinks(ready: () => Promise<unknown> = async () => {}): void {
    if (listening) return;
    listening = true;
    onDeepLink((link) => {
      ready()
        .then(signing)
        .then(({ providers }) => providers.finish(link))
        .catch((error) => console.warn('[tembrel] auth link', error));
    });
  },

  signIn: later(async () => (await signing()).signIn),
  /** A provider of the server's that is added to the signed-in account. */
  link: later(async () => (await signing()).link),
  connectGoogle: later(async () => (await signing()).connectGoogle),
  linkGoogle: later(async () => (await signing()).connectGoogle),
  startEmail: later(async () => (await signing()).startEmail),
  verifyEmail: later(async () => (await signing()).verifyEmail),

  rename: later(async () => (await signing()).rename),
  setPassword: later(async () => (await signing()).setPassword),
  unlink: later(async () => (await signing()).unlink),

  /** True when the account's records were removed from this device. */
  signOut: later(async () => (await leaving()).signOut),
  /** This device's records stay. */
  deleteAccount: later(async () => (await leaving()).deleteAccount),
};
