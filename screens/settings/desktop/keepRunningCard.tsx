/*
 * Controls whether the desktop app stays in the tray or menu bar and whether it opens at sign-in.
 * The values come from the `tray` part of desktopStore, refreshed on mount, and a change goes to
 * the shell through setTray while both switches are disabled. The texts follow the platform and
 * whether a tray exists.
 */
import { useEffect, useState } from 'react';
import { AccountCard, AccountHint, errorText, Toggle, toast } from '@/components';
import type { DesktopTray } from '@/core/platform';
import { desktopStore, refreshTray, setTray } from '@/stores';

export function KeepRunningCard({ onMac }: { onMac: boolean }) {
  const tray = desktopStore((state) => state.tray);
  const [changing, setChanging] = useState(false);
  // The store may hold no tray state yet, or an old one, so it is asked for again each time the
  // card mounts.
  useEffect(() => void refreshTray(), []);
  const place = onMac ? 'menu bar' : 'tray';
  // True only once the state is known. While `tray` is undefined the card does not claim that the
  // desktop lacks a tray.
  const isMissing = tray !== undefined && !tray.trayAvailable;
  // Blocks both switches until the state is known and during a change, so two patches from this
  // card cannot overlap.
  const disabled = !tray || changing;
  const change = async (patch: DesktopTray) => {
    setChanging(true);
    try {
      await setTray(patch);
    } catch (error) {
      toast.error('Could not change that', errorText(error));
      // A refused patch may leave the store out of step with the shell, so the state is read again
      // and the switches show what holds.
      await refreshTray();
    }
    setChanging(false);
  };
  return (
    <AccountCard
      icon="app-window"
      title="Keep Tembrel running"
      status={`While Tembrel runs, also in the ${place}, your music keeps playing and your other devices can play this computer's music.`}
    >
      <Toggle
        label={`Keep running in the ${place} when I close the window`}
        description={closingText(isMissing, onMac)}
        checked={!isMissing && (tray?.keepInTray ?? true)}
        disabled={disabled || isMissing}
        onChange={(keepInTray) => void change({ keepInTray })}
      />
      {isMissing && (
        <AccountHint>
          On GNOME, the AppIndicator extension adds tray icons. Then this switch works.
        </AccountHint>
      )}
      {tray?.openAtLoginAvailable !== false && (
        <Toggle
          label="Open Tembrel when I sign in to this computer"
          description={
            isMissing || (!onMac && tray && !tray.keepInTray)
              ? 'It starts minimized, ready to play and to share your music.'
              : `It starts in the ${place}, ready to play and to share your music.`
          }
          checked={tray?.openAtLogin ?? false}
          disabled={disabled}
          onChange={(openAtLogin) => void change({ openAtLogin })}
        />
      )}
      {tray?.openAtLogin && tray.openAtLoginNeedsApproval && (
        <AccountHint>
          Allow Tembrel in System Settings, General, Login Items. Until then it does not open by
          itself.
        </AccountHint>
      )}
    </AccountCard>
  );
}

/**
 * Says what closing the window does. A missing tray is tested first, because the promises about an
 * icon would be false there.
 */
function closingText(isMissing: boolean, onMac: boolean): string {
  if (isMissing) return 'This desktop shows no tray icons, so closing the window quits Tembrel.';
  return onMac
    ? 'The menu bar icon opens it again. Off: it stays in the Dock until you quit.'
    : 'Closing the window hides it. Open it again from the tray icon; Quit there closes Tembrel.';
}
