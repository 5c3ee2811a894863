/*
 * Asks for a new password and saves it for the account. The same sheet serves for adding and for
 * changing: the two flags decide which fields are drawn and which values are sent along. The
 * confirm button and Enter in a field both end in save, which closes the sheet once the password
 * is accepted.
 */
import { useState } from 'react';
import { ConfirmSheet, runAction, TextField } from '@/components';
import { account } from '@/stores';
import { emailInput } from '../../listening/signIn/inputs';

interface PasswordSheetProps {
  open: boolean;
  onClose(): void;
  /**
   * Picks the title and asks for the current password as well.
   */
  hasPassword: boolean;
  /** A password needs an address to sign in with. */
  needEmail: boolean;
}

export function PasswordSheet({ open, onClose, hasPassword, needEmail }: PasswordSheetProps) {
  const [email, setEmail] = useState('');
  const [current, setCurrent] = useState('');
  const [password, setPassword] = useState('');

  const save = async () => {
    // Spreading false adds nothing, so a value goes along just when its field was shown. An
    // account with an email and no password sends an empty object.
    const more = { ...(needEmail && { email }), ...(hasPassword && { current }) };
    const action = () => account.auth.setPassword(password, more);
    // After a refusal the sheet stays open with everything typed, ready for another try.
    if (!(await runAction(action, { success: 'Password saved' }))) return;
    // The parent keeps this component mounted while the sheet is closed, so the passwords would
    // still be in the fields at the next opening.
    setCurrent('');
    setPassword('');
    onClose();
  };

  return (
    <ConfirmSheet
      open={open}
      onClose={onClose}
      title={hasPassword ? 'Change password' : 'Add a password'}
      description="Sign in with your email and this password too, for example on a device without Google or X."
      confirmLabel="Save password"
      onConfirm={save}
    >
      <form
        className="qn-account__fields"
        onSubmit={(event) => {
          // Keeps the browser from submitting the form and loading the page anew, which would cut
          // off the save.
          event.preventDefault();
          void save();
        }}
      >
        {needEmail && (
          <TextField
            label="Email"
            {...emailInput}
            value={email}
            onChange={setEmail}
            data-autofocus
          />
        )}
        {hasPassword && (
          <TextField
            label="Current password"
            type="password"
            autoComplete="current-password"
            value={current}
            onChange={setCurrent}
            data-autofocus
          />
        )}
        <TextField
          label="New password"
          type="password"
          autoComplete="new-password"
          hint="At least 8 characters."
          value={password}
          onChange={setPassword}
          data-autofocus
        />
        {/* Enter in a field saves, with several fields too. */}
        <button type="submit" hidden />
      </form>
    </ConfirmSheet>
  );
}
