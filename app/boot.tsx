import { createRoot } from 'react-dom/client';
import { loadRareIcons, routeStore } from '@/components';
import { getSettings, openDatabase } from '@/core/db';
import { startApp } from '@/core/platform';
import { serverClient } from '@/core/server';
import { handleBack } from './back';
import { AppFrame } from './frame/frame';
import { preloadWhenIdle } from './lazyScreen';
import { findRoute, navEntries } from './routes';
import { defaultServerUrl } from './serverAddress';
import { StartFailure } from './startFailure';
import { startStores } from './startStores';
import { loadRadio } from './stores';
import { wireRooms } from './wiring';

/** From an empty page to the running app, or to the screen that says why not. */
export async function boot(): Promise<void> {
  const element = document.getElementById('root');
  if (!element) throw new Error('The page has no root');
  const root = createRoot(element);
  wireRooms();
  // The frame stands, and the first screen's code arrives, while the database opens.
  void findRoute(routeStore.getState().path).def.preload?.();
  root.render(<AppFrame />);
  try {
    await start();
  } catch (error) {
    console.error(error);
    root.render(<StartFailure error={error} />);
  }
  startApp({ onBack: handleBack });
}

async function start(): Promise<void> {
  await openDatabase();
  const { serverUrl } = await getSettings();
  serverClient.configure({ baseUrl: serverUrl ?? defaultServerUrl() });
  startStores();
  preloadWhenIdle([
    { preload: loadRareIcons },
    // "Go on air" is pressed early, and should sound at once.
    { preload: loadRadio },
    ...navEntries.map(({ path }) => findRoute(path).def),
  ]);
}
