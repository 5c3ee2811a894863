/*
 * Signs in with an email and a password, or creates an account, in one form that switches between
 * the two. The create flag decides which fields and limits apply and is sent along with the
 * values. On a session, finishSignIn takes over and picks the next route from then.
 */
import { type FormEvent, useState } from 'react';
import { Button, errorText, TextButton, TextField } from '@/components';
import { account } from '@/stores';
import { type CameFrom, finishSignIn } from './afterSignIn';
import { emailInput } from './inputs';

/**
 * Asked for only when an account is created; an existing password of any length may be sent for
 * the server to judge.
 */
const minPassword = 8;

interface EmailPasswordFormProps {
  then: CameFrom;
  /** Whether the server takes new accounts. */
  signupsOpen: boolean;
}

export function EmailPasswordForm({ then, signupsOpen }: EmailPasswordFormProps) {
  const [create, setCreate] = useState(false);
  const [email, setEmail] = useState('');
  const [password, setPassword] = useState('');
  const [name, setName] = useState('');
  const [busy, setBusy] = useState(false);
  const [error, setError] = useState<string>();

  const submit = async (event: FormEvent) => {
    event.preventDefault();
    if (busy) return;
    setBusy(true);
    setError(undefined);
    try {
      // The name is sent in both modes: what was typed while creating stays in the state after a
      // switch back, and create tells the server which one is meant.
      const session = await account.auth.signIn('local', { email, password, name, create });
      // Without a session nothing follows and the form is simply usable again. The wait matters:
      // busy stays on, and a failure in finishSignIn is shown in the form like a failed sign-in.
      if (session) await finishSignIn(session, then);
    } catch (error) {
      setError(errorText(error));
    }
    setBusy(false);
  };

  return (
    <form className="qn-sign-in__form" onSubmit={submit}>
      {create && (
        <TextField
          label="Your name"
          autoComplete="name"
          placeholder="What the hosts call you"
          value={name}
          onChange={setName}
        />
      )}
      <TextField label="Email" {...emailInput} autoFocus value={email} onChange={setEmail} />
      <TextField
        label="Password"
        type="password"
        autoComplete={create ? 'new-password' : 'current-password'}
        required
        minLength={create ? minPassword : undefined}
        hint={create && `At least ${minPassword} characters.`}
        error={error}
        value={password}
        onChange={setPassword}
      />
      <Button type="submit" variant="primary" size="lg" block loading={busy}>
        {create ? 'Create account' : 'Sign in'}
      </Button>
      {signupsOpen && (
        <TextButton
          onClick={() => {
            // Email and password stay as typed; only the error goes, as it belongs to the attempt
            // in the other mode.
            setCreate(!create);
            setError(undefined);
          }}
        >
          {create ? 'I already have an account' : 'New here? Create an account'}
        </TextButton>
      )}
    </form>
  );
}
