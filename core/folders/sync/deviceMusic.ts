import { onAppWake } from '@/core/platform';
import { scannerPlatform } from '../scanners';
import { MusicFolders } from './musicFolders';

export const musicFolders = new MusicFolders();

let started = false;

/** Looks for changes, now and whenever the listener returns to the app. */
export function startDeviceMusic(): void {
  if (started || !scannerPlatform()) return;
  started = true;
  const look = () =>
    void musicFolders.autoSync().catch((error) => console.warn('[tembrel] music folders', error));
  look();
  onAppWake(look);
}
