import { account } from './account';
import { clearAir, leaveAir } from './air';
import {
  restartOtherTabs,
  restOtherTabs,
  restSongLists,
  type SignedOut,
  startAnew,
} from './otherTabs';

/**
 * Whether the account has all that was changed here, as a sign-out wants it. That does not wait for
 * thousands of songs of other devices; where the listener stays they come in after all.
 */
export async function flushChanges(): Promise<boolean> {
  restSongLists();
  const done = await account.sync.flush().catch(() => false);
  if (!done) void account.devices.refresh();
  return done;
}

/** Ends with a fresh page, which says what the sign-out did. */
export async function signOutAndReload(): Promise<void> {
  startAnew(await leaveAccount(leaveAir));
}

/** Signs out on a page that goes on. */
export async function signOutHere(): Promise<void> {
  await leaveAccount(clearAir);
}

async function leaveAccount(silence: () => Promise<void>): Promise<SignedOut> {
  let done: SignedOut | undefined;
  restOtherTabs();
  try {
    await silence();
    await account.devices.leave();
    done = (await account.auth.signOut()) ? 'cleared' : 'kept';
    return done;
  } finally {
    restartOtherTabs(done);
  }
}
