import { Suspense, useEffect } from 'react';
import { lazyScreen } from '@/components';
import { callStateStore, closeCall, hangUp } from '@/stores';

const { screen: CallScreen } = lazyScreen(() => import('./callScreen'), 'CallScreen');

/** The talk with the hosts, over whatever page is open. */
export function CallAndChatOverlays() {
  const inCall = callStateStore((state) => state.open);
  // Screens without the frame, such as the sign-in, have no controls for a call.
  useEffect(() => () => void hangUp().then(closeCall), []);
  return (
    inCall && (
      <Suspense>
        <CallScreen />
      </Suspense>
    )
  );
}
