/*
 * Ties a PlanSignIn to the life of a React component and to the platform it runs on. The plan is
 * made once, opened when someone is signed in and closed on leaving or signing out; its store
 * feeds the render. The platform decides how ChatGPT's page opens and whether an answer can be
 * listened for.
 */
import { useEffect, useState } from 'react';
import { errorText, toast } from '@/components';
import { isDesktop, isNative, loopbackListener, onAppWake, openForSignIn } from '@/core/platform';
import { chatgptSignIn, serverClient } from '@/core/server';
import { desktopStore, sessionStore } from '@/stores';
import { PlanSignIn, type WaitingTab } from './planSignIn';

export type ChatGPTPlan = ReturnType<typeof useChatGPTPlan>;

/** The listener's ChatGPT plan, for as long as the page shows. */
export function useChatGPTPlan() {
  const hasSession = sessionStore(({ session }) => session !== undefined);
  // The computer keeps a sign-in of its own, which needs no account.
  const signedIn = isDesktop || hasSession;
  // The server counts as on unless its config says false, so a config that isn't loaded yet reads
  // as on; the computer's setting must be explicitly true.
  const onServer = sessionStore(({ config }) => config?.chatgptPlan !== false);
  const onComputer = desktopStore(({ settings }) => settings?.chatgptPlan === true);
  // Passed as a function, so React calls it for the first render only and the attempt under way
  // survives later ones.
  const [plan] = useState(newPlan);
  // `statusError` is taken out first because it stands in when `error` is undefined; an error from
  // an action wins.
  const { statusError, error = statusError, ...state } = plan.store();

  useEffect(() => {
    if (!signedIn) return;
    void plan.open();
    const stop = onAppWake(() => void plan.look());
    return () => {
      stop();
      plan.close();
    };
  }, [plan, signedIn]);

  // These are arrow functions held in fields, so they keep their `this` when taken off the plan.
  const { begin, paste, cancel, loadModels, refresh, dismissWelcome } = plan;
  return {
    ...state,
    error,
    signedIn,
    serverOn: isDesktop ? onComputer : onServer,
    begin,
    paste,
    cancel,
    loadModels,
    refresh,
    dismissWelcome,
    disconnect: () => disconnect(plan),
  };
}

const newPlan = () =>
  new PlanSignIn({
    api: chatgptSignIn,
    isDesktop,
    openPage: openForSignIn,
    openTab: isNative || isDesktop ? undefined : openTab,
    listen:
      isNative && loopbackListener.available
        ? (onAddress) =>
            loopbackListener.listen(
              onAddress,
              `${serverClient.config?.appScheme ?? 'tembrel'}://chatgpt`,
            )
        : undefined,
  });

function openTab(): WaitingTab | undefined {
  // Has to run within the press itself, hence the blank tab; null means that the browser refused.
  const tab = window.open('', '_blank');
  if (!tab) return undefined;
  // The page that comes must not reach the app through it.
  tab.opener = null;
  return {
    // A getter, since the plan asks after the tab was sent on, when it may have been closed.
    get closed() {
      return tab.closed;
    },
    // Replacing leaves no blank page behind in the tab's history.
    goTo: (address) => tab.location.replace(address),
    close: () => tab.close(),
  };
}

async function disconnect(plan: PlanSignIn): Promise<void> {
  try {
    if (await plan.disconnect()) toast.success('ChatGPT disconnected');
    else {
      toast({
        title: 'Disconnected here',
        description:
          'ChatGPT did not confirm the sign-out. You can remove Tembrel in ChatGPT Settings.',
        duration: 9000,
      });
    }
  } catch (error) {
    toast.error('Could not disconnect', errorText(error));
  }
}
