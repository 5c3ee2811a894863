/*
 * Introduces the feature and sets it up on this device with one button. The recovery key that
 * setup returns goes to the shared store rather than into this card, so showing it doesn't depend
 * on the card staying on the page.
 */
import { AccountActions, AccountCard, AccountHint, Button, Icon } from '@/components';
import { devicesManager } from '@/core/devices';
import { DevicesErrorLine, useDeviceAction } from './deviceAction';
import { showRecoveryKey } from './recoveryKeyStore';

/**
 * As const keeps the icon names as literal types instead of plain strings. The icon is also the
 * list key below, so no two points may share one.
 */
const points = [
  { icon: 'hard-drive', text: 'Your music stays on your devices. Nothing is uploaded.' },
  { icon: 'lock', text: 'Encrypted, so only your devices can read your song list.' },
  { icon: 'shield-check', text: 'You approve each new device from one you already use.' },
] as const;

/** Nobody has set up the account's devices yet. */
export function DevicesSetup() {
  const { busy, error, run } = useDeviceAction();
  const setUp = () =>
    run('setup', async () => {
      // The key is shown inside the action, after setup has resolved. If setup fails, that step is
      // skipped and the error line below the button has the word.
      const { recoveryKey } = await devicesManager.setup();
      showRecoveryKey(recoveryKey, 'setup');
    });
  return (
    <AccountCard
      icon="monitor-smartphone"
      tone="signal"
      title="Play your music on all your devices"
      status="Your computer's and phone's music, wherever you use Tembrel."
    >
      <ul className="qn-devices__points">
        {points.map(({ icon, text }) => (
          <li key={icon}>
            <Icon name={icon} size={18} />
            {text}
          </li>
        ))}
      </ul>
      <AccountActions>
        <Button
          variant="primary"
          icon="key"
          loading={busy === 'setup'}
          onClick={() => void setUp()}
        >
          Set up on this device
        </Button>
      </AccountActions>
      <DevicesErrorLine error={error} />
      <AccountHint>
        You get a recovery key to keep somewhere safe. It connects a new device when none of your
        others is at hand.
      </AccountHint>
    </AccountCard>
  );
}
