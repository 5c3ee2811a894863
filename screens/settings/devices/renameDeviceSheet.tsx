/*
 * Edits a device's name in a sheet that is open while a device is passed. Opening copies the
 * record and its name into local state; saving checks the trimmed name and sends it through
 * useDeviceAction. The sheet closes after success and stays open with the text after a failure.
 */
import { type FormEvent, useId, useState } from 'react';
import { Button, Sheet, TextField } from '@/components';
import { type DeviceRecord, devicesManager } from '@/core/devices';
import { useDeviceAction } from './deviceAction';

const maxName = 60;

interface RenameDeviceSheetProps {
  /** Open while there is one. */
  device?: DeviceRecord;
  own?: boolean;
  onClose(): void;
}

export function RenameDeviceSheet({ device, own, onClose }: RenameDeviceSheetProps) {
  // Ties the Save button to the form: it sits in the footer, outside the form element, and submits
  // by this id.
  const form = useId();
  // Stays to be read while the sheet goes.
  const [shown, setShown] = useState<DeviceRecord>();
  const [typed, setTyped] = useState('');
  const [problem, setProblem] = useState<string>();
  const [wasOpen, setWasOpen] = useState(false);
  const { busy, error, run } = useDeviceAction();
  // Fills the field only on the change from closed to open. A fresh record for the same device
  // that arrives meanwhile therefore doesn't overwrite what is being typed.
  if (Boolean(device) !== wasOpen) {
    setWasOpen(Boolean(device));
    if (device) {
      setShown(device);
      setTyped(device.name);
      setProblem(undefined);
    }
  }

  const close = () => {
    // Closing is ignored while the rename runs, so its error still has a place to appear.
    if (!busy) onClose();
  };
  const save = async (event: FormEvent) => {
    event.preventDefault();
    const name = typed.trim();
    if (busy || !shown) return;
    if (!name) return setProblem('Give it a name.');
    // Counted after trimming: 60 characters pass, 61 don't.
    if (name.length > maxName) return setProblem('Use 60 characters or fewer.');
    const rename = () => devicesManager.rename(shown.id, name);
    // An unchanged name closes without a request: " Desk " for a device called "Desk" is trimmed
    // and matches.
    if (name === shown.name || (await run('rename', rename))) onClose();
  };

  return (
    <Sheet
      open={device !== undefined}
      onClose={close}
      size="sm"
      title={own ? 'Rename this device' : `Rename ${shown?.name ?? 'device'}`}
      description="Your devices show this name, for example in “On Living room PC”."
      footer={
        <>
          <Button variant="ghost" disabled={busy !== undefined} onClick={close}>
            Cancel
          </Button>
          <Button variant="primary" type="submit" form={form} loading={busy !== undefined}>
            Save
          </Button>
        </>
      }
    >
      <form id={form} onSubmit={(event) => void save(event)}>
        <TextField
          label="Name"
          value={typed}
          error={problem || error}
          maxLength={maxName}
          autoComplete="off"
          data-autofocus
          onChange={(text) => {
            setTyped(text);
            setProblem(undefined);
          }}
        />
      </form>
    </Sheet>
  );
}
