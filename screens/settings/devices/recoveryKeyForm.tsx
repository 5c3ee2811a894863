/*
 * Connects this device with a typed recovery key. The text goes to devicesManager.recover as
 * typed, and the outcome comes back as a toast or as an error on the field. Leaving the form, or
 * starting over instead, is up to the parent through the two callbacks.
 */
import { type FormEvent, useRef, useState } from 'react';
import { AccountActions, Button, TextButton, TextField, toast } from '@/components';
import { devicesManager } from '@/core/devices';
import { devicesErrorText } from './deviceTexts';

interface RecoveryKeyFormProps {
  onCancel(): void;
  onStartOver(): void;
}

export function RecoveryKeyForm({ onCancel, onStartOver }: RecoveryKeyFormProps) {
  const [typed, setTyped] = useState('');
  const [error, setError] = useState<string>();
  const [busy, setBusy] = useState(false);
  const field = useRef<HTMLInputElement>(null);

  const connect = async (event: FormEvent) => {
    event.preventDefault();
    // The submit button only shows loading, so a second submit, for example with Enter, is stopped
    // here.
    if (busy) return;
    setBusy(true);
    // Takes the last failure away, so that an old error doesn't stand beside a new attempt.
    setError(undefined);
    try {
      await devicesManager.recover(typed);
      toast.success('This device is connected', 'It can play the music your devices share.');
    } catch (failure) {
      setError(devicesErrorText(failure));
      // The typed key is kept, so the listener can correct it where the focus now is.
      field.current?.focus();
    }
    // Reached after success and failure alike, since the catch doesn't throw again. Success calls
    // neither callback.
    setBusy(false);
  };

  return (
    <form className="qn-devices__key-form" onSubmit={(event) => void connect(event)}>
      <TextField
        ref={field}
        label="Recovery key"
        placeholder="XXXX-XXXX-XXXX-XXXX-XXXX-XXXX"
        hint="24 letters and numbers. Dashes and spaces are fine."
        value={typed}
        error={error}
        onChange={(text) => {
          setTyped(text);
          setError(undefined);
        }}
        autoComplete="off"
        autoCorrect="off"
        autoCapitalize="characters"
        spellCheck={false}
        autoFocus
      />
      <AccountActions>
        <Button type="submit" variant="primary" icon="key" loading={busy}>
          Connect with recovery key
        </Button>
        <Button variant="ghost" disabled={busy} onClick={onCancel}>
          Cancel
        </Button>
      </AccountActions>
      <p>
        Lost your recovery key and every device that has the key?{' '}
        <TextButton onClick={onStartOver}>Start over</TextButton>
      </p>
    </form>
  );
}
