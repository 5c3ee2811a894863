/*
 * Tells the listener that the account's devices were reset elsewhere, and offers to connect this
 * one again or to change the password. The current time comes in every 30 seconds, so the text
 * about when it happened keeps up.
 */
import { AccountActions, AccountCard, Button, navigate, useNow } from '@/components';
import { type DevicesState, devicesManager } from '@/core/devices';
import { DevicesErrorLine, useDeviceAction } from './deviceAction';
import { resetText } from './deviceTexts';

const clockMs = 30_000;

/** Another device made a new key for the account. */
export function DevicesReset({ state: { resetBy, resetAt } }: { state: DevicesState }) {
  const { busy, error, run } = useDeviceAction();
  const now = useNow(clockMs);
  return (
    <AccountCard
      icon="shield-alert"
      tone="warm"
      title="Your devices was reset"
      status={resetAt && resetText(resetAt, now)}
    >
      <p role="alert">
        Your devices was reset from {resetBy ?? 'another device'}. If this wasn't you, change your
        password.
      </p>
      <p>
        This device keeps its music, but it stays disconnected from your other devices until you
        connect it again here. Then approve it on one of your devices, or use the new recovery key.
      </p>
      <AccountActions>
        <Button
          variant="primary"
          icon="monitor-smartphone"
          loading={busy === 'join'}
          onClick={() => void run('join', devicesManager.join)}
        >
          Connect this device again
        </Button>
        <Button variant="ghost" icon="key" onClick={() => navigate('/settings/account')}>
          Change password
        </Button>
      </AccountActions>
      <DevicesErrorLine error={error} />
    </AccountCard>
  );
}
