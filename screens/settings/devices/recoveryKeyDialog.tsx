/*
 * Shows the recovery key that waits in recoveryKeyStore and holds it there until the box is
 * ticked. A local copy of the store's entry keeps the text readable while the sheet closes, and a
 * timer then drops it. Ways out go through close, which empties the store only when saved is set.
 * Until then the page also asks before it unloads.
 */
import { useEffect, useState } from 'react';
import {
  Button,
  CopyButton,
  downloadBlob,
  focusPageHeading,
  Hint,
  Sheet,
  toast,
} from '@/components';
import { recoveryKeyFileText, recoveryKeyGroups } from '@/core/devices';
import { sessionStore } from '@/stores';
import { recoveryKeyStore, type ShownRecoveryKey } from './recoveryKeyStore';

const fileName = 'tembrel-recovery-key.txt';
/** The sheet's way out takes shorter. */
const goneAfterMs = 400;

const reasonTexts = {
  setup:
    'Your devices is set up on this device. Keep this key somewhere safe, like a password manager.',
  new: 'Your old recovery key no longer works. Keep this new one somewhere safe, like a password manager.',
  'start-over':
    'You started over with a new key. Approve your other devices again. Keep this key somewhere safe.',
};

/** Shows a new recovery key until the listener says that it is saved. */
export function RecoveryKeyDialog() {
  // Two values for one key: waiting opens and closes the sheet, shown fills it. They differ just
  // after a key arrives and during the way out.
  const waiting = recoveryKeyStore(({ shown }) => shown);
  const [shown, setShown] = useState<ShownRecoveryKey>();
  const [saved, setSaved] = useState(false);
  const [nudged, setNudged] = useState(false);
  // Runs during render, so a new key never appears with the tick of the one before. It compares
  // objects, not key texts: showRecoveryKey builds a new object on each call, and the check is
  // false again once shown has caught up.
  if (waiting && waiting !== shown) {
    setShown(waiting);
    setSaved(false);
    setNudged(false);
  }
  // Starts once the store is empty. If another key arrives within the 400 ms, the cleanup stops
  // the timer, which would otherwise wipe the new key from the sheet.
  useEffect(() => {
    if (waiting) return;
    const forget = setTimeout(() => {
      setShown(undefined);
      // The button that led here may be gone.
      if (shown && document.activeElement === document.body) focusPageHeading();
    }, goneAfterMs);
    return () => clearTimeout(forget);
  }, [waiting, shown]);
  // The key before it is dead already, and nobody can show this one again.
  const isUnsaved = waiting !== undefined && !saved;
  useEffect(() => {
    if (!isUnsaved) return;
    // Preventing beforeunload makes the browser ask before it leaves the page. The listener is
    // there only while a key is unsaved, and ticking the box takes it away.
    const ask = (event: Event) => event.preventDefault();
    addEventListener('beforeunload', ask);
    return () => removeEventListener('beforeunload', ask);
  }, [isUnsaved]);
  if (!shown) return null;

  // Done is disabled until the box is ticked, so the nudge answers the sheet's other ways to
  // close.
  const close = () => {
    if (saved) recoveryKeyStore.setState({ shown: undefined });
    else setNudged(true);
  };
  // The groups are used three ways: spelled out character by character for screen readers, shown
  // as hidden-from-them blocks, and joined with dashes for copying.
  const groups = recoveryKeyGroups(shown.key);
  return (
    <Sheet
      open={waiting !== undefined}
      onClose={close}
      size="sm"
      title="Your recovery key"
      description={reasonTexts[shown.reason]}
      footer={
        <Button variant="primary" block disabled={!saved} onClick={close}>
          Done
        </Button>
      }
    >
      <div className="qn-recovery-key">
        <p className="qn-recovery-key__groups">
          <span className="qn-unseen">
            {`Recovery key: ${groups.map((group) => [...group].join(' ')).join(', ')}`}
          </span>
          {groups.map((group, at) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: two groups may be alike
            <span key={at} aria-hidden="true">
              {group}
            </span>
          ))}
        </p>
        <div className="qn-recovery-key__actions">
          <CopyButton text={groups.join('-')} data-autofocus />
          <Button size="sm" icon="download" onClick={() => saveFile(shown)}>
            Download as .txt
          </Button>
        </div>
        <Hint>
          It connects a new device when none of your others is at hand. Tembrel cannot show it again
          or get it back for you.
        </Hint>
        <label className="qn-recovery-key__saved" data-nudged={nudged || undefined}>
          <input
            type="checkbox"
            checked={saved}
            onChange={({ target }) => {
              setSaved(target.checked);
              // Either change of the box ends the nudge, and the alert goes with it. A later try
              // to close without the tick brings it back.
              setNudged(false);
            }}
          />
          I saved my recovery key
        </label>
        {nudged && (
          <p role="alert" ref={showWhole}>
            Save the key first (Copy or Download), then tick the box.
          </p>
        )}
      </div>
    </Sheet>
  );
}

/** In a low window it would stand below the edge. */
const showWhole = (line: HTMLElement | null) => line?.scrollIntoView({ block: 'nearest' });

/**
 * Writes the key with the account's email, if there is a session, and the time it was first shown
 * rather than the time of the download. It doesn't tick the box: the listener still has to
 * confirm.
 */
function saveFile({ key, at }: ShownRecoveryKey): void {
  const account = sessionStore.getState().session?.user.email;
  const text = recoveryKeyFileText(key, { account, at });
  downloadBlob(new Blob([text], { type: 'text/plain;charset=utf-8' }), fileName);
  toast({
    title: `Saved ${fileName}`,
    description: 'Move it somewhere safe, like a password manager.',
  });
}
