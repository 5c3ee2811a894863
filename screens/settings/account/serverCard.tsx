/*
 * Shows which account server is in use and whether it answers, and lets the listener connect to
 * another. Connecting first runs without permission to lose changes. If that fails with
 * UnsyncedChanges, a sheet asks, and its answer repeats the attempt with the permission given. The
 * status, the badge and the buttons follow from the session store and the host, while the address
 * being typed stays in the card.
 */
import { type FormEvent, useState } from 'react';
import {
  AccountActions,
  AccountCard,
  AccountHint,
  Button,
  runAction,
  TextField,
  toast,
} from '@/components';
import { isDesktop, isNative } from '@/core/platform';
import { type ServerConfig, serverClient } from '@/core/server';
import { connectServer, serverHost, sessionStore, UnsyncedChanges } from '@/stores';
import { serverInput } from '../../listening/signIn/inputs';
import { UnsyncedSheet } from './unsyncedSheet';

/** The account server that this app talks to. */
export function ServerCard() {
  const { available, config } = sessionStore();
  const [editing, setEditing] = useState(false);
  // Read from the client once, when the card is mounted. Cancel hides the form but leaves this
  // text, so it is there again when the form opens.
  const [address, setAddress] = useState(serverClient.baseUrl);
  const [busy, setBusy] = useState(false);
  const [unsynced, setUnsynced] = useState(false);
  const host = serverHost();

  // The form passes false. True comes from the sheet alone, after the listener has been asked
  // about the unsynced changes.
  const connect = async (loseChanges: boolean) => {
    setBusy(true);
    await runAction(async () => {
      try {
        const found = await connectServer(address, { loseChanges });
        // Getting here means that unsynced changes didn't stop the attempt, so the question is
        // closed whether or not a server was found.
        setUnsynced(false);
        if (found) {
          toast.success('Server connected', `Tembrel ${found.version ?? ''}`);
          // Closes the form on success only; with a wrong address it stays open for correcting.
          setEditing(false);
        } else {
          toast.error(
            'No Tembrel server there',
            'Check the address. It should open the Tembrel web app in a browser.',
          );
        }
      } catch (error) {
        // This one error is a question for the listener. Others are thrown on to the runAction
        // around it, which would not see them if they were swallowed here.
        if (!(error instanceof UnsyncedChanges)) throw error;
        setUnsynced(true);
      }
    });
    setBusy(false);
  };

  const submit = (event: FormEvent) => {
    event.preventDefault();
    // Enter can submit again while an attempt is under way, and two must not run side by side.
    if (!busy) void connect(false);
  };

  return (
    <AccountCard
      icon="server"
      title="Your Tembrel server"
      status={
        available
          ? `${host || 'This server'} · Tembrel ${config?.version ?? ''}`
          : host
            ? `${host} is not answering`
            : 'No server set'
      }
      badge={available ? { label: 'Online', tone: 'ok', dot: true } : { label: 'Offline' }}
    >
      <p>
        The server keeps your account, syncs your hosts and stations, and reads your calendar and
        mail for the hosts.
        {available && config && ` Sign-in here: ${waysText(config)}.`}
      </p>
      {editing ? (
        <form className="qn-account__fields" onSubmit={submit}>
          <TextField
            label="Server address"
            {...serverInput}
            autoFocus
            value={address}
            onChange={setAddress}
            hint={
              isNative || isDesktop
                ? 'The address you open Tembrel at in a browser. Leave empty for Tembrel.'
                : 'Leave empty to use the server this page came from.'
            }
          />
          <AccountActions>
            <Button type="submit" variant="primary" loading={busy}>
              Connect
            </Button>
            <Button variant="ghost" onClick={() => setEditing(false)}>
              Cancel
            </Button>
          </AccountActions>
        </form>
      ) : (
        <AccountActions>
          <Button onClick={() => setEditing(true)}>{host ? 'Change server' : 'Set server'}</Button>
          {!available && (
            <Button variant="ghost" onClick={() => serverClient.probe()}>
              Try again
            </Button>
          )}
        </AccountActions>
      )}
      {!available && !editing && (
        <AccountHint>
          Everything keeps working on this device. Sync, calendar and email come back when the
          server does.
        </AccountHint>
      )}
      <UnsyncedSheet
        open={unsynced}
        onClose={() => setUnsynced(false)}
        onSignOut={() => connect(true)}
      />
    </AccountCard>
  );
}

/**
 * Names the ways that the server has switched on, in the order written here and not in the
 * server's. With google and local on it gives "Google, email and password"; with none on, or no
 * signIn at all, "none set up yet".
 */
function waysText({ signIn }: ServerConfig): string {
  const names = { google: 'Google', x: 'X', local: 'email and password' };
  const on = Object.entries(names).flatMap(([way, name]) => (signIn?.[way] ? name : []));
  return on.join(', ') || 'none set up yet';
}
