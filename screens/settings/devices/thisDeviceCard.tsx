/*
 * Shows the device in use: its name, its connection, a way to rename it and, where it can serve
 * music, the switch for sharing. What is shown comes from the devices state passed in; the
 * components keep only whether the rename sheet is open and whether a change of sharing is under
 * way.
 */
import { useState } from 'react';
import { AccountHint, Card, IconButton, Toggle, toast } from '@/components';
import { type DeviceRecord, type DevicesState, devicesManager } from '@/core/devices';
import {
  devicesErrorText,
  noSharingText,
  platformNames,
  sharingExplanation,
  songCountText,
} from './deviceTexts';
import { DeviceTile, Presence } from './deviceTile';
import { ModelShareSwitch } from './modelShareSwitch';
import { RenameDeviceSheet } from './renameDeviceSheet';

interface ThisDeviceProps {
  state: DevicesState;
  me: DeviceRecord;
}

export function ThisDeviceCard({ state, me }: ThisDeviceProps) {
  const [renaming, setRenaming] = useState(false);
  // The tile and the label follow the state's connected, not the record's own online. Without
  // canServe a hint takes the place of the sharing switch.
  const { connected, canServe } = state;
  return (
    <Card as="section" className="qn-devices__card">
      <header className="qn-devices__me">
        <DeviceTile platform={me.platform} online={connected} size="lg" tone="signal" />
        <div>
          <p className="qn-devices__eyebrow">This device</p>
          <h3>{me.name}</h3>
          <p>
            {platformNames[me.platform]} ·{' '}
            <Presence online={connected}>{connected ? 'Connected' : 'Connecting…'}</Presence>
          </p>
        </div>
        <IconButton
          icon="edit"
          label="Rename this device"
          variant="solid"
          size="sm"
          onClick={() => setRenaming(true)}
        />
      </header>
      {canServe ? (
        <MusicSharing state={state} me={me} />
      ) : (
        <AccountHint icon="monitor-smartphone">{noSharingText}</AccountHint>
      )}
      <ModelShareSwitch />
      <RenameDeviceSheet
        device={renaming ? me : undefined}
        own
        onClose={() => setRenaming(false)}
      />
    </Card>
  );
}

/**
 * The switch shows me.serves, not a local value. It moves when a new record arrives, so a failed
 * change leaves it where it was.
 */
function MusicSharing({ state: { sharedSongs, activeStreams }, me }: ThisDeviceProps) {
  const [busy, setBusy] = useState(false);
  const change = async (on: boolean) => {
    // Blocks the switch until the request has settled, so that on and off can't overlap.
    setBusy(true);
    try {
      await devicesManager.setServing(on);
      if (on)
        toast.success(
          'Sharing music from this device',
          'Your other devices can play its songs now.',
        );
      else
        toast({
          title: 'Stopped sharing',
          description: 'Your other devices no longer see this device’s songs.',
        });
    } catch (error) {
      // The error ends here, which lets the line after the catch free the switch in both cases.
      toast.error(`Couldn't ${on ? 'start' : 'stop'} sharing`, devicesErrorText(error));
    }
    setBusy(false);
  };
  // The counts appear only while the record serves. With sharedSongs 0 the line says that the list
  // is getting ready. One active stream has its own sentence, and from two on the number is given.
  return (
    <div>
      <Toggle
        label="Share music from this device"
        description={sharingExplanation(me.platform)}
        checked={me.serves}
        disabled={busy}
        onChange={(on) => void change(on)}
      />
      {me.serves && (
        <p className="qn-devices__live" aria-live="polite">
          {sharedSongs > 0
            ? `Sharing ${songCountText(sharedSongs)}`
            : 'Getting your song list ready…'}
          {activeStreams > 0 && (
            <Presence online>
              {activeStreams === 1
                ? 'Playing on another device now'
                : `${songCountText(activeStreams)} playing on your other devices`}
            </Presence>
          )}
        </p>
      )}
    </div>
  );
}
