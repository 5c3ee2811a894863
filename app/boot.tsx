import { createRoot } from 'react-dom/client';
import { handleBack, loadRareIcons, preloadWhenIdle, routeStore } from '@/components';
import { getSettings, openDatabase } from '@/core/db';
import { sleep } from '@/core/flow';
import { startApp } from '@/core/platform';
import { serverClient } from '@/core/server';
import { rewriteSpotifyCallback } from '@/core/services';
import { talkScreens } from '@/screens/talk/overlays';
import { account, defaultServerUrl, loadRadio } from '@/stores';
import { AppFrame } from './frame/frame';
import { ScreenGuard } from './frame/screenGuard';
import { findRoute, navEntries } from './routes';
import { redirectForOnboarding } from './session';
import { StartFailure } from './startFailure';
import { startStores } from './startStores';
import { wasHereBefore } from './theme';
import { wireRooms } from './wiring';

/** So long the first view waits for its page's code. */
const codeWaitMs = 250;

/** From an empty page to the running app, or to the screen that says why not. */
export async function boot(): Promise<void> {
  const element = document.getElementById('root');
  if (!element) throw new Error('The page has no root');
  const root = createRoot(element);
  rewriteSpotifyCallback();
  wireRooms();
  const starting = start();
  // Handled below; until then it is no one's fault.
  starting.catch(() => {});
  await firstView(starting).catch(() => {});
  root.render(
    <ScreenGuard frame>
      <AppFrame />
    </ScreenGuard>,
  );
  try {
    await starting;
    preloadWhenIdle([
      // Nothing else is fetched before the first screen.
      findRoute(routeStore.getState().path).def,
      { preload: loadRareIcons },
      // "Go on air" is pressed early, and should sound at once.
      { preload: loadRadio },
      ...talkScreens,
      ...navEntries.map(({ path }) => findRoute(path).def),
    ]);
  } catch (error) {
    console.error(error);
    root.render(<StartFailure error={error} />);
  }
  startApp({ onBack: handleBack });
}

/** When there is something to show. */
async function firstView(starting: Promise<void>): Promise<unknown> {
  const { path } = routeStore.getState();
  const isNew = !wasHereBefore();
  const code = findRoute(isNew && path === '/' ? '/welcome' : path).def.preload?.();
  const patience = sleep(codeWaitMs);
  // The frame stands while the database opens; a new listener begins on a screen without it.
  if (isNew) await starting;
  // A page that follows its placeholder is held back for a moment. One whose code is quick needs none.
  return Promise.race([code, patience]);
}

async function start(): Promise<void> {
  await openDatabase();
  const { serverUrl } = await getSettings();
  serverClient.configure({ baseUrl: serverUrl ?? defaultServerUrl() });
  startStores();
  // Whoever has no account need not wait for a server that may not answer.
  if (!(await account.auth.hasSession())) await redirectForOnboarding(false);
}
