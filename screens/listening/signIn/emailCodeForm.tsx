/*
 * Signs in, or confirms an address, by a code sent by email. The form has two steps, chosen by
 * whether sent is set: first the address, then the code for it. Both submit handlers are built by
 * attempt, which shares one busy flag and one error between them. Who is told at the end differs:
 * a confirmation gets a toast, a sign-in a greeting, and then onDone takes over in both cases.
 */
import { type FormEvent, useState } from 'react';
import { Button, errorText, Hint, TextButton, TextField, toast } from '@/components';
import { account } from '@/stores';
import { greet } from './afterSignIn';
import { emailInput } from './inputs';

/**
 * The hint and the placeholder below spell out six digits by themselves and have to change along
 * with this.
 */
const codeLength = 6;

interface EmailCodeFormProps {
  /** Only confirms the address of the signed-in account. */
  confirming: boolean;
  onDone(): void;
}

export function EmailCodeForm({ confirming, onDone }: EmailCodeFormProps) {
  const [typed, setEmail] = useState('');
  // Holds digits only, at most codeLength of them: a pasted 12 34-567 becomes 123456.
  const [code, setCode] = useState('');
  const [sent, setSent] = useState<{ minutes: number }>();
  const [busy, setBusy] = useState(false);
  const [error, setError] = useState<string>();
  const email = typed.trim();

  // Wraps an action as a submit handler. A second submit while one runs is dropped, and a failure
  // becomes the text under the field instead of a rejected promise, so busy is reset either way.
  const attempt = (action: () => Promise<void>) => async (event: FormEvent) => {
    event.preventDefault();
    if (busy) return;
    setBusy(true);
    setError(undefined);
    await action().catch((error) => setError(errorText(error)));
    setBusy(false);
  };

  const sendCode = attempt(async () => {
    // Set only once the server has answered, so a failure leaves the listener at the address with
    // the error shown.
    setSent(await account.auth.startEmail(email));
    setCode('');
  });

  const verify = attempt(async () => {
    // The address field is gone in this step, so this is the same address the code was sent to.
    const session = await account.auth.verifyEmail(email, code);
    if (confirming) toast.success('Email confirmed');
    else greet(session);
    onDone();
  });

  if (!sent) {
    return (
      <form className="qn-sign-in__form" onSubmit={sendCode}>
        <TextField
          label="Email"
          {...emailInput}
          // Chosen by a button that has gone; to confirm an address is what the page begins with.
          autoFocus={!confirming}
          placeholder="you@example.com"
          error={error}
          value={typed}
          onChange={setEmail}
        />
        <Button type="submit" variant="primary" size="lg" block loading={busy}>
          {confirming ? 'Send a code' : 'Continue with email'}
        </Button>
      </form>
    );
  }
  return (
    <form className="qn-sign-in__form" onSubmit={verify}>
      <Hint>
        We sent a 6-digit code to <b>{email}</b>. It works for {sent.minutes} minutes.
      </Hint>
      <TextField
        label="Code"
        inputMode="numeric"
        autoComplete="one-time-code"
        required
        autoFocus
        placeholder="000000"
        error={error}
        value={code}
        onChange={(text) => setCode(text.replace(/\D/g, '').slice(0, codeLength))}
      />
      <Button
        type="submit"
        variant="primary"
        size="lg"
        block
        loading={busy}
        disabled={code.length < codeLength}
      >
        {confirming ? 'Confirm email' : 'Sign in'}
      </Button>
      <TextButton onClick={() => setSent(undefined)}>
        Use another email or send a new code
      </TextButton>
    </form>
  );
}
