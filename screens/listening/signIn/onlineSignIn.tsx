/*
 * Draws the sign-in page of the online service, in one of two states. A session whose address is
 * not confirmed gets only the code form and a way to sign out. Otherwise the listener picks a
 * provider or switches to an email code. Each of these ways ends in goHome.
 */
import { useState } from 'react';
import { Button, Hint, LegalAgree, navigate, runAction } from '@/components';
import { isDesktop, isNative } from '@/core/platform';
import { serverClient } from '@/core/server';
import { sessionStore, signOutAndReload } from '@/stores';
import { Stage } from '../welcome/stage';
import { EmailCodeForm } from './emailCodeForm';
import { ProviderButtons } from './providerButtons';
import { SignInError } from './signInError';
import { providersFor } from './ways';

/**
 * Replaces the entry in the history, so that Back doesn't lead to the sign-in page again.
 */
const goHome = () => navigate('/', { replace: true });

/** The online service asks for an account with a confirmed address before anything else. */
export function OnlineSignIn({ error }: { error?: string }) {
  const { session, config, available } = sessionStore();
  // Switches between the provider buttons and the email form. Going back unmounts the form, so an
  // address typed there or a code step already reached is lost.
  const [byEmail, setByEmail] = useState(false);
  // In a shell the server's address is added to the hint at the foot of the page, and providersFor
  // takes it into account.
  const inShell = isNative || isDesktop;

  // Comes before the ways to sign in because a session already exists here: what is missing is the
  // proof of the address, not another sign-in. The form is told so by confirming, which changes
  // its labels and replaces the greeting with a toast.
  if (session && !session.user.emailVerified) {
    return (
      <Stage
        title="Confirm your email"
        lead="Accounts need a confirmed email address. With it you sign in on your other devices, and get back in when another way is lost."
      >
        <div className="qn-welcome__actions">
          <EmailCodeForm confirming onDone={goHome} />
          <Button variant="ghost" size="lg" block onClick={() => runAction(signOutAndReload)}>
            Sign out
          </Button>
        </div>
      </Stage>
    );
  }

  // The list may be empty. The email button then becomes the primary one, as no provider button
  // stands above it.
  const providers = providersFor({ config, available, inShell, serverUrl: serverClient.baseUrl });
  return (
    <Stage
      title="Sign in to Tembrel"
      lead={
        isDesktop
          ? 'Your personal AI radio. The same account as on the web and your phone.'
          : 'Your personal AI radio. One account for the web, Android and iPhone.'
      }
    >
      <SignInError code={error} />
      <div className="qn-welcome__actions">
        {byEmail ? (
          <>
            <EmailCodeForm confirming={false} onDone={goHome} />
            <Button
              variant="ghost"
              size="lg"
              icon="arrow-left"
              block
              onClick={() => setByEmail(false)}
            >
              Other ways to sign in
            </Button>
          </>
        ) : (
          <>
            <ProviderButtons providers={providers} returnTo="/" onSignedIn={goHome} />
            <Button
              variant={providers.length > 0 ? 'secondary' : 'primary'}
              size="lg"
              block
              onClick={() => setByEmail(true)}
            >
              Continue with email
            </Button>
          </>
        )}
      </div>
      <Hint>
        {available
          ? 'New here? Signing in creates your account.'
          : 'Tembrel is not answering right now. Try again in a moment.'}
        {inShell && ` · ${serverClient.baseUrl}`}
      </Hint>
      <LegalAgree />
    </Stage>
  );
}
