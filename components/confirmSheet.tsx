/*
 * Asks for a yes or no in a small sheet and runs the caller's action on yes. `busy` spans that
 * action: it locks both buttons and makes `close` do nothing. The sheet itself goes only when the
 * caller changes `open`, also after a success.
 */
import { type ReactNode, useState } from 'react';
import { Button } from './button';
import { Sheet } from './sheet';

export interface ConfirmSheetProps {
  open: boolean;
  onClose(): void;
  title: ReactNode;
  description?: ReactNode;
  confirmLabel: string;
  danger?: boolean;
  /** The sheet stays open and busy until it settles; the caller reports a failure and closes. */
  onConfirm(): unknown;
  children?: ReactNode;
}

export function ConfirmSheet({
  open,
  onClose,
  title,
  description,
  confirmLabel,
  danger,
  onConfirm,
  children,
}: ConfirmSheetProps) {
  const [busy, setBusy] = useState(false);
  const close = () => {
    // The sheet's own requests to close come through here as well, so disabling Cancel alone would
    // not hold it open.
    if (!busy) onClose();
  };
  // `await` takes a plain value as well as a promise. `finally` frees the buttons after a throw or
  // a rejection too, and the error is not caught here.
  const confirm = async () => {
    setBusy(true);
    try {
      await onConfirm();
    } finally {
      setBusy(false);
    }
  };
  return (
    <Sheet
      open={open}
      onClose={close}
      title={title}
      description={description}
      size="sm"
      footer={
        <>
          <Button variant="ghost" disabled={busy} onClick={close}>
            Cancel
          </Button>
          <Button
            variant={danger ? 'danger' : 'primary'}
            loading={busy}
            onClick={confirm}
            // The Enter that asked may still be held.
            onKeyDown={(event) => event.repeat && event.preventDefault()}
            data-autofocus
          >
            {confirmLabel}
          </Button>
        </>
      }
    >
      {children}
    </Sheet>
  );
}
