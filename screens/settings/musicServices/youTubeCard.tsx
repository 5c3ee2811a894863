/*
 * Draws the YouTube Music card from a single status that youTubeStatus delivers. The status line,
 * the badge and the buttons are each derived from its state, and until it arrives a placeholder
 * fills the place of the buttons. Connecting runs through Actions, which has the card read the
 * status again afterwards.
 */
import { AccountActions, Button, navigate, runAction, useAsync } from '@/components';
import { serverClient } from '@/core/server';
import { connectYouTube, type YouTubeStatus, youTubeStatus } from '@/core/services';
import { sessionStore } from '@/stores';
import { ServiceCaps, ServiceCard, ServiceDesc, ServiceNote } from './serviceCard';

/**
 * Only the ready state gets its wording here; the others bring their own message. An account
 * without an email reads just "Connected".
 */
function statusLine(status: YouTubeStatus | undefined): string {
  if (!status) return 'Checking…';
  if (status.state !== 'ready') return status.message;
  return status.email ? `Connected as ${status.email}` : 'Connected';
}

/**
 * An error or a rate limit says nothing about whether the account is connected, so there is no
 * badge then, just as while loading. The remaining states short of ready count as "off".
 */
function badge(status: YouTubeStatus | undefined) {
  if (!status || status.state === 'error' || status.state === 'rate-limited') return undefined;
  return status.state === 'ready' ? 'connected' : 'off';
}

/** YouTube, whose sign-in the account server keeps. */
export function YouTubeCard() {
  const { available, session } = sessionStore();
  // Asked again when the server comes or goes and when another user signs in. The user's id is
  // compared and not the session object, so a renewed session for the same user changes nothing.
  const { data: status, reload } = useAsync(youTubeStatus, [available, session?.user.id]);
  return (
    <ServiceCard
      kind="youtube"
      title="YouTube Music"
      status={badge(status)}
      statusLine={statusLine(status)}
    >
      <ServiceDesc>
        Import your YouTube playlists and Liked videos, or search for a song. Music plays in
        YouTube's own player and the video shows in Now Playing. Sign-in goes through your Tembrel
        server, which keeps the Google permission.
      </ServiceDesc>
      <ServiceCaps
        items={[
          ['Your playlists + Liked videos'],
          ['Search'],
          ['Video in Now Playing'],
          ['Offline', false],
        ]}
      />
      <ServiceNote plain>
        Some videos do not allow playback outside YouTube, and YouTube may show ads in its player.
        YouTube Music's own “Liked music” list is not open to other apps, so Tembrel uses your
        YouTube Liked videos.
      </ServiceNote>
      {status ? (
        <Actions state={status.state} onConnected={reload} />
      ) : (
        <div className="qn-service-card__waiting" />
      )}
    </ServiceCard>
  );
}

interface ActionsProps {
  state: YouTubeStatus['state'];
  onConnected(): void;
}

function Actions({ state, onConnected }: ActionsProps) {
  // The status is read again only once the attempt is over; any earlier and the card would keep
  // the old state.
  const connect = async () => {
    await runAction(() => connectYouTube());
    onConnected();
  };
  const signIn = () => navigate('/sign-in');
  switch (state) {
    case 'ready':
      return (
        <AccountActions>
          <Button variant="primary" onClick={() => navigate('/services/youtube')}>
            Browse YouTube
          </Button>
        </AccountActions>
      );
    case 'not-connected':
      return (
        <AccountActions>
          <Button variant="primary" onClick={connect}>
            Connect YouTube
          </Button>
        </AccountActions>
      );
    case 'signed-out':
      // The Google button appears only if the server's config offers that sign-in, and it uses the
      // same connect as the "not-connected" state. Otherwise the sign-in page is the one way on.
      return serverClient.config?.signIn?.google ? (
        <AccountActions>
          <Button variant="primary" onClick={connect}>
            Sign in with Google
          </Button>
          <Button variant="ghost" onClick={signIn}>
            Other ways to sign in
          </Button>
        </AccountActions>
      ) : (
        <AccountActions>
          <Button variant="primary" onClick={signIn}>
            Sign in
          </Button>
        </AccountActions>
      );
    case 'no-server':
      return (
        <AccountActions>
          <Button onClick={() => navigate('/settings/account')}>Set up a server</Button>
        </AccountActions>
      );
    // States such as "error" and "rate-limited" have no button of their own; their message in the
    // status line has to do.
    default:
      return null;
  }
}
