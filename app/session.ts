import { navigate, routeStore, toast } from '@/components';
import { getSettings } from '@/core/db';
import {
  type AccountSession,
  isOnlineEdition,
  listenNotionLinks,
  type NotionChange,
  notionEvents,
  serverClient,
} from '@/core/server';
import {
  account,
  clearAir,
  followOtherTabs,
  sessionStore,
  signedOutKey,
  waitForFirstSync,
  whenSessionReady,
} from '@/stores';

/** The query keys that bring the result of a sign-in back into the app. */
const signInQueryKeys = ['signedIn', 'linked', 'error'];

const providerNames: Record<string, string> = {
  google: 'Google',
  x: 'X',
  apple: 'Apple',
  local: 'your account',
};

const signedOutTexts: Record<string, string> = {
  cleared: 'Your stations and settings are safe in your account.',
  kept: 'Your hosts and stations stay on this device.',
};

/** Keeps sync, Your devices, toasts and the first screen in step with the account. */
export function startSession(): () => void {
  account.auth.listenLinks(whenSessionReady);
  listenNotionLinks(whenSessionReady);

  const stops = [
    followOtherTabs(),
    account.auth.on('change', followSession),
    notionEvents.on('change', showNotionResult),
    account.sync.on('state', (sync) => sessionStore.setState({ sync })),
    account.sync.on('notice', showSyncNotice),
    serverClient.on('probe', (config) =>
      sessionStore.setState({ config, available: serverClient.available }),
    ),
    serverClient.on('unauthorized', () => {
      void account.auth.dropSession();
      toast({ title: 'You were signed out', description: signedOutTexts.kept });
      if (isOnlineEdition()) navigate('/sign-in', { replace: true });
    }),
  ];
  void firstSession();
  // Before the stored session is looked up, all tabs seem to differ from this one.
  void whenSessionReady().then(() => stops.push(account.auth.followTabs()));
  return () => {
    for (const stop of stops) stop();
  };
}

async function firstSession(): Promise<void> {
  if (!serverClient.config) await serverClient.probe();
  const session = await account.auth.restore();
  // Also while the server is away: what is changed meanwhile has to reach the account later.
  if (session) {
    account.sync.start();
    account.devices.start();
  }
  const { config, available } = serverClient;
  sessionStore.setState({ ready: true, session, config, available });
  showSignedOutNotice();
  const signedInNow = session !== undefined && 'signedIn' in routeStore.getState().query;
  showSignInResult(session);
  if (isOnlineEdition()) return routeAfterSignIn(session);
  if (session) await waitForFirstSync();
  await redirectForOnboarding(signedInNow);
}

function followSession(session: AccountSession | undefined): void {
  const { ready, session: before } = sessionStore.getState();
  sessionStore.setState({ session });
  if (session) {
    account.sync.start();
    account.devices.start();
  } else {
    void account.sync.stop(true);
    account.devices.stop();
  }
  const same =
    session?.user.id === before?.user.id &&
    session?.user.emailVerified === before?.user.emailVerified;
  if (ready && !same && isOnlineEdition()) void routeAfterSignIn(session);
}

/** The connections page says how it went. */
function showNotionResult({ link, connected, code }: NotionChange): void {
  if (!link || routeStore.getState().path === '/settings/connections') return;
  const result = connected ? 'connected' : encodeURIComponent(code || 'error');
  navigate(`/settings/connections?notion=${result}`);
}

async function showSyncNotice(notice: 'other-account' | 'kept-account'): Promise<void> {
  if (notice === 'kept-account') {
    toast({
      title: 'Your account stayed as it was',
      description:
        "This device's copies would have replaced most of it, so your account's versions stayed. Anything new from this device was added.",
    });
    return;
  }
  await clearAir();
  toast({
    title: 'Started fresh for this account',
    description:
      "This device had another account's hosts and stations. They were removed here and stay in that account.",
  });
}

/** New listeners start with the welcome screens; those who know them are not held there. */
export async function redirectForOnboarding(afterSignIn: boolean): Promise<void> {
  const { onboarded } = await getSettings();
  const { path, query } = routeStore.getState();
  if (onboarded) {
    if (afterSignIn && path === '/welcome') navigate('/', { replace: true });
  } else if (path === '/' && !('signedIn' in query)) {
    navigate('/welcome', { replace: true });
  }
}

function showSignInResult(session: AccountSession | undefined): void {
  const { path, query } = routeStore.getState();
  // Another sign-in's answer, which its own screen reads.
  if (path === '/services/spotify/callback') return;
  if (!signInQueryKeys.some((key) => key in query)) return;
  const { signedIn, linked, error, ...rest } = query;
  if (signedIn !== undefined && session) {
    const { name, email } = session.user;
    toast.success(`Signed in as ${name || email || providerNames[signedIn] || 'you'}`);
  }
  const provider = providerNames[linked ?? ''];
  if (provider) toast.success(`${provider} connected`);
  if (error !== undefined) {
    // That screen shows the error itself.
    if (path === '/sign-in') return;
    void showSignInError(error);
  }
  const left = new URLSearchParams(rest).toString();
  navigate(left ? `${path}?${left}` : path, { replace: true });
}

async function showSignInError(code: string): Promise<void> {
  const { signInErrorText } = await import('@/core/account/auth/errorTexts');
  toast.error('Sign-in did not finish', signInErrorText(code));
}

let routing = 0;

/** The online service is for accounts with a confirmed address; a newer call ends an older one. */
async function routeAfterSignIn(session: AccountSession | undefined): Promise<void> {
  const turn = ++routing;
  const { path } = routeStore.getState();
  if (!session?.user.emailVerified) {
    if (path !== '/sign-in') navigate('/sign-in', { replace: true });
    return;
  }
  if (path === '/sign-in') navigate('/', { replace: true });
  await waitForFirstSync();
  if (turn === routing) await redirectForOnboarding(true);
}

function showSignedOutNotice(): void {
  try {
    const text = signedOutTexts[sessionStorage.getItem(signedOutKey) ?? ''];
    sessionStorage.removeItem(signedOutKey);
    if (text) toast.success('Signed out', text);
  } catch {
    // Without a session store there was no note to leave.
  }
}
