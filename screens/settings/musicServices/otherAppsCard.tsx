/*
 * Tells the listener which services can't be imported and offers a station that works alongside
 * another app instead. One flag, worked out from the platform, steers the status line, the
 * explanation and the button together, so they can't disagree. The button runs createAnyAppStation
 * through runAction.
 */
import { AccountActions, Button, Icon, runAction } from '@/components';
import { isNative, otherAppsNowPlaying, shellPlatform } from '@/core/platform';
import { createAnyAppStation } from '../anyAppStation';
import { ServiceCaps, ServiceCard, ServiceDesc, ServiceNote } from './serviceCard';

/**
 * Each name is paired with false further down, which makes ServiceCaps cross it out. The names
 * also serve as React keys there, so each may appear only once.
 */
const closedApps = [
  ...['Amazon Music', 'Apple Music', 'Tidal', 'Deezer', 'SoundCloud', 'Pandora', 'Qobuz'],
  'YouTube Music app',
];

/** Services whose music no other app may play, and the way to have hosts all the same. */
export function OtherAppsCard() {
  // Takes both the native shell and its now-playing support. When it is false, the button is
  // disabled and the note picks one of two explanations: one for the iOS shell, one for everywhere
  // else.
  const offered = isNative && otherAppsNowPlaying.available;
  return (
    <ServiceCard
      tile={
        <span className="qn-service-tile qn-service-tile--graphite qn-service-tile--plain">
          <Icon name="smartphone" size={22} />
        </span>
      }
      title="Other music apps"
      statusLine={offered ? 'Any music app mode' : 'Any music app mode is in the Android app'}
    >
      <ServiceDesc>
        These services have no open way for other apps to play their music, so Tembrel cannot import
        them:
      </ServiceDesc>
      <ServiceCaps items={closedApps.map((name) => [name, false] as const)} />
      <ServiceNote plain>
        {offered ? (
          <>
            <b>Any music app mode:</b> keep listening in the app you like. Tembrel sees what is
            playing (with notification access) and your hosts break in between songs; the other app
            ducks or pauses, then carries on.
          </>
        ) : isNative && shellPlatform === 'ios' ? (
          'iOS does not let apps see what other apps are playing, so this mode is Android only.'
        ) : (
          <>
            On Android, <b>Any music app mode</b> lets your hosts talk over whatever app you already
            use: Tembrel sees the song that is playing and breaks in between songs. Install the
            Android app to use it.
          </>
        )}
      </ServiceNote>
      <AccountActions>
        <Button
          variant={offered ? 'primary' : 'secondary'}
          disabled={!offered}
          onClick={() => void runAction(createAnyAppStation)}
        >
          Set up an Any music app station
        </Button>
      </AccountActions>
    </ServiceCard>
  );
}
