/*
 * Shows a device that waits to be let in, and leads through the comparison of codes. Until a
 * pairing begins it tells where to approve; then it shows the code with a button to confirm it.
 * The recovery key form can take the place of the buttons below at any time, and starting over
 * opens from that form. Check and the cancel button share one action, so its busy word and its
 * error belong to the whole card.
 */
import { useState } from 'react';
import { AccountActions, Badge, Button, Card, Icon, Notice, useNow } from '@/components';
import { type DevicesState, devicesManager } from '@/core/devices';
import { type DeviceAction, DevicesErrorLine, useDeviceAction } from './deviceAction';
import { onlineNowText, presenceText, splitDevices } from './deviceTexts';
import { Presence } from './deviceTile';
import { CodeButton, PairCode } from './pairCheck';
import { RecoveryKeyForm } from './recoveryKeyForm';
import { StartOverSheet } from './startOverSheet';

/**
 * Only WhereLine uses it, for how long ago the devices were seen.
 */
const clockMs = 30_000;

/** This device asked to join, and waits for the listener to say yes on another one. */
export function DevicesPending({ state }: { state: DevicesState }) {
  const action = useDeviceAction();
  const { busy, error, run } = action;
  // Has three values on purpose. It is undefined until the form has been opened, so the button
  // doesn't grab the focus when the card first shows. Cancelling the form sets false, and the
  // button that comes back takes the focus that went with the form.
  const [typing, setTyping] = useState<boolean>();
  const [startingOver, setStartingOver] = useState(false);
  const { pairing, pairingError } = state;
  return (
    <Card as="section" className="qn-devices__pending">
      <Badge tone="warm" dot="live">
        Waiting for approval
      </Badge>
      <Check state={state} action={action} />
      {pairingError && (
        <Notice role="status" tone="warm" icon="circle-alert">
          {pairingError}
        </Notice>
      )}
      {!pairing && <WhereLine state={state} />}
      {typing ? (
        <RecoveryKeyForm
          onCancel={() => setTyping(false)}
          onStartOver={() => setStartingOver(true)}
        />
      ) : (
        <AccountActions>
          <Button icon="key" autoFocus={typing === false} onClick={() => setTyping(true)}>
            Use recovery key
          </Button>
          <Button
            variant="ghost"
            loading={busy === 'cancel'}
            onClick={() => void run('cancel', devicesManager.cancelJoin)}
          >
            Cancel request
          </Button>
        </AccountActions>
      )}
      <DevicesErrorLine error={error} />
      <StartOverSheet open={startingOver} onClose={() => setStartingOver(false)} waiting />
    </Card>
  );
}

/**
 * Goes through three steps: no pairing yet, a pairing without a code, and a code to compare. The
 * last one changes its words once the other device has approved.
 */
function Check({
  state: { pairing, devices },
  action: { busy, run },
}: {
  state: DevicesState;
  action: DeviceAction;
}) {
  if (!pairing)
    return (
      <p className="qn-devices__where">
        <Icon name="monitor-smartphone" />
        <span>
          Open Tembrel on one of your devices to approve this one. Keep both online: a code shows on
          both. Or use your recovery key.
        </span>
      </p>
    );
  // The device that pairs may not be in the list, or not yet, so general words stand in for its
  // name.
  const other = devices.find(({ id }) => id === pairing.from)?.name ?? 'your other device';
  const { stage, code, matches } = pairing;
  // PairCode without a code draws dots, which hold the place until the code comes.
  if (!code)
    return (
      <div className="qn-pair-check" aria-live="polite">
        <b>Connecting to {other}…</b>
        <PairCode />
        <p>The code shows here and on {other} in a moment.</p>
      </div>
    );
  // Approval there doesn't end the check here: the button stays until matches is set, whichever
  // side comes first. It is keyed by the code, so a new code mounts a new button, which again
  // takes no press for its first moment. The code it confirms is the one drawn above it.
  const isApproved = stage === 'approved';
  return (
    <div className="qn-pair-check" aria-live="polite">
      <b>{isApproved ? `Did ${other} show this code?` : `Check this code shows on ${other}`}</b>
      <PairCode code={code} label={`Code shown on ${other}`} />
      <p>
        {isApproved
          ? `${other} approved this device. If it showed another code, cancel the request.`
          : `If it does, approve this device on ${other}. If the codes differ, don't approve.`}
      </p>
      {!matches && (
        <CodeButton
          key={code}
          loading={busy === 'match'}
          onClick={() => void run('match', () => devicesManager.codeMatches(code))}
        >
          Codes match
        </CodeButton>
      )}
    </div>
  );
}

/**
 * Names the devices where this one can be approved. If some are online, only they are named, as
 * they can be used right now.
 */
function WhereLine({ state }: { state: DevicesState }) {
  const now = useNow(clockMs);
  const { approved } = splitDevices(state);
  const online = approved.filter((device) => device.online);
  if (online.length)
    return (
      <p>
        <Presence online>{onlineNowText(online.map(({ name }) => name))}</Presence>
      </p>
    );
  // Puts the presence in brackets after each name, in lower case as it stands within a sentence:
  // "Laptop (last seen 5 min ago)".
  const places = approved.map(
    (device) => `${device.name} (${presenceText(device, now).toLowerCase()})`,
  );
  // With no approved device this is false, and no line is drawn.
  return places.length > 0 && <p>{`Your devices: ${places.join(', ')}.`}</p>;
}
