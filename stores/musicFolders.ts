import { createStore } from '@/core/flow';
import { type MusicFoldersState, scannerPlatform } from '@/core/folders';

export interface MusicFoldersView {
  /** Nothing until the folders are looked at. */
  state?: MusicFoldersState;
}

export const musicFoldersStore = createStore<MusicFoldersView>(() => ({}));

/** The app's first screen comes first. */
const firstLookMs = 4000;

type Engine = typeof import('@/core/folders/sync/deviceMusic');

let loading: Promise<Engine> | undefined;

const loadEngine = () => {
  loading ??= import('@/core/folders/sync/deviceMusic').then(
    (engine) => {
      const { musicFolders } = engine;
      const show = () => musicFoldersStore.setState({ state: musicFolders.state });
      musicFolders.on('change', show);
      show();
      return engine;
    },
    (error) => {
      loading = undefined;
      throw error;
    },
  );
  return loading;
};

/** What keeps the library in step with the files of this device, fetched when first asked for. */
export const loadMusicFolders = async (): Promise<Engine['musicFolders']> =>
  (await loadEngine()).musicFolders;

export function startMusicFolders(): void {
  if (!scannerPlatform()) return;
  setTimeout(() => {
    loadEngine().then(
      ({ startDeviceMusic }) => startDeviceMusic(),
      (error) => console.warn('[tembrel] music folders', error),
    );
  }, firstLookMs);
}
