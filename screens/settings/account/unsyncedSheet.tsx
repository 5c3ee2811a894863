/*
 * Asks for a second yes before a sign-out that costs changes. It keeps no state: the caller sets
 * open and does the sign-out in onSignOut, which is wired to the confirm button.
 */
import { ConfirmSheet } from '@/components';

interface UnsyncedSheetProps {
  open: boolean;
  onClose(): void;
  onSignOut(): unknown;
}

/** Signing out would remove what the account has not got yet. */
export const UnsyncedSheet = ({ open, onClose, onSignOut }: UnsyncedSheetProps) => (
  <ConfirmSheet
    open={open}
    onClose={onClose}
    title="Some changes are not in your account yet"
    description="Tembrel could not reach your account just now. Signing out removes those changes from this device. Try again when you are back online to keep them."
    confirmLabel="Sign out anyway"
    danger
    onConfirm={onSignOut}
  />
);
