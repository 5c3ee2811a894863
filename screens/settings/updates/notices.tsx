/*
 * Shows the update notice that fits the shell: desktop, Android or the web page. The desktop
 * notice follows the shared store, while the other two run their own checks on timers and when the
 * app or page comes back into view. Desktop and Android share one put-away code that outlives
 * their components, and a snooze saved elsewhere lasts beyond it. The web notice remembers a
 * put-off version only in its own state.
 */
import { useEffect, useRef, useState } from 'react';
import { Button, toast } from '@/components';
import {
  type DesktopUpdate,
  desktopBridge,
  isDesktop,
  isNative,
  onAppResume,
  openLink,
  shellPlatform,
} from '@/core/platform';
import { minuteMs } from '@/core/text';
import { desktopStore } from '@/stores';
import type { AndroidDecision } from './androidRelease';
import {
  checkAndroidUpdate,
  installedBuild,
  onAndroidDecision,
  snoozeAndroidUpdate,
} from './androidUpdates';
import { UpdateNotice } from './updateNotice';
import { snoozeDesktopUpdate, UpdateNowActions, useDesktopUpdateView } from './updateNowActions';
import { checkWebUpdate, reloadForUpdate } from './webUpdate';

/** The notice that the listener has put away, by its version code, until the app starts anew. */
let putAwayCode = 0;

/** At most one notice: that of the shell the app runs in. */
export function UpdateNoticesHost() {
  if (isDesktop) return <DesktopNotice />;
  if (isNative) return shellPlatform === 'android' ? <AndroidNotice /> : null;
  return <WebNotice />;
}

/**
 * The module variable outlives an unmount, and the state makes the component render again. Both
 * have to be written together, or the notice would stay on screen or come back with the next
 * mount.
 */
function usePutAway(): [number, (code: number) => void] {
  const [code, setCode] = useState(putAwayCode);
  const putAway = (next: number) => {
    putAwayCode = next;
    setCode(next);
  };
  return [code, putAway];
}

function DesktopNotice() {
  const update = desktopStore((state) => state.update);
  const [code, putAway] = usePutAway();
  // An effect may return only a cleanup function, so void drops the promise.
  useEffect(() => void sayUpdated(), []);
  if (!update) return null;
  // A shell that counts no versions offers one at a time.
  const own = update.versionCode ?? -1;
  // The put-away code starts at 0 and a missing version code becomes -1, so such an update isn't
  // hidden from the start.
  return (
    <DesktopUpdateNotice update={update} putAway={code === own} onPutAway={() => putAway(own)} />
  );
}

async function sayUpdated(): Promise<void> {
  const version = await desktopBridge?.takeUpdated?.().catch(() => undefined);
  if (!version) return;
  toast({
    title: `Updated to ${version}`,
    description: 'Your stations, hosts and settings are all here.',
    tone: 'success',
    duration: 8000,
  });
}

interface DesktopUpdateNoticeProps {
  update: DesktopUpdate;
  putAway: boolean;
  onPutAway(): void;
}

function DesktopUpdateNotice({ update, putAway, onPutAway }: DesktopUpdateNoticeProps) {
  const view = useDesktopUpdateView(update);
  const { version, required } = update;
  // A put-away notice comes back while the update is being installed, so its progress can be seen.
  if (putAway && !view.busy) return null;
  const text = required
    ? `This version is no longer supported. Update to Tembrel ${version} to keep listening.`
    : view.ready
      ? `Tembrel ${version} is downloaded and ready to install.`
      : view.quiet
        ? `Tembrel ${version} is out and downloading in the background.`
        : `Tembrel ${version} is ready to install.`;
  // A required update is never snoozed, just put away until the app starts anew. The notice goes
  // away even when saving the snooze fails.
  const later = () => {
    if (!required) void snoozeDesktopUpdate().catch(() => {});
    onPutAway();
  };
  // Where the shell can't install the update, text is left undefined and UpdateNotice falls back
  // to its own wording about downloading.
  return (
    <UpdateNotice
      release={update}
      required={required}
      text={view.offered ? text : undefined}
      hint={view.hint}
      actions={
        <UpdateNowActions
          view={view}
          size="sm"
          onDownload={() => {
            // When the update is offered the notice stays, since its start button can still be
            // used.
            if (!view.offered) onPutAway();
          }}
          onLater={later}
          laterLabel={required ? 'Not now' : 'Later'}
        />
      }
    />
  );
}

const androidFirstMs = 4000;

function AndroidNotice() {
  const [decision, setDecision] = useState<AndroidDecision>({ kind: 'none' });
  const [code, putAway] = usePutAway();
  // The effect below runs once and keeps the first putAway. That one stays valid, because it
  // writes only to the module variable and to a state setter that React keeps the same.
  const reset = useRef(putAway);
  useEffect(() => {
    const check = async () => {
      try {
        setDecision(await checkAndroidUpdate({ installedCode: await installedBuild() }));
      } catch (error) {
        console.warn('[tembrel] update check', error);
      }
    };
    const timer = setTimeout(check, androidFirstMs);
    const stops = [
      onAppResume(() => void check()),
      onAndroidDecision((asked) => {
        // Version codes are above 0, so 0 matches no release: a check by hand brings back a notice
        // that was put away.
        reset.current(0);
        setDecision(asked);
      }),
    ];
    return () => {
      clearTimeout(timer);
      for (const stop of stops) stop();
    };
  }, []);
  if (decision.kind === 'none') return null;
  const { release, kind } = decision;
  const { versionCode, url } = release;
  if (versionCode === code) return null;
  const required = kind === 'required';
  return (
    <UpdateNotice
      release={release}
      required={required}
      onDownload={() => {
        void openLink(url);
        // Put away but not snoozed, so the release is offered again at the next start if it wasn't
        // installed.
        putAway(versionCode);
      }}
      onLater={() => {
        // A snooze is stored and outlasts a restart; a required release skips it and returns with
        // the next start.
        if (!required) void snoozeAndroidUpdate(versionCode).catch(() => {});
        putAway(versionCode);
      }}
    />
  );
}

const webFirstMs = 15_000;
const webEveryMs = 30 * minuteMs;
const webAgainMs = 10 * minuteMs;

function WebNotice() {
  const [version, setVersion] = useState<string>();
  const [putOff, setPutOff] = useState<string>();
  useEffect(() => {
    // Counts from the mount, so coming back to the tab asks nothing during the first ten minutes.
    let lastAt = Date.now();
    const check = async () => {
      // Set before the request, so that showing the tab again meanwhile doesn't start a second
      // one.
      lastAt = Date.now();
      setVersion(await checkWebUpdate());
    };
    const look = () => {
      if (document.visibilityState === 'visible' && Date.now() - lastAt > webAgainMs) void check();
    };
    const first = setTimeout(check, webFirstMs);
    const every = setInterval(check, webEveryMs);
    document.addEventListener('visibilitychange', look);
    return () => {
      clearTimeout(first);
      clearInterval(every);
      document.removeEventListener('visibilitychange', look);
    };
  }, []);
  // Compared by version: putting off one still lets a later one show.
  if (!version || version === putOff) return null;
  return (
    <UpdateNotice
      release={{ version }}
      text={`Tembrel ${version} is ready. Reload this page to use it.`}
      hint="Your stations, hosts, library and settings stay as they are."
      actions={
        <div className="qn-update__actions">
          <Button variant="primary" size="sm" onClick={() => reloadForUpdate(version)}>
            Reload
          </Button>
          <Button variant="ghost" size="sm" onClick={() => setPutOff(version)}>
            Later
          </Button>
        </div>
      }
    />
  );
}
