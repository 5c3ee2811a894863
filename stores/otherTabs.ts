import { account } from './account';
import { leaveAir } from './air';

/** Whether the account's records were removed from this device. */
export type SignedOut = 'cleared' | 'kept';

interface Word {
  /**
   * "quiet": the listener may be about to sign out. "rest": this device's records are about to be
   * replaced. "anew": they have been.
   */
  to: 'quiet' | 'rest' | 'anew';
  signedOut?: SignedOut;
}

/** Longer than any sign-out or import takes to end; a tab that was closed in the middle never tells. */
const restLimitMs = 120_000;

/** Tells the reloaded page of a sign-out. */
export const signedOutKey = 'tembrel:signed-out';

const tabs = new BroadcastChannel('tembrel:tabs');
const tell = (word: Word) => tabs.postMessage(word);

/**
 * Brings the other tabs to rest while this one replaces the device's records: they play nothing,
 * sync nothing, fetch no songs of other devices and save nothing of what they remember.
 * `restartOtherTabs` must follow.
 */
export const restOtherTabs = (): void => tell({ to: 'rest' });

/** Nothing comes in from other devices while this tab has something to end. */
export function restSongLists(): void {
  account.devices.restSongs();
  tell({ to: 'quiet' });
}

/** The other tabs load anew, from the records as they are now. */
export const restartOtherTabs = (signedOut?: SignedOut): void => tell({ to: 'anew', signedOut });

export function followOtherTabs(): () => void {
  const hear = ({ data }: MessageEvent<Word>) => {
    if (data.to === 'anew') return startAnew(data.signedOut);
    if (data.to === 'quiet') return account.devices.restSongs();
    void leaveAir();
    void account.sync.stop(true);
    account.devices.stop();
    setTimeout(() => startAnew(), restLimitMs);
  };
  tabs.addEventListener('message', hear);
  return () => tabs.removeEventListener('message', hear);
}

/** Loads the app at its start, where it says that the listener has signed out. */
export function startAnew(signedOut?: SignedOut): void {
  try {
    if (signedOut) sessionStorage.setItem(signedOutKey, signedOut);
  } catch {
    // Only the notice after the reload is lost.
  }
  location.assign(location.pathname);
}
