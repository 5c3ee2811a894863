/*
 * Offers the mode in which hosts talk between the songs of another app. Away from Android it only
 * explains the limit. On Android the notification access in the phone status decides between the
 * current song with a way into the station and the steps to grant access. The card keeps no state
 * of its own: a grant shows after `ask` has had the status loaded again.
 */
import {
  AccountActions,
  AccountCard,
  AccountHint,
  Badge,
  Button,
  Row,
  runAction,
} from '@/components';
import { openAppSettings, otherAppsNowPlaying, shellPlatform } from '@/core/platform';
import { createAnyAppStation } from '../anyAppStation';
import type { PhoneStatus } from './phoneStatus';

export interface AnyAppCardProps {
  phone: PhoneStatus;
  /** Asks the listener for leave, then looks again. */
  ask(request: () => Promise<unknown>): void;
}

/**
 * Shared by both forms of the card. `as const` keeps the icon as a literal, which a prop typed as
 * a set of icon names accepts and a plain string would not.
 */
const card = { icon: 'stations', title: 'Any music app' } as const;

/** The hosts talk between the songs of another app. */
export function AnyAppCard({ phone: { status, playing }, ask }: AnyAppCardProps) {
  if (shellPlatform !== 'android') {
    return (
      <AccountCard {...card} status="Android only">
        <AccountHint>
          iOS does not let apps see what other apps are playing, so this mode is only in the Android
          app.
        </AccountHint>
      </AccountCard>
    );
  }
  // Compared with true, so a status that is still loading counts as no access and the card starts
  // at "Off".
  const access = status?.anyAppAccess === true;
  return (
    <AccountCard
      {...card}
      tone={access ? 'signal' : 'neutral'}
      status="Your hosts talk between songs of the app you already use"
      badge={access ? { label: 'On', tone: 'ok', dot: true } : { label: 'Off' }}
    >
      {access ? <OtherApp playing={playing} /> : <AccessHelp ask={ask} />}
    </AccountCard>
  );
}

/**
 * Handles three cases: no track gives a hint to start a song, a paused track shows its title
 * without the badge, and a playing one adds it. A track without a title still reads "Something is
 * playing", and the subtitle skips a missing artist or app name so that no lone dot remains.
 */
function OtherApp({ playing }: Pick<PhoneStatus, 'playing'>) {
  return (
    <>
      <Row
        className="qn-phone-row"
        leading="music"
        title={playing ? playing.title || 'Something is playing' : 'Nothing playing right now'}
        subtitle={
          playing
            ? [playing.artist, playing.appName].filter(Boolean).join(' · ')
            : 'Start a song in YouTube Music, Spotify or any player'
        }
        trailing={
          playing?.playing && (
            <Badge tone="accent" dot="live">
              Playing
            </Badge>
          )
        }
      />
      <AccountActions>
        <Button variant="primary" icon="stations" onClick={() => runAction(createAnyAppStation)}>
          Open the station
        </Button>
        <Button onClick={() => runAction(() => openAppSettings('anyapp'))}>Manage access</Button>
      </AccountActions>
    </>
  );
}

/**
 * The access request goes through `ask`, which loads the status again afterwards, so the card can
 * change to the song view. App info only opens a settings page and uses runAction.
 */
const AccessHelp = ({ ask }: Pick<AnyAppCardProps, 'ask'>) => (
  <>
    <AccountHint icon="shield-check">
      Tembrel needs <b>notification access</b> to see which song another app is playing. It only
      reads the song, artist and cover, and keeps nothing.
    </AccountHint>
    <AccountHint>
      Switch greyed out? Installed outside the Play Store on Android 13 or later: open{' '}
      <b>App info</b>, tap <b>⋮</b>, then <b>Allow restricted settings</b>, and try again.
    </AccountHint>
    <AccountActions>
      <Button variant="primary" onClick={() => ask(() => otherAppsNowPlaying.requestPermission())}>
        Turn on access
      </Button>
      <Button onClick={() => runAction(() => openAppSettings('app'))}>App info</Button>
    </AccountActions>
  </>
);
