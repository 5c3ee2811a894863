/*
 * Stacks the cards for this device, the other devices and the recovery key; the first is left out
 * while state has no me.
 */
import type { DevicesState } from '@/core/devices';
import { OtherDevices } from './otherDevices';
import { RecoveryKeyCard } from './recoveryKeyCard';
import { ThisDeviceCard } from './thisDeviceCard';

export function DevicesReady({ state }: { state: DevicesState }) {
  return (
    <>
      {state.me && <ThisDeviceCard state={state} me={state.me} />}
      <OtherDevices state={state} />
      <RecoveryKeyCard />
    </>
  );
}
