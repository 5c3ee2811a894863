import { goBack, navigate, routeStore, toast } from '@/components';
import { getSettings } from '@/core/db';
import type { AccountSession } from '@/core/server';
import { waitForFirstSync } from '@/stores';

/** Where the screen was opened from, as its address says. */
export type CameFrom = string | undefined;

const isWelcome = (then: CameFrom) => then === 'welcome';

export const returnRoute = (then: CameFrom): string => (isWelcome(then) ? '/welcome?step=1' : '/');

/** On without an account, or with the one that is signed in. */
export function leaveSignIn(then: CameFrom): void {
  if (isWelcome(then)) navigate(returnRoute(then), { replace: true });
  else goBack();
}

export const greet = ({ user }: AccountSession): void =>
  void toast.success(`Signed in as ${user.name || user.email || 'you'}`);

export async function finishSignIn(session: AccountSession, then: CameFrom): Promise<void> {
  greet(session);
  if (!isWelcome(then)) return leaveSignIn(then);
  // The account may say that the listener has been through the welcome screens elsewhere.
  await waitForFirstSync();
  const { onboarded } = await getSettings();
  // Who has gone on by themselves stays there.
  if (routeStore.getState().path !== '/sign-in') return;
  navigate(onboarded ? '/' : returnRoute(then), { replace: true });
}
