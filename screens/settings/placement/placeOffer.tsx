/*
 * Offers, once, to record a model that this device can call directly as running here. PlaceOffer
 * makes the cheap checks and mounts Offer only when all of them hold, so the stored answer is not
 * read for providers that can't qualify. Offer then shows its question unless an answer is already
 * stored under the key for that kind and provider, and a yes goes on to the caller's onPlace.
 */
import { useState } from 'react';
import { Button, Notice, runAction, toast, useAsync } from '@/components';
import { isUnplaced, type ModelProvider, type ProviderKind, useModelState } from '@/core/brains';
import { getKv, putKv } from '@/core/db';
import { isDesktop, isNative } from '@/core/platform';
import { useMyDeviceId } from '@/stores';

interface PlaceOfferProps {
  kind: ProviderKind;
  provider: ModelProvider;
  /** Saves the provider as running on this device. */
  onPlace(deviceId: string): Promise<unknown>;
}

/** Asks once whether a model found from here runs here, so that other devices can use it too. */
export function PlaceOffer({ kind, provider, onPlace }: PlaceOfferProps) {
  const me = useMyDeviceId();
  // The route matters as much as the state: a model that answers through another device runs
  // elsewhere, so only a direct answer counts.
  const answers = useModelState(({ statuses }) => {
    const status = statuses[`${kind}:${provider.id}`];
    return status?.state === 'ok' && status.route === 'direct';
  });
  if (!me || !answers || !(isDesktop || isNative) || !isUnplaced(kind, provider)) return null;
  return <Offer kind={kind} provider={provider} me={me} onPlace={onPlace} />;
}

function Offer({ kind, provider, me, onPlace }: PlaceOfferProps & { me: string }) {
  const key = `models:offer:${kind}:${provider.id}`;
  // Until the lookup is done, data is undefined, which the check for false below treats like a
  // given answer. The question therefore can't flash up and vanish for someone who answered it
  // earlier.
  const stored = useAsync(async () => ({ answered: (await getKv(key))?.value === true }), [key]);
  const [answered, setAnswered] = useState(false);
  if (answered || stored.data?.answered !== false) return null;

  const { name } = provider;
  // Browsers were turned away by PlaceOffer, so whatever isn't a desktop here is a native app.
  const noun = isDesktop ? 'computer' : 'phone';
  const answer = (runsHere: boolean) => {
    // Hides the notice at once, without waiting for the write. Yes and No are both stored; only a
    // yes goes on to place the provider, and the toast waits until that has succeeded.
    setAnswered(true);
    void runAction(async () => {
      await putKv(key, true);
      if (!runsHere) return;
      await onPlace(me);
      toast.success(
        `${name} runs on this ${noun}`,
        'Your other devices use it through here while Tembrel is open.',
      );
    });
  };
  return (
    <Notice
      icon="monitor-smartphone"
      actions={
        <>
          <Button size="sm" onClick={() => answer(true)}>
            Yes, it runs here
          </Button>
          <Button size="sm" variant="ghost" onClick={() => answer(false)}>
            No
          </Button>
        </>
      }
    >
      Is {name} on this {noun}? Make it available to your other devices, also away from home.
    </Notice>
  );
}
