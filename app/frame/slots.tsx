import { Suspense, useState } from 'react';
import { lazyScreen } from '@/components';
import { sessionStore } from '@/stores';

// What the frame shows beside its pages.

/** Over the tab bar on narrow screens; a `qn-mini-dock`. */
export { MiniDock } from '@/screens/listening/player/miniDock';
/** Under the main region on wide screens; a `qn-playerbar`. */
export { PlayerBar } from '@/screens/listening/player/playerBar';
/** The talk with the hosts, over everything. */
export { CallAndChatOverlays } from '@/screens/talk/overlays';
/** Tells of new versions of the app. */
export { UpdateNotices } from './updateNotices';

const { screen: Prompts } = lazyScreen(
  () => import('@/screens/settings/devices/devicePrompts'),
  'DevicePrompts',
);

/** Whoever has no account has no other devices. */
export function DevicePrompts() {
  const signedIn = sessionStore(({ session }) => session !== undefined);
  return (
    signedIn && (
      <Suspense>
        <Prompts />
      </Suspense>
    )
  );
}

const { screen: Question } = lazyScreen(() => import('./joinQuestion'), 'JoinQuestion');

/** Comes with the first account that has records of its own beside this device's, and stays. */
export function JoinQuestion() {
  const asks = sessionStore(({ sync }) => sync.status === 'choice');
  const [asked, setAsked] = useState(false);
  if (asks && !asked) setAsked(true);
  return (
    asked && (
      <Suspense>
        <Question />
      </Suspense>
    )
  );
}
