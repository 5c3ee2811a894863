/*
 * Lists the listener's other devices: first those that ask to join, then the approved ones, then
 * the server's library if there is one. Each approved row has a menu, whose rename and remove only
 * note the device here; the two sheets at the end of the section work on that note and clear it
 * when they close. With no device of either sort, an empty state tells how to add one, even beside
 * the server's row.
 */
import { useRef, useState } from 'react';
import {
  Card,
  EmptyState,
  IconButton,
  navigate,
  Row,
  SectionHeader,
  useKeptFocus,
  useNow,
} from '@/components';
import type { DeviceRecord, DevicesState } from '@/core/devices';
import { hasServerLibrary } from '@/core/music';
import { sessionStore } from '@/stores';
import { ActionMenu } from '../../library/actionMenu/actionMenu';
import { presenceText, sharingText, splitDevices } from './deviceTexts';
import { DeviceTile, Presence } from './deviceTile';
import { PendingDevice } from './pendingDevice';
import { RemoveDeviceSheet } from './removeDeviceSheet';
import { RenameDeviceSheet } from './renameDeviceSheet';

/**
 * In milliseconds. The texts change by the minute at the finest.
 */
const clockMs = 30_000;

export function OtherDevices({ state }: { state: DevicesState }) {
  // One clock for the whole section, so all rows tell their times from the same moment.
  const now = useNow(clockMs);
  // The selector uses nothing from the session it is given. Asking through the store has the
  // question put again when the session changes.
  const serverLibrary = sessionStore(() => hasServerLibrary());
  // Holds the record as it was when the menu entry was chosen, not its id, so later changes to the
  // list don't reach it. Undefined means that no sheet is asked for.
  const [renamed, setRenamed] = useState<DeviceRecord>();
  const [removed, setRemoved] = useState<DeviceRecord>();
  // The section can take the focus from code, though not by Tab, because of its tabIndex of -1.
  // After a removal the focus goes here, as the row with its button is gone.
  const section = useRef<HTMLElement>(null);
  useKeptFocus(section, '.qn-devices__card, li');
  const { pending, approved } = splitDevices(state);
  // Only approved devices count: with three approved, one of them online, and another still
  // asking, the header says "1 of 3 online".
  const online = approved.filter((device) => device.online).length;
  return (
    <section ref={section} className="qn-devices__others" tabIndex={-1}>
      <SectionHeader
        title="Your other devices"
        action={approved.length > 0 && `${online} of ${approved.length} online`}
      />
      {pending.map((device) => (
        <PendingDevice key={device.id} device={device} now={now} />
      ))}
      {(approved.length > 0 || serverLibrary) && (
        <Card as="ul" padding="flush" className="qn-list" aria-label="Your other devices">
          {approved.map((device) => (
            <OtherDevice
              key={device.id}
              device={device}
              now={now}
              onRename={() => setRenamed(device)}
              onRemove={() => setRemoved(device)}
            />
          ))}
          {serverLibrary && (
            <li>
              <Row
                to="/library?source=server"
                leading={<DeviceTile platform="server" online />}
                title="This server's library, always on"
                subtitle="The music folder of your Tembrel server"
              />
            </li>
          )}
        </Card>
      )}
      {!pending.length && !approved.length && (
        <EmptyState
          card
          size="compact"
          icon="monitor-smartphone"
          title="No other devices yet"
          description="Sign in to Tembrel on your computer or phone with this account. Then open Settings, Your devices, and tap Connect this device."
        />
      )}
      <RenameDeviceSheet device={renamed} onClose={() => setRenamed(undefined)} />
      <RemoveDeviceSheet
        device={removed}
        onClose={() => setRemoved(undefined)}
        // The button that the sheet was opened with went with its device.
        onRemoved={() => section.current?.focus({ preventScroll: true })}
      />
    </section>
  );
}

interface OtherDeviceProps {
  device: DeviceRecord;
  now: number;
  /**
   * Neither callback takes a device, as the list has already bound each to its own.
   */
  onRename(): void;
  onRemove(): void;
}

/**
 * One approved device with its menu. The list keys the rows by id, so an open menu stays with its
 * device when the order changes as devices come and go.
 */
function OtherDevice({ device, now, onRename, onRemove }: OtherDeviceProps) {
  // Online must not stay undefined, since DeviceTile leaves the dot out then. With false it draws
  // an unlit one.
  const { id, name, platform, online = false, serves } = device;
  const [open, setOpen] = useState(false);
  // The menu is anchored to this button, which also opens and closes it.
  const button = useRef<HTMLButtonElement>(null);
  return (
    <li>
      <Row
        leading={<DeviceTile platform={platform} online={online} />}
        title={name}
        subtitle={
          <>
            <Presence online={online}>{presenceText(device, now)}</Presence> ·{' '}
            <span className={serves ? undefined : 'qn-devices__dim'}>{sharingText(device)}</span>
          </>
        }
        trailing={
          <IconButton
            ref={button}
            icon="more"
            label={`More for ${name}`}
            size="sm"
            aria-haspopup="menu"
            aria-expanded={open}
            onClick={() => setOpen(!open)}
          />
        }
      />
      <ActionMenu
        open={open}
        onClose={() => setOpen(false)}
        anchor={button}
        label={name}
        header={
          <Row
            leading={<DeviceTile platform={platform} online={online} size="sm" />}
            title={name}
            subtitle={presenceText(device, now)}
          />
        }
        items={[
          {
            icon: 'library',
            label: 'Show its music',
            hidden: !serves,
            // This entry is hidden for a device that doesn't serve, so the page is reached from
            // here only when there is music to show.
            onSelect: () => navigate(`/library/devices/${id}`),
          },
          { icon: 'edit', label: 'Rename', onSelect: onRename },
          { icon: 'trash', label: 'Remove', danger: true, onSelect: onRemove },
        ]}
      />
    </li>
  );
}
