/*
 * Asks for a typed confirmation, deletes the account on the server, makes this device forget its
 * own registration and leaves for the account page. The typed word lives only while the sheet is
 * open, since closing it clears the field.
 */
import { useState } from 'react';
import {
  Button,
  ConfirmSheet,
  focusPageHeading,
  navigate,
  runAction,
  TextField,
  toast,
} from '@/components';
import { account } from '@/stores';

/** Deletes the account on the server; this device goes on without one. */
export function DeleteAccount() {
  const [open, setOpen] = useState(false);
  const [typed, setTyped] = useState('');
  // Clearing the word here means that a reopened sheet must be confirmed afresh.
  const close = () => {
    setOpen(false);
    setTyped('');
  };
  const confirm = async () => {
    // Case and outer spaces do not matter: " delete " becomes "DELETE" and passes. Another word
    // gets a toast and leaves the sheet open for a second try.
    if (typed.trim().toUpperCase() !== 'DELETE') {
      toast.error('Type DELETE to confirm');
      return;
    }
    // The server goes first, so a refused deletion does not reach the forget step.
    const done = await runAction(async () => {
      await account.auth.deleteAccount();
      await account.devices.forget();
    });
    // Without success the sheet and the typed word stay, and the listener can confirm again.
    if (!done) return;
    close();
    toast.success('Account deleted', 'Tembrel keeps working on this device.');
    navigate('/settings/account', { replace: true });
    // The button that opened the sheet went with the account.
    focusPageHeading();
  };
  return (
    <>
      <Button variant="danger" icon="trash" onClick={() => setOpen(true)}>
        Delete account
      </Button>
      <ConfirmSheet
        open={open}
        onClose={close}
        title="Delete your Tembrel account?"
        description="This removes your account from the server: synced hosts and stations, saved keys, linked Google and X access, AI app connections and the inbox. Hosts and songs on this device stay."
        confirmLabel="Delete account"
        danger
        onConfirm={confirm}
      >
        <TextField
          label='Type "DELETE" to confirm'
          value={typed}
          onChange={setTyped}
          autoCapitalize="characters"
          autoComplete="off"
          data-autofocus
        />
      </ConfirmSheet>
    </>
  );
}
