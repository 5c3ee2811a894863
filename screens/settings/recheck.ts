import { useEffect, useEffectEvent } from 'react';
import { checkProviders, type ModelProvider, type ProviderKind } from '@/core/brains';
import { useMyDeviceId } from '@/stores';

/** Looks after the models at home whenever one is added or moved, not whenever the page draws. */
export function useRecheck(kind: ProviderKind, providers: readonly ModelProvider[]): void {
  const me = useMyDeviceId();
  const places = providers.map(({ id, baseUrl, runsOn }) => [id, baseUrl, runsOn?.deviceId]);
  const key = JSON.stringify([me, ...places]);
  const check = useEffectEvent(() => checkProviders(kind, providers));
  // biome-ignore lint/correctness/useExhaustiveDependencies: the key tells when to look again
  useEffect(() => void check(), [key]);
}
