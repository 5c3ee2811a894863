/*
 * Asks over other pages whether a device that requested to join may play the listener's music. The
 * device store, a clock set to the server's time and the lists of dismissed and handled requests
 * decide which request is asked about. `shown` keeps that device after the request is gone, so the
 * sheet can close with its content in place. Approve and Deny mark a request as handled in memory,
 * while "Not now" is also written to the local database.
 */
import { useEffect, useState } from 'react';
import { Button, Hint, routeStore, Sheet, useNow } from '@/components';
import { changeKv, getKv } from '@/core/db';
import { type DeviceRecord, type DevicesState, devicesManager } from '@/core/devices';
import { dayMs, minuteMs } from '@/core/text';
import { DevicesErrorLine, useDeviceAction } from './deviceAction';
import { askedText, platformNames, platformServes, splitDevices } from './deviceTexts';
import { DeviceTile } from './deviceTile';
import { PairCheck, usePairing } from './pairCheck';
import { ApproveButton, approveDevice, denyDevice } from './pendingDevice';

const clockMs = 30_000;
/**
 * A request is asked about for 15 minutes. The clock ticks every 30 seconds, so the sheet may
 * close up to one tick late.
 */
const recentMs = 15 * minuteMs;
const dismissedId = 'ui:devices:dismissed';
/**
 * Dismissals older than 30 days are dropped from the stored record at the next write, which keeps
 * it from growing without end.
 */
const keptMs = 30 * dayMs;

/** When the listener put a device's request away. */
type Dismissed = Readonly<Record<string, number>>;

interface Asking {
  dismissed: Dismissed;
  handled: readonly string[];
  now: number;
  /** The device that the dialog asks about. */
  shown?: string;
}

/**
 * The newest request that nobody has answered or put away. One that comes while the listener compares
 * the code of another waits, or the yes to that one would let in this one.
 */
function requestToAsk(
  state: DevicesState,
  { dismissed, handled, now, shown }: Asking,
): DeviceRecord | undefined {
  if (state.phase !== 'ready') return undefined;
  // A dismissal covers requests up to its own time: put away at 1000, a request from 900 stays
  // hidden, and a new one from the same device at 1100 is asked about. A handled id stays hidden
  // while the dialog is mounted.
  const open = splitDevices(state).pending.filter(
    ({ id, requestedAt }) =>
      requestedAt !== undefined &&
      now - requestedAt <= recentMs &&
      !handled.includes(id) &&
      (dismissed[id] ?? 0) < requestedAt,
  );
  // The device already shown wins while its request is still open; otherwise the first pending one
  // is taken.
  return open.find(({ id }) => id === shown) ?? open[0];
}

/** Asks over any page whether another device may join. */
export function ApprovalDialog() {
  const state = devicesManager.store();
  const onDevicesPage = routeStore(({ path }) => path === '/settings/devices');
  // Requests carry the server's time, and this device's clock may be wrong.
  const now = useNow(clockMs) + (devicesManager.hub.clockOffsetMs ?? 0);
  // Undefined until the stored record has been read, and nothing is asked before that, so a
  // request put away earlier does not flash up. A failed read counts as no dismissals.
  const [dismissed, setDismissed] = useState<Dismissed>();
  const [handled, setHandled] = useState<string[]>([]);
  const [shown, setShown] = useState<DeviceRecord>();
  useEffect(() => {
    getKv<Dismissed>(dismissedId).then(
      (record) => setDismissed(record?.value ?? {}),
      () => setDismissed({}),
    );
  }, []);

  const asked =
    dismissed && !onDevicesPage
      ? requestToAsk(state, { dismissed, handled, now, shown: shown?.id })
      : undefined;
  // Set during the render, so React renders again at once with the new device. The comparison is
  // by identity, which also picks up a fresh record of the same device, and it settles when the
  // next render finds the same object.
  if (asked && asked !== shown) setShown(asked);
  if (!shown) return null;

  const notNow = () => {
    if (!asked) return;
    const { id } = asked;
    // Pairing ends before the request is put away, as nobody is left to compare the code.
    devicesManager.cancelPair(id);
    // Taken from the hub's clock, because it is later compared with the server's `requestedAt`.
    const at = devicesManager.hub.now();
    setDismissed({ ...dismissed, [id]: at });
    // Works from the stored record and not from the copy in memory, so entries written elsewhere
    // survive. If the write fails, the request still stays away until the dialog is mounted anew.
    changeKv<Dismissed>(dismissedId, (stored = {}) => {
      const recent = Object.entries(stored).filter(([, time]) => at - time < keptMs);
      return { ...Object.fromEntries(recent), [id]: at };
    }).catch(() => {});
  };
  return (
    <Question
      key={shown.id}
      device={shown}
      open={asked !== undefined}
      now={now}
      onNotNow={notNow}
      onHandled={() => setHandled([...handled, shown.id])}
    />
  );
}

interface QuestionProps {
  device: DeviceRecord;
  open: boolean;
  now: number;
  onNotNow(): void;
  onHandled(): void;
}

/**
 * Mounted with the device id as its key, so a busy state, an error or a code from one device does
 * not carry over to the next.
 */
function Question({ device, open, now, onNotNow, onHandled }: QuestionProps) {
  const action = useDeviceAction();
  const { busy, error } = action;
  // A closed sheet passes no device. The second argument is true while the sheet is closed or an
  // answer is on its way.
  const { approval, retry } = usePairing(open ? device : undefined, !open || busy !== undefined);
  const { name, platform, requestedAt, online = false } = device;
  // Approve and its hint appear only at the code stage, so there is a code to compare before
  // anyone can say yes. Deny does not wait for it.
  const hasCode = approval?.stage === 'code';
  // Marks the request as handled only when the answer went through. Otherwise the sheet stays open
  // and can show the error.
  const answer = async (give: typeof approveDevice) => {
    if (await give(action, device)) onHandled();
  };
  // Does nothing while an answer is running, since closing would cancel the pairing that the
  // answer is about.
  const close = () => {
    if (!busy) onNotNow();
  };
  return (
    <Sheet
      open={open}
      onClose={close}
      size="sm"
      title={`${name} wants to play your music`}
      description={`${platformNames[platform]} · ${askedText(requestedAt, now)}`}
      // It opens over whatever the listener is typing: no button has the focus, or Enter would let
      // a stranger in.
      footer={
        <>
          <Button
            variant="ghost"
            disabled={busy === 'approve'}
            loading={busy === 'deny'}
            onClick={() => void answer(denyDevice)}
          >
            Deny
          </Button>
          <Button variant="ghost" disabled={busy !== undefined} onClick={close}>
            Not now
          </Button>
          {hasCode && <ApproveButton busy={busy} onClick={() => void answer(approveDevice)} />}
        </>
      }
    >
      <div className="qn-device-question">
        <DeviceTile platform={platform} online={online} size="lg" tone="pending" />
        <PairCheck device={device} approval={approval} onRetry={retry} />
        {hasCode && (
          <Hint>
            {`Approve only if it does. ${name} can then play the music your devices share${platformServes(platform) ? ', and share its own' : ''}.`}
          </Hint>
        )}
        <DevicesErrorLine error={error} />
      </div>
    </Sheet>
  );
}
