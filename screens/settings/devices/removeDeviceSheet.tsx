/*
 * Asks before a device is removed from the account, then removes it and tells the parent. The
 * parent opens the sheet by passing a device and closes it by passing none.
 */
import { useState } from 'react';
import { flushSync } from 'react-dom';
import { AccountHint, ConfirmSheet, toast } from '@/components';
import { type DeviceRecord, devicesManager } from '@/core/devices';
import { devicesErrorText } from './deviceTexts';

interface RemoveDeviceSheetProps {
  /** Open while there is one. */
  device?: DeviceRecord;
  onClose(): void;
  onRemoved(): void;
}

export function RemoveDeviceSheet({ device, onClose, onRemoved }: RemoveDeviceSheetProps) {
  // Stays to be read while the sheet goes.
  const [shown, setShown] = useState<DeviceRecord>();
  if (device && device !== shown) setShown(device);
  // Taken from the copy, not the prop, so the title keeps the name after device is gone. Before
  // any device was passed both are undefined, and remove does nothing.
  const { id, name } = shown ?? {};
  const remove = async () => {
    if (!id) return;
    try {
      await devicesManager.remove(id);
      // flushSync commits the closing before onRemoved runs, so the parent's follow-up meets a
      // page without the open sheet.
      flushSync(onClose);
      onRemoved();
      toast.success(`Removed ${name}`, 'Its songs are gone from your other devices.');
    } catch (error) {
      toast.error(`Couldn't remove ${name}`, devicesErrorText(error));
    }
  };
  return (
    <ConfirmSheet
      open={device !== undefined}
      onClose={onClose}
      title={`Remove ${name ?? 'this device'}?`}
      description={`${name ?? 'It'} will no longer play your music or share its own. To use it again, connect it and approve it.`}
      confirmLabel="Remove"
      danger
      onConfirm={remove}
    >
      <AccountHint icon="shield-alert">
        Lost or stolen? Start over with a new key too, and change your password.
      </AccountHint>
    </ConfirmSheet>
  );
}
