/*
 * Offers to connect this device to an account that other devices already use, and lists the
 * approved ones with their presence. The button runs the join through the shared action hook,
 * which drives its spinner and the error line.
 */
import { AccountActions, AccountCard, Button, Row, useNow } from '@/components';
import { type DevicesState, devicesManager } from '@/core/devices';
import { DevicesErrorLine, useDeviceAction } from './deviceAction';
import { joinNames, presenceText, splitDevices } from './deviceTexts';
import { DeviceTile, Presence } from './deviceTile';

/**
 * Half a minute is enough, since the presence texts count in whole minutes at the finest.
 */
const clockMs = 30_000;

/** The account has a key that this device doesn't hold. */
export function DevicesJoin({ state }: { state: DevicesState }) {
  // A join that fails ends up in error and frees the button, so it can be pressed again.
  const { busy, error, run } = useDeviceAction();
  const now = useNow(clockMs);
  const { approved } = splitDevices(state);
  // Online devices come first here, as splitDevices sorts them. With none approved this is an
  // empty text, so the status drops the names, and the list is left out too.
  const names = joinNames(approved.map(({ name }) => name));
  return (
    <AccountCard
      icon="monitor-smartphone"
      tone="signal"
      title="Connect this device"
      status={
        names
          ? `Your account uses Your devices on ${names}.`
          : 'Your account already uses Your devices.'
      }
    >
      <p>
        Connect, then approve this device on one of your others by checking that a code matches. Or
        use your recovery key.
      </p>
      <AccountActions>
        <Button
          variant="primary"
          icon="monitor-smartphone"
          loading={busy === 'join'}
          onClick={() => void run('join', devicesManager.join)}
        >
          Connect this device
        </Button>
      </AccountActions>
      <DevicesErrorLine error={error} />
      {approved.length > 0 && (
        <ul className="qn-devices__list" aria-label="Your devices">
          {approved.map((device) => (
            <li key={device.id}>
              <Row
                leading={
                  <DeviceTile
                    platform={device.platform}
                    online={device.online ?? false}
                    size="sm"
                  />
                }
                title={device.name}
                subtitle={<Presence online={device.online}>{presenceText(device, now)}</Presence>}
              />
            </li>
          ))}
        </ul>
      )}
    </AccountCard>
  );
}
