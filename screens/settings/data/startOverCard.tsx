/*
 * Offers the erasing of this device's data and, when signed in, the deletion of the account. The
 * erase runs only after a confirmation, and its steps depend on their order: other tabs rest, the
 * show goes off air, the session ends, the data goes, and then the app starts anew.
 */
import { useState } from 'react';
import {
  AccountActions,
  AccountCard,
  AccountHint,
  Button,
  ConfirmSheet,
  runAction,
} from '@/components';
import { eraseAllLocalData } from '@/core/account';
import { account, leaveAir, restartOtherTabs, restOtherTabs, startAnew } from '@/stores';
import { DeleteAccount } from '../deleteAccount';

export function StartOverCard({ signedIn }: { signedIn: boolean }) {
  const [asking, setAsking] = useState(false);
  return (
    <AccountCard icon="shield-alert" title="Start over" status="These cannot be undone">
      <AccountActions>
        <Button variant="danger" icon="trash" onClick={() => setAsking(true)}>
          Delete data on this device
        </Button>
        {signedIn && <DeleteAccount />}
      </AccountActions>
      <AccountHint>
        {signedIn
          ? 'Deleting this device’s data signs you out here; your account keeps its synced copy. Deleting the account removes the server copy.'
          : 'Deleting removes every host, station, song and setting stored in this browser or app.'}
      </AccountHint>
      <ConfirmSheet
        open={asking}
        onClose={() => setAsking(false)}
        title="Delete everything on this device?"
        description="Hosts, stations, songs, history and settings stored here are deleted and Tembrel starts fresh."
        confirmLabel="Delete everything"
        danger
        onConfirm={() => runAction(() => deleteEverything(signedIn))}
      />
    </AccountCard>
  );
}

/**
 * A step that throws skips the ones after it, startAnew included, and the error goes on to
 * runAction.
 */
async function deleteEverything(signedIn: boolean): Promise<void> {
  restOtherTabs();
  try {
    await leaveAir();
    // Leaving the device list comes before the sign-out, while the session still exists. In local
    // mode there is neither to do.
    if (signedIn) {
      await account.devices.leave();
      await account.auth.signOut();
    }
    await eraseAllLocalData();
  } finally {
    // Runs after a failure too; otherwise the other tabs would stay at rest.
    restartOtherTabs();
  }
  startAnew();
}
