/*
 * Shows the one view that fits the current phase, with a note above it when the state carries an
 * error that the view doesn't show itself. The state is read once at the top and handed down, so
 * note and view agree. When the phase changes, the former view goes, and the focus is put back on
 * the page if it was lost with it.
 */
import { useEffect, useRef } from 'react';
import { Button, focusPageHeading, Notice } from '@/components';
import { type DevicesState, devicesManager } from '@/core/devices';
import { useDeviceAction } from './deviceAction';
import { useDevicesState } from './devicesState';
import { DevicesJoin } from './join';
import { DevicesPending } from './pending';
import { DevicesReady } from './ready';
import { DevicesReset } from './reset';
import { DevicesSetup } from './setup';
import {
  DevicesLoadError,
  DevicesLoading,
  DevicesSignedOut,
  DevicesUnavailable,
} from './unavailable';
import './devices.css';

/** Links this device to the listener's others, and decides who else may be. */
export function Devices() {
  const state = useDevicesState();
  useFocusAfter(state.phase);
  return (
    <div className="qn-devices">
      <StaleNote state={state} />
      <PhaseView state={state} />
    </div>
  );
}

/** A view that goes takes along the button that was pressed in it. */
function useFocusAfter(phase: DevicesState['phase']): void {
  // Starts as the current phase, so the first run of the effect sees no change and leaves the
  // focus alone.
  const former = useRef(phase);
  useEffect(() => {
    const last = former.current;
    former.current = phase;
    // The end of loading follows no press in a view, so it doesn't move the focus.
    const isNew = last !== phase && last !== 'loading';
    // A focused element that is removed leaves the body as the active one. If the focus is
    // anywhere else, the listener has put it there and it stays.
    if (isNew && document.activeElement === document.body) focusPageHeading();
  }, [phase]);
}

function PhaseView({ state }: { state: DevicesState }) {
  switch (state.phase) {
    case 'signed-out':
      return <DevicesSignedOut />;
    case 'unsupported':
      return <DevicesUnavailable message={state.error} />;
    case 'loading':
      return <DevicesLoading />;
    case 'off':
      return <DevicesSetup />;
    case 'join':
      return <DevicesJoin state={state} />;
    case 'pending':
      return <DevicesPending state={state} />;
    case 'ready':
      return <DevicesReady state={state} />;
    case 'reset':
      return <DevicesReset state={state} />;
    // Takes the error phase, and any that has no case above.
    default:
      return <DevicesLoadError message={state.error} />;
  }
}

/** Those phases show the error themselves. */
const withOwnError = ['error', 'unsupported', 'signed-out'];

function StaleNote({ state: { error, phase, clockOffMinutes } }: { state: DevicesState }) {
  // Stands before the returns, since hooks must run in the same order on each render. Its busy
  // word is its own and doesn't touch the buttons of the view below.
  const { busy, run } = useDeviceAction();
  if (!error || withOwnError.includes(phase)) return null;
  // With the clock off there is only the message and no button to try again. Zero or missing
  // minutes go on to the note below.
  if (clockOffMinutes)
    return (
      <Notice role="status" icon="clock" tone="warm">
        {error}
      </Notice>
    );
  return (
    <Notice
      role="status"
      icon="cloud-off"
      actions={
        <Button
          size="sm"
          variant="ghost"
          icon="rotate-ccw"
          loading={busy === 'retry'}
          onClick={() => void run('retry', devicesManager.refresh)}
        >
          Try again
        </Button>
      }
    >
      <b>Your devices may be out of date.</b> {error}
    </Notice>
  );
}
