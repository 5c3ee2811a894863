/**
 * What the library shows and other rooms will bring along. Each slot is one import away:
 * `export { MusicFoldersDialog } from './folders/musicFoldersDialog';`
 */
const Nothing = () => null;

/** The music on the listener's other devices, or how to link them. */
export const DevicesLibraryCard = Nothing;

/** What on this device finds its music by itself: a phone's scanner, or one for chosen folders. */
export const musicScanner = (): 'android' | 'desktop' | 'web' | undefined => undefined;
export const MusicFoldersDialog = (_: { open: boolean }) => null;
/** Its progress, while its dialog is closed. */
export const DeviceMusicBanner = Nothing;
/** Says when songs are gone from their folders. */
export const HeldSongsNotice = Nothing;
