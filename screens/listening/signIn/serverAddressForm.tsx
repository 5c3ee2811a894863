/*
 * Asks for the address of a server, tries to connect to it and calls onDone only if that worked.
 * The form stays as typed after a failure.
 */
import { type FormEvent, useState } from 'react';
import { Button, runAction, TextField } from '@/components';
import { isDesktop, isNative } from '@/core/platform';
import { serverClient } from '@/core/server';
import { connectServer } from '@/stores';
import { serverInput } from './inputs';

export function ServerAddressForm({ onDone }: { onDone(): void }) {
  // Starts with the address in use, so submitting unchanged tries the same server again.
  const [address, setAddress] = useState(serverClient.baseUrl);
  const [busy, setBusy] = useState(false);

  const submit = async (event: FormEvent) => {
    event.preventDefault();
    if (busy) return;
    setBusy(true);
    // A server that doesn't answer comes back as a falsy result, not as an error. Throwing turns
    // it into a failure that runAction can report, and whose result then keeps onDone from
    // running.
    const connected = await runAction(async () => {
      if (!(await connectServer(address))) {
        throw new Error('No Tembrel server answered at that address.');
      }
    });
    setBusy(false);
    if (connected) onDone();
  };

  return (
    <form className="qn-sign-in__form" onSubmit={submit}>
      <TextField
        label="Tembrel server"
        {...serverInput}
        autoFocus
        value={address}
        onChange={setAddress}
        hint={
          isNative || isDesktop
            ? 'Your own server, or the one a friend runs for you. Leave empty for Tembrel.'
            : 'Leave empty for the server this page came from.'
        }
      />
      <Button type="submit" variant="primary" size="lg" block loading={busy}>
        Connect
      </Button>
    </form>
  );
}
