/*
 * Offers a new recovery key or a full start over, each behind a sheet that asks first. A new key
 * is made here and handed to the recovery key store, from which RecoveryKeyDialog shows it;
 * starting over is left to StartOverSheet.
 */
import { useState } from 'react';
import { flushSync } from 'react-dom';
import { AccountActions, AccountCard, Button, ConfirmSheet, toast } from '@/components';
import { devicesManager } from '@/core/devices';
import { devicesErrorText } from './deviceTexts';
import { showRecoveryKey } from './recoveryKeyStore';
import { StartOverSheet } from './startOverSheet';

export function RecoveryKeyCard() {
  // One value serves both sheets, so they can't be open together; undefined means that neither is.
  const [asking, setAsking] = useState<'new' | 'start-over'>();
  const close = () => setAsking(undefined);
  // Close and show come after the await, so a failure reaches neither: it gives a toast, and
  // asking stays 'new'.
  const makeNew = async () => {
    try {
      const key = await devicesManager.newRecoveryKey();
      // The focus goes back to the button first, to which the next dialog will return it.
      flushSync(close);
      showRecoveryKey(key, 'new');
    } catch (error) {
      toast.error("Couldn't make a new recovery key", devicesErrorText(error));
    }
  };
  return (
    <AccountCard
      icon="key"
      title="Recovery key"
      status="Connects a new device when none of your others is at hand."
    >
      <AccountActions>
        <Button icon="rotate-ccw" onClick={() => setAsking('new')}>
          New recovery key
        </Button>
        <Button
          variant="ghost"
          className="qn-devices__start-over"
          onClick={() => setAsking('start-over')}
        >
          Start over
        </Button>
      </AccountActions>
      <ConfirmSheet
        open={asking === 'new'}
        onClose={close}
        title="Make a new recovery key?"
        description="Your current recovery key stops working. You see the new one once, to save it."
        confirmLabel="Make a new key"
        onConfirm={makeNew}
      />
      <StartOverSheet open={asking === 'start-over'} onClose={close} />
    </AccountCard>
  );
}
