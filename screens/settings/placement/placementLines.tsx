import type { ModelProvider, ProviderKind } from '@/core/brains';
import { devicesStore, useMyDeviceId } from '@/stores';
import { DeviceChoice } from './deviceChoices';
import { ModelStatusLine } from './modelStatusLine';
import { PlaceOffer } from './placeOffer';

interface PlacementLinesProps {
  kind: ProviderKind;
  provider: ModelProvider;
  providers: readonly ModelProvider[];
  /** Saves the provider as running on this device. */
  onPlace(deviceId: string): Promise<unknown>;
}

/** Below a provider in a list: whether it can be reached, and what this device uses of it. */
export function PlacementLines({ onPlace, ...provider }: PlacementLinesProps) {
  const me = useMyDeviceId();
  const hasOthers = devicesStore(({ devices }) => devices.length > 0);
  return (
    <>
      <ModelStatusLine {...provider} />
      {me && hasOthers && <DeviceChoice {...provider} deviceId={me} label="On this device" />}
      <PlaceOffer kind={provider.kind} provider={provider.provider} onPlace={onPlace} />
    </>
  );
}
