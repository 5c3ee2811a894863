/*
 * Draws the Spotify card and takes the listener from a client ID to a connected account. Two
 * sources decide whether it is connected: the settings, and the tokens read by spotifyTokens.
 * Without a connection, ConnectForm saves the client ID where one is needed and then starts the
 * sign-in. With one, Connected offers browsing, the choice of player, a reconnect when permissions
 * are missing, and a disconnect that reads the tokens again afterwards.
 */
import { useEffect, useState } from 'react';
import {
  AccountActions,
  Button,
  CopyButton,
  errorText,
  navigate,
  OutsideLink,
  runAction,
  TextField,
  useAsync,
} from '@/components';
import { isNative } from '@/core/platform';
import {
  disconnectSpotify,
  missingSpotifyScopes,
  setSpotifyClientId,
  spotifyProfile,
  spotifyRedirectProblem,
  spotifyRedirectUri,
  spotifyTokens,
  startSpotifySignIn,
} from '@/core/services';
import { sessionStore, settingsStore } from '@/stores';
import { ActionButton } from '../../services/parts';
import { ServiceCaps, ServiceCard, ServiceDesc, ServiceNote } from './serviceCard';
import { SpotifyPlayOn } from './spotifyPlayOn';

const dashboard = 'https://developer.spotify.com/dashboard';

/** Plays with the listener's own Spotify developer app, or with the one their server offers. */
export function SpotifyCard() {
  const spotify = settingsStore(({ settings }) => settings.connections.spotify);
  // Trimmed, so an ID made of nothing but spaces counts as none offered.
  const served = sessionStore(({ config }) => config?.spotifyClientId?.trim());
  const { connected: said, displayName, clientId } = spotify ?? {};
  // Settings reach the listener's other devices, the sign-in stays on its own.
  const tokens = useAsync(spotifyTokens, [said, displayName]);
  // While the tokens load, the settings are taken at their word, which keeps the form from
  // flashing up for someone signed in. Once loading ends without tokens, the card turns to the
  // form even if the settings still say connected.
  const connected = said && (tokens.loading || tokens.data !== undefined);
  // Without a connection, an ID from either source gives "Not connected", since only the sign-in
  // is left to do; with no ID at all the badge reads "Needs setup".
  return (
    <ServiceCard
      kind="spotify"
      title="Spotify"
      status={connected ? 'connected' : clientId || served ? 'off' : 'attention'}
      statusLine={
        connected
          ? ['Connected', displayName].filter(Boolean).join(' as ')
          : 'Uses your own free Spotify developer app'
      }
    >
      <ServiceDesc>
        Import your playlists and Liked Songs. In a desktop browser Tembrel plays Spotify itself; on
        phones it remote-controls your Spotify app and the hosts talk between songs.
      </ServiceDesc>
      <ServiceCaps
        items={[
          ['Your playlists + Liked Songs'],
          ['Search'],
          ['Plays with Premium'],
          ['Free accounts', false],
        ]}
      />
      <ServiceNote>
        <b>Spotify Premium is required</b> to play from Tembrel (Spotify's rule for all apps). New
        Spotify developer apps also need a Premium owner and allow up to 5 listeners you add by
        email.
      </ServiceNote>
      {connected ? (
        <Connected
          granted={tokens.data?.scope ?? ''}
          isNamed={!!displayName}
          onDisconnect={tokens.reload}
        />
      ) : (
        <ConnectForm clientId={clientId ?? ''} served={!!served} />
      )}
    </ServiceCard>
  );
}

interface ConnectedProps {
  /**
   * The scopes that came with the tokens, as one string; missingSpotifyScopes compares it with
   * what is needed now.
   */
  granted: string;
  isNamed: boolean;
  onDisconnect(): void;
}

function Connected({ granted, isNamed, onDisconnect }: ConnectedProps) {
  // Asks for the profile only while the settings hold no display name. The dependency keeps it
  // from asking on every render, and a failure is swallowed because the card works without a name.
  useEffect(() => {
    if (!isNamed) spotifyProfile().catch(() => {});
  }, [isNamed]);
  return (
    <>
      {missingSpotifyScopes(granted).length > 0 && (
        <>
          <ServiceNote>
            <b>Reconnect Spotify to play here.</b> Tembrel now asks Spotify for one more permission
            that its player needs (your email, which Spotify's player checks; Tembrel never stores
            it). Your playlists stay.
          </ServiceNote>
          <AccountActions>
            <Button
              variant="primary"
              onClick={() => void runAction(() => startSpotifySignIn({ showDialog: true }))}
            >
              Reconnect Spotify
            </Button>
          </AccountActions>
        </>
      )}
      <SpotifyPlayOn />
      <AccountActions>
        <Button variant="primary" onClick={() => navigate('/services/spotify')}>
          Browse Spotify
        </Button>
        <ActionButton
          variant="ghost"
          success="Spotify disconnected"
          onRun={() => disconnectSpotify().finally(onDisconnect)}
        >
          Disconnect
        </ActionButton>
      </AccountActions>
    </>
  );
}

/**
 * With served set, the numbered steps and the ID field are left out, and connecting goes straight
 * to the sign-in.
 */
function ConnectForm({ clientId, served }: { clientId: string; served: boolean }) {
  const [typed, setTyped] = useState(clientId);
  const [error, setError] = useState('');
  // useState reads clientId only on mount, so an ID that changes in the settings later has to be
  // copied into the field here.
  useEffect(() => setTyped(clientId), [clientId]);
  // A reason why the redirect can't work here, if there is one. It is shown as a note and blocks
  // the button, as the sign-in has to come back through that address.
  const problem = spotifyRedirectProblem();

  // Reports failure as false instead of throwing, so the message lands under the field and connect
  // knows to stop. Leaving the field also calls it, but only if the trimmed text differs from the
  // saved ID.
  const save = async (): Promise<boolean> => {
    try {
      await setSpotifyClientId(typed);
      return true;
    } catch (failure) {
      setError(errorText(failure));
      return false;
    }
  };
  const connect = async () => {
    // The order matters: the typed ID must be saved before the sign-in starts, and a failed save
    // ends here. An error from the sign-in itself isn't caught but passes on to runAction at the
    // button.
    if (served || (await save())) await startSpotifySignIn();
  };
  return (
    <>
      {!served && (
        <ol className="qn-service-steps">
          <li>
            Open the <OutsideLink href={dashboard}>Spotify developer dashboard</OutsideLink> and
            create an app (choose Web API and Web Playback SDK).
          </li>
          <li>
            Add this Redirect URI{!isNative && ' (and tembrel://spotify for the phone app)'}:
            <span className="qn-service-code">
              <code title={spotifyRedirectUri()}>{spotifyRedirectUri()}</code>
              <CopyButton text={spotifyRedirectUri()} />
            </span>
          </li>
          <li>Under User management, add the email of each Spotify account that will listen.</li>
          <li>
            Paste the app's Client ID here.
            <TextField
              label="Client ID"
              placeholder="32 characters, from your Spotify app"
              spellCheck={false}
              autoComplete="off"
              autoCapitalize="off"
              value={typed}
              error={error}
              onChange={(text) => {
                setTyped(text);
                // The message belongs to the text that was refused, so it goes with the first
                // edit.
                setError('');
              }}
              onBlur={() => typed.trim() !== clientId && void save()}
            />
          </li>
        </ol>
      )}
      {problem && <ServiceNote>{problem}</ServiceNote>}
      <AccountActions>
        <Button
          variant="primary"
          disabled={!!problem || !(served || typed.trim())}
          onClick={() => void runAction(connect)}
        >
          Connect Spotify
        </Button>
      </AccountActions>
    </>
  );
}
