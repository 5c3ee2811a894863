import { Suspense, useEffect, useState } from 'react';
import { lazyScreen } from '@/components';
import { callStateStore, closeCall, hangUp, hostChatStateStore } from '@/stores';

const call = lazyScreen(() => import('./callScreen'), 'CallScreen');
const chat = lazyScreen(() => import('./chatOverlay'), 'ChatOverlay');
const { screen: RememberedToasts } = lazyScreen(
  () => import('./rememberedToasts'),
  'RememberedToasts',
);
const CallScreen = call.screen;
const ChatOverlay = chat.screen;

/** Whoever picks up the phone should see it ring. */
export const talkScreens = [call, chat];

/** The talk with the hosts, over whatever page is open. */
export function CallAndChatOverlays() {
  const inCall = callStateStore((state) => state.open);
  const chats = hostChatStateStore((state) => state.open);
  // Once opened it stays, with what the listener has begun to write.
  const [hasChat, setHasChat] = useState(chats);
  if (chats && !hasChat) setHasChat(true);
  // Screens without the frame, such as the sign-in, have no controls for a call.
  useEffect(() => () => void hangUp().then(closeCall), []);
  return (
    <>
      {(hasChat || inCall) && (
        <Suspense>
          <RememberedToasts />
        </Suspense>
      )}
      {hasChat && (
        <Suspense>
          <ChatOverlay />
        </Suspense>
      )}
      {inCall && (
        <Suspense>
          <CallScreen />
        </Suspense>
      )}
    </>
  );
}
