import { createRoot, type Root } from 'react-dom/client';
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
  // The first screen's code and the database open side by side.
  void findRoute(routeStore.getState().path).def.preload?.();
  try {
    await start(root);
  } catch (error) {
    console.error(error);
    root.render(<StartFailure error={error} />);
  }
  startApp({ onBack: handleBack });
}

async function start(root: Root): Promise<void> {
  await openDatabase();
  const { serverUrl } = await getSettings();
  serverClient.configure({ baseUrl: serverUrl ?? defaultServerUrl() });
  startStores();
  root.render(<AppFrame />);
  preloadWhenIdle([
    { preload: loadRareIcons },
    // "Go on air" is pressed early, and should sound at once.
    { preload: loadRadio },
    ...navEntries.map(({ path }) => findRoute(path).def),
  ]);
}
