import { type ComponentType, useEffect, useState } from 'react';
import { AppleMark, Button, GoogleMark, runAction, XMark } from '@/components';
import type { AccountSession } from '@/core/server';
import { account } from '@/stores';
import type { Provider } from './ways';

const marks: Record<Provider, [name: string, Mark: ComponentType]> = {
  google: ['Google', GoogleMark],
  apple: ['Apple', AppleMark],
  x: ['X', XMark],
};

interface ProviderButtonsProps {
  providers: readonly Provider[];
  /** The route to come back to, where the page itself leaves. */
  returnTo: string;
  onSignedIn(session: AccountSession): unknown;
}

export function ProviderButtons({ providers, returnTo, onSignedIn }: ProviderButtonsProps) {
  const [pending, setPending] = useState<Provider>();
  useEffect(() => {
    // Who comes back from the provider's page by the browser's Back finds this one as they left it.
    const clear = () => setPending(undefined);
    window.addEventListener('pageshow', clear);
    return () => window.removeEventListener('pageshow', clear);
  }, []);

  const signIn = async (provider: Provider) => {
    setPending(provider);
    await runAction(async () => {
      const session = await account.auth.signIn(provider, undefined, { returnTo });
      if (session) await onSignedIn(session);
    });
    // Another one may have been started meanwhile.
    setPending((current) => (current === provider ? undefined : current));
  };

  return providers.map((provider) => {
    const [name, Mark] = marks[provider];
    return (
      <Button
        key={provider}
        size="lg"
        block
        loading={pending === provider}
        onClick={() => signIn(provider)}
      >
        <Mark />
        Continue with {name}
      </Button>
    );
  });
}
