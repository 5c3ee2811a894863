/*
 * Asks for confirmation with the texts and the action of the given options. Cancel is marked for
 * the first focus, so a quick Enter doesn't confirm.
 */
import { Button, runAction, Sheet } from '@/components';
import { type ConfirmOptions, libraryDialogs } from '@/stores';

interface LibraryConfirmSheetProps {
  open: boolean;
  dialog: ConfirmOptions;
}

export function LibraryConfirmSheet({ open, dialog }: LibraryConfirmSheetProps) {
  const { title, description, confirm, danger, onConfirm } = dialog;
  return (
    <Sheet
      open={open}
      onClose={libraryDialogs.close}
      title={title}
      description={description}
      size="sm"
      footer={
        <>
          <Button variant="ghost" data-autofocus onClick={libraryDialogs.close}>
            Cancel
          </Button>
          <Button
            variant={danger ? 'danger' : 'primary'}
            onClick={() => {
              // Closes before the action runs: closing afterwards would also shut a dialog that
              // the action itself opened.
              libraryDialogs.close();
              // The async wrapper turns an error thrown directly by onConfirm into a rejection, so
              // runAction sees both kinds.
              void runAction(async () => onConfirm());
            }}
          >
            {confirm}
          </Button>
        </>
      }
    />
  );
}
