/*
 * Shows what the phone allows Tembrel to do and offers the next step for each permission. Device
 * loads one PhoneStatus and hands it to both cards, which derive their badges and buttons from it.
 * The status is loaded again after a request and whenever the app resumes, because permissions can
 * change in the system settings while Tembrel is in the background.
 */
import { type ReactNode, useEffect } from 'react';
import {
  AccountCard,
  AccountHint,
  Badge,
  Button,
  type IconName,
  navigate,
  Row,
  runAction,
  useAsync,
} from '@/components';
import {
  appVersion,
  onAppResume,
  openAppSettings,
  requestNotifications,
  requestSpeechPermission,
  shellPlatform,
} from '@/core/platform';
import { AnyAppCard } from './anyAppCard';
import { loadPhoneStatus, type PhoneStatus, phoneTitle } from './phoneStatus';
import './device.css';

export function Device() {
  const { data, loading, reload } = useAsync(loadPhoneStatus, []);
  // The effect returns what onAppResume gives back, which React calls as the cleanup on unmount or
  // when `reload` changes.
  useEffect(() => onAppResume(reload), [reload]);
  // The result of the request is not read. The reload afterwards tells what was granted, so the
  // cards show the system's state and not the answer to a prompt.
  const ask = async (request: () => Promise<unknown>) => {
    await runAction(request);
    reload();
  };
  return (
    <>
      <PhoneCard phone={data ?? {}} checking={loading && !data} ask={ask} />
      <AnyAppCard phone={data ?? {}} ask={ask} />
    </>
  );
}

/**
 * Resolves after the request has been run and the reload started, not when the new status has
 * arrived.
 */
export type Ask = (request: () => Promise<unknown>) => Promise<void>;

interface PhoneCardProps {
  phone: PhoneStatus;
  checking: boolean;
  ask: Ask;
}

/**
 * `phone` may be empty during the first load, so each value needs a meaning while it is unknown:
 * unknown notifications offer Allow, an unknown battery state reads as optimized, and an unknown
 * microphone shows "Off".
 */
function PhoneCard({ phone: { status, mic, voices }, checking, ask }: PhoneCardProps) {
  const onAndroid = shellPlatform === 'android';
  // Release "14" on Android gives "Android 14". Without a release the platform name stands alone,
  // with no trailing space.
  const system = [onAndroid ? 'Android' : 'iOS', status?.release].filter(Boolean).join(' ');
  // The notification permission is weighed on Android only; elsewhere the row reads as on. On
  // Android a denied permission leads to the settings, and a state that is neither granted nor
  // denied leads to the prompt.
  const notifies = !onAndroid || status?.notifications === 'granted';
  // Governs the battery row and the hint under the list, so the advice goes away together with the
  // "Change" button.
  const unrestricted = status?.batteryUnrestricted === true;
  return (
    <AccountCard
      icon="smartphone"
      title={phoneTitle(status, shellPlatform)}
      status={checking ? 'Checking…' : `${system} · Tembrel ${appVersion}`}
    >
      <div>
        <PhoneStatusRow
          icon="bell"
          title="Playback controls"
          line={
            notifies
              ? 'Notification, lock screen, headset'
              : 'Media player only; allow to add a notification'
          }
        >
          {notifies ? (
            <OnBadge />
          ) : status?.notifications === 'denied' ? (
            <SettingsButton target="notifications" />
          ) : (
            <AllowButton onPress={() => ask(requestNotifications)} />
          )}
        </PhoneStatusRow>
        {onAndroid && (
          <PhoneStatusRow
            icon="battery"
            title="Battery"
            line={
              unrestricted ? 'Unrestricted: plays all night' : 'Optimized: long sessions may stop'
            }
          >
            {unrestricted ? (
              <OnBadge>Unrestricted</OnBadge>
            ) : (
              <SettingsButton target="app" label="Change" />
            )}
          </PhoneStatusRow>
        )}
        <PhoneStatusRow
          icon="mic"
          title="Microphone"
          line={
            mic === 'unsupported'
              ? 'Speech recognition is not available on this device'
              : 'Call in and talk to your hosts'
          }
        >
          {mic === 'granted' ? (
            <OnBadge />
          ) : mic === 'denied' ? (
            <SettingsButton target="app" />
          ) : mic === 'prompt' ? (
            <AllowButton onPress={() => ask(requestSpeechPermission)} />
          ) : (
            <Badge>Off</Badge>
          )}
        </PhoneStatusRow>
        <PhoneStatusRow
          icon="audio-lines"
          title="Device voices"
          line={
            voices
              ? `${voices.total} voices, ${voices.offline} work offline`
              : 'The phone’s own text to speech'
          }
        >
          <Button size="sm" variant="ghost" onClick={() => navigate('/settings/voices')}>
            Voices
          </Button>
        </PhoneStatusRow>
      </div>
      {onAndroid && !unrestricted && (
        <AccountHint icon="battery">
          For hours of radio with the screen off, open <b>Change › Battery</b> and pick{' '}
          <b>Unrestricted</b>.
        </AccountHint>
      )}
    </AccountCard>
  );
}

/**
 * `line` becomes the subtitle, and `children` is the badge or button at the end of the row.
 */
interface PhoneStatusRowProps {
  icon: IconName;
  title: string;
  line: string;
  children: ReactNode;
}

const PhoneStatusRow = ({ icon, title, line, children }: PhoneStatusRowProps) => (
  <Row className="qn-phone-row" leading={icon} title={title} subtitle={line} trailing={children} />
);

const OnBadge = ({ children = 'On' }: { children?: string }) => (
  <Badge tone="ok" dot>
    {children}
  </Badge>
);

/**
 * The target type is taken from openAppSettings, so a page it does not accept fails to compile
 * here as well.
 */
interface SettingsButtonProps {
  target: Parameters<typeof openAppSettings>[0];
  label?: string;
}

/**
 * Uses runAction without a reload, since the status is read again when the listener comes back
 * from the system settings.
 */
const SettingsButton = ({ target, label = 'Settings' }: SettingsButtonProps) => (
  <Button size="sm" onClick={() => runAction(() => openAppSettings(target))}>
    {label}
  </Button>
);

/**
 * For a permission that can still be asked for. The promise that `ask` returns is dropped here, as
 * the press has nothing to wait for.
 */
const AllowButton = ({ onPress }: { onPress(): void }) => (
  <Button size="sm" onClick={onPress}>
    Allow
  </Button>
);
