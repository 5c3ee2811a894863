/*
 * Asks before the account gets a new key, makes it, and passes the new recovery key to the store
 * that RecoveryKeyDialog reads. The parent owns whether the sheet is open.
 */
import { flushSync } from 'react-dom';
import { AccountHint, ConfirmSheet, toast } from '@/components';
import { devicesManager } from '@/core/devices';
import { devicesErrorText } from './deviceTexts';
import { showRecoveryKey } from './recoveryKeyStore';

interface StartOverSheetProps {
  open: boolean;
  onClose(): void;
  /** This device waits for an approval itself. */
  waiting?: boolean;
}

/**
 * Waiting changes only the description; the action is the same. RecoveryKeyCard leaves it out and
 * gets the text about the other devices' song lists.
 */
export function StartOverSheet({ open, onClose, waiting }: StartOverSheetProps) {
  const startOver = async () => {
    try {
      // Closing and showing wait for the new key. If resetKey fails, neither happens: onClose
      // isn't called from here, and a toast gives the reason.
      const { recoveryKey } = await devicesManager.resetKey();
      // The focus goes back to the button first, to which the next dialog will return it.
      flushSync(onClose);
      showRecoveryKey(recoveryKey, 'start-over');
    } catch (error) {
      toast.error("Couldn't start over", devicesErrorText(error));
    }
  };
  return (
    <ConfirmSheet
      open={open}
      onClose={onClose}
      title="Start over with a new key?"
      description={
        waiting
          ? 'This device makes a new key for your account. Every other device then has to be approved again. Your music files are not touched.'
          : 'Your devices get a new key. Every other device has to be approved again, and their song lists are gone until they share again. Your music files are not touched.'
      }
      confirmLabel="Start over"
      danger
      onConfirm={startOver}
    >
      <AccountHint icon="shield-alert">
        Use this when you lost your recovery key and no device has the key, or when you think
        someone else has it.
      </AccountHint>
    </ConfirmSheet>
  );
}
