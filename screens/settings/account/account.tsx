/*
 * Puts together the account page from its cards. With a session it shows the account, the ways to
 * sign in and the signing out; without one, a card about local mode that leads to the sign-in. The
 * server card joins them outside the online edition, and in the native and desktop apps in either
 * edition.
 */
import { AccountActions, AccountCard, AccountHint, Button, navigate } from '@/components';
import { isDesktop, isNative } from '@/core/platform';
import { sessionStore, useOnlineEdition } from '@/stores';
import { ServerCard } from './serverCard';
import { SignInMethods } from './signInMethods';
import { SignOutCard } from './signOutCard';
import { SummaryCard } from './summaryCard';
import './account.css';

export function Account() {
  const { ready, session } = sessionStore();
  const online = useOnlineEdition();
  // Until the store is ready a missing session proves nothing, and local mode would flash up for
  // someone who is signed in.
  if (!ready) return null;
  return (
    <div className="qn-account">
      {session ? (
        <>
          <SummaryCard user={session.user} />
          <SignInMethods user={session.user} />
          <SignOutCard />
        </>
      ) : (
        <LocalModeCard />
      )}
      {(!online || isNative || isDesktop) && <ServerCard />}
    </div>
  );
}

function LocalModeCard() {
  // Without a server that answers there is nothing to sign in to: the button is disabled and the
  // hint appears.
  const available = sessionStore((state) => state.available);
  return (
    <AccountCard
      icon="user"
      title="You are in local mode"
      status="Everything stays on this device."
    >
      <p>
        Sign in to sync hosts and stations across devices, keep your AI keys on your server, and let
        the hosts read your calendar and email.
      </p>
      <AccountActions>
        <Button variant="primary" disabled={!available} onClick={() => navigate('/sign-in')}>
          Sign in
        </Button>
      </AccountActions>
      {!available && <AccountHint>Set a Tembrel server below to sign in.</AccountHint>}
    </AccountCard>
  );
}
