/*
 * Shows a card for a device that asks to join, with the pairing check and buttons to approve or
 * deny it. One action object from useDeviceAction is shared by both buttons, so its busy value
 * makes one spin while the other is blocked, and its error feeds one line. Approve and deny also
 * stand alone as functions that borrow the caller's action.
 */
import { AccountActions, Button, type ButtonProps, Card, toast } from '@/components';
import { type DeviceRecord, devicesManager } from '@/core/devices';
import { type DeviceAction, DevicesErrorLine, useDeviceAction } from './deviceAction';
import { askedText, platformNames } from './deviceTexts';
import { DeviceTile } from './deviceTile';
import { CodeButton, PairCheck, usePairing } from './pairCheck';

/** Lets a device in, and says so. */
export async function approveDevice(
  { run }: DeviceAction,
  { id, name }: DeviceRecord,
): Promise<boolean> {
  // The name given to run is what busy is compared with here: 'approve' spins the Approve button
  // and disables Deny.
  const done = await run('approve', () => devicesManager.approve(id));
  if (done) toast.success(`${name} can play your music now`, 'It has the key to your devices.');
  return done;
}

/**
 * Works like approveDevice, with a neutral toast. Without a truthy result from run there is no
 * toast, and the caller gets that result back.
 */
export async function denyDevice(
  { run }: DeviceAction,
  { id, name }: DeviceRecord,
): Promise<boolean> {
  const done = await run('deny', () => devicesManager.deny(id));
  const description = 'Its request is gone. It can ask again.';
  if (done) toast({ title: `${name} was not approved`, description });
  return done;
}

/**
 * Takes busy out of the props so that it isn't passed on. The rest is spread last, so a caller's
 * own disabled or loading wins.
 */
export const ApproveButton = ({ busy, ...button }: ButtonProps & Pick<DeviceAction, 'busy'>) => (
  <CodeButton disabled={busy === 'deny'} loading={busy === 'approve'} {...button}>
    Approve
  </CodeButton>
);

/** A device that asks to join. */
export function PendingDevice({ device, now }: { device: DeviceRecord; now: number }) {
  const action = useDeviceAction();
  const { busy, error } = action;
  // Pairing is told whether an action runs. Approve appears below only once the approval has
  // reached its 'code' stage, while Deny is there from the start.
  const { approval, retry } = usePairing(device, busy !== undefined);
  const { name, platform, online = false, requestedAt } = device;
  return (
    <Card className="qn-devices__card">
      <header className="qn-devices__me">
        <DeviceTile platform={platform} online={online} tone="pending" />
        <div>
          <h3>{name} wants to join</h3>
          <p>{`${platformNames[platform]} · ${askedText(requestedAt, now)}`}</p>
        </div>
      </header>
      <PairCheck device={device} approval={approval} onRetry={retry} />
      <DevicesErrorLine error={error} />
      <AccountActions>
        <Button
          size="sm"
          variant="ghost"
          disabled={busy === 'approve'}
          loading={busy === 'deny'}
          onClick={() => void denyDevice(action, device)}
        >
          Deny
        </Button>
        {approval?.stage === 'code' && (
          <ApproveButton size="sm" busy={busy} onClick={() => void approveDevice(action, device)} />
        )}
      </AccountActions>
    </Card>
  );
}
