/*
 * Signs out this device or the others, and offers the deletion of the account next to it. Signing
 * out here first tries to send what isn't synced yet, and asks before going on if that doesn't
 * work out. Signing out the others always asks first.
 */
import { useState } from 'react';
import { AccountActions, AccountCard, Button, ConfirmSheet, runAction } from '@/components';
import { apiRequest } from '@/core/server';
import { flushChanges, signOutAndReload } from '@/stores';
import { DeleteAccount } from '../deleteAccount';
import { UnsyncedSheet } from './unsyncedSheet';

/**
 * One state for both sheets, so that they can't be open at the same time. Undefined means that
 * neither is.
 */
type Question = 'unsynced' | 'others';

export function SignOutCard() {
  const [busy, setBusy] = useState(false);
  const [question, setQuestion] = useState<Question>();
  const close = () => setQuestion(undefined);

  const signOut = async () => {
    setBusy(true);
    // The order matters: signing out removes the records from this device, so changes have to be
    // sent before. If they can't be, the sheet leaves the decision to the user.
    if (await flushChanges()) await runAction(signOutAndReload);
    else setQuestion('unsynced');
    setBusy(false);
  };

  const signOutOthers = async () => {
    const action = () => apiRequest('DELETE', '/api/me/sessions', { keepThis: true });
    // If the request fails the question stays open, and can be confirmed again.
    if (await runAction(action, { success: 'Other devices signed out' })) close();
  };

  return (
    <AccountCard
      icon="monitor-smartphone"
      title="Sign out"
      status="Your account keeps your hosts, stations and settings. Signing out removes them from this device; song files and music folders stay."
    >
      <AccountActions>
        <Button icon="log-out" loading={busy} onClick={signOut}>
          Sign out
        </Button>
        <Button variant="ghost" onClick={() => setQuestion('others')}>
          Sign out other devices
        </Button>
        <DeleteAccount />
      </AccountActions>
      <UnsyncedSheet
        open={question === 'unsynced'}
        onClose={close}
        onSignOut={() => runAction(signOutAndReload)}
      />
      <ConfirmSheet
        open={question === 'others'}
        onClose={close}
        title="Sign out everywhere else?"
        description="Every other phone, tablet and browser signed in to this account has to sign in again."
        confirmLabel="Sign out others"
        onConfirm={signOutOthers}
      />
    </AccountCard>
  );
}
