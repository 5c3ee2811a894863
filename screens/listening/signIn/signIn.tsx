/*
 * Chooses the sign-in page: the online service's own, a note for who is signed in already, or the
 * ways into the listener's own server. The last is a small state machine over three modes, with
 * the session store telling whether the server answers and what it offers. The route's then value
 * is handed down to every part that leaves the page for an own server, so that each leads back to
 * where the listener came from.
 */
import { useState } from 'react';
import { Button, Hint, navigate, type ScreenProps, Skeleton, TextButton } from '@/components';
import { isDesktop, isNative } from '@/core/platform';
import { serverClient } from '@/core/server';
import { serverHost, sessionStore, useOnlineEdition } from '@/stores';
import { Stage } from '../welcome/stage';
import { finishSignIn, leaveSignIn, returnRoute } from './afterSignIn';
import { EmailPasswordForm } from './emailPasswordForm';
import { OnlineSignIn } from './onlineSignIn';
import { ProviderButtons } from './providerButtons';
import { ServerAddressForm } from './serverAddressForm';
import { SignInError } from './signInError';
import { hasPasswords, providersFor } from './ways';
import './signIn.css';

const inShell = isNative || isDesktop;

/** Signing in: to the listener's own server, where it is a choice, or to the online service. */
export function SignIn({ query }: ScreenProps) {
  const online = useOnlineEdition();
  // Picks out a boolean, so this component renders again only when a session comes or goes, not
  // when something inside it changes. The online page is chosen first, as it deals with a session
  // by itself.
  const signedIn = sessionStore(({ session }) => session !== undefined);
  return (
    <main className="qn-welcome">
      {online ? (
        <OnlineSignIn error={query.error} />
      ) : signedIn ? (
        <SignedIn then={query.then} />
      ) : (
        <OwnServerSignIn then={query.then} error={query.error} />
      )}
    </main>
  );
}

function SignedIn({ then }: { then?: string }) {
  const user = sessionStore(({ session }) => session?.user);
  return (
    <Stage
      title="You are signed in"
      lead={`${user?.name || user?.email}. Your hosts and stations sync to ${serverHost() || 'your server'}.`}
    >
      <div className="qn-welcome__actions">
        <Button variant="primary" size="lg" block onClick={() => leaveSignIn(then)}>
          Continue
        </Button>
        <Button variant="ghost" size="lg" block onClick={() => navigate('/settings/account')}>
          Account settings
        </Button>
      </div>
    </Stage>
  );
}

/**
 * What stands in the middle of the page: the choice of ways, the password form or the address
 * form.
 */
type Mode = 'buttons' | 'local' | 'server';

function OwnServerSignIn({ then, error }: { then?: string; error?: string }) {
  const { config, available, ready } = sessionStore();
  const { baseUrl } = serverClient;
  // Read only on the first render, so a server that starts or stops answering later doesn't move
  // the listener to another mode. A shell with no address and no server begins with the address
  // form; a web page begins with the buttons even then, since the server it came from is the one
  // to use.
  const [mode, setMode] = useState<Mode>(available || baseUrl || !inShell ? 'buttons' : 'server');
  // While an address is being looked for, the error of an earlier sign-in and the link to change
  // the server are left out.
  const finding = mode === 'server';
  return (
    <Stage
      title={finding ? 'Find your server' : 'Sign in to sync'}
      lead={
        finding
          ? 'Tembrel signs in through a Tembrel server. Enter its address.'
          : 'Keep your hosts and stations on every device and let them read your calendar.'
      }
    >
      {!finding && <SignInError code={error} />}
      <div className="qn-welcome__actions">
        {mode === 'buttons' && <Ways then={then} onPassword={() => setMode('local')} />}
        {mode === 'local' && (
          <EmailPasswordForm then={then} signupsOpen={config?.signups !== false} />
        )}
        {finding && <ServerAddressForm onDone={() => setMode('buttons')} />}
        {mode !== 'buttons' && (available || mode === 'local') && (
          <Button
            variant="ghost"
            size="lg"
            icon="arrow-left"
            block
            onClick={() => setMode('buttons')}
          >
            Other ways to sign in
          </Button>
        )}
        <p className="qn-sign-in__or">or</p>
        <Button variant="ghost" size="lg" block onClick={() => leaveSignIn(then)}>
          Use on this device only
        </Button>
      </div>
      <Hint>
        {available
          ? `Server: ${serverHost() || 'this one'} · Tembrel ${config?.version ?? ''}`
          : ready
            ? 'Local mode works offline, with no account.'
            : `Server: ${serverHost() || 'this one'}`}
        {!finding && (
          <>
            {' · '}
            <TextButton onClick={() => setMode('server')}>Change server</TextButton>
          </>
        )}
      </Hint>
    </Stage>
  );
}

/**
 * Offers what the server allows, or says why there is nothing to offer. Checked in this order:
 * still being asked, not answering, then the ways themselves.
 */
function Ways({ then, onPassword }: { then?: string; onPassword(): void }) {
  const { config, available, ready } = sessionStore();
  // Both checks get the same facts, so providers and passwords are judged on one state of the
  // server.
  const facts = { config, available, inShell, serverUrl: serverClient.baseUrl };
  const providers = providersFor(facts);
  const passwords = hasPasswords(facts);
  // The server is being asked; one button is the least that will stand here.
  if (!available && !ready) return <Skeleton height={48} radius="var(--radius-pill)" />;
  // Past the check above, ready is true here: the asking is over and no server answered.
  if (!available) {
    // On the web an empty address still means a server, the one the page came from, so it is
    // reported as not answering. Only a shell can have none set.
    const known = facts.serverUrl || !inShell;
    return (
      <Hint>
        {known
          ? `${serverHost() || 'The server'} is not answering right now.`
          : 'No server set yet.'}
      </Hint>
    );
  }
  // With Google and passwords on offer, the password button is a ghost one below Google's. With
  // passwords alone it becomes secondary and reads Sign in with email, and with neither only the
  // hint for the owner is left.
  return (
    <>
      <ProviderButtons
        providers={providers}
        returnTo={returnRoute(then)}
        onSignedIn={(session) => finishSignIn(session, then)}
      />
      {passwords && (
        <Button
          variant={providers.length > 0 ? 'ghost' : 'secondary'}
          size="lg"
          block
          onClick={onPassword}
        >
          {providers.length > 0 ? 'Use email and password' : 'Sign in with email'}
        </Button>
      )}
      {!passwords && providers.length === 0 && (
        <Hint>
          This server has no sign-in set up yet. Its owner can add Google, X or local accounts.
        </Hint>
      )}
    </>
  );
}
