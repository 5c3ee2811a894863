import { Suspense } from 'react';
import { lazyScreen } from '@/components';
import { sessionStore } from '@/stores';

const { screen: DevicesCard } = lazyScreen(
  () => import('./devices/devicesLibraryCard'),
  'DevicesLibraryCard',
);

/** The music on the listener's other devices, or how to link them. */
export function DevicesLibraryCard() {
  const signedIn = sessionStore(({ session }) => session !== undefined);
  return (
    signedIn && (
      <Suspense>
        <DevicesCard />
      </Suspense>
    )
  );
}

/** What on this device finds its music by itself: a phone's scanner, or one for chosen folders. */
export { scannerPlatform as musicScanner } from '@/core/folders';
export { DeviceMusicBanner } from './folders/deviceMusicBanner';
export { HeldSongsNotice } from './folders/heldSongsNotice';
export { MusicFoldersDialog } from './folders/musicFoldersDialog';
