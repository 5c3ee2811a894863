/*
 * Draws the settings card for a listener's Subsonic server and switches its body between a sign-in
 * form and the actions for a connected server. The connection saved in settingsStore gives the
 * first picture and decides when subsonicStatus is asked again; once that answers, its data takes
 * over. Signing in and disconnecting both end by calling reload, so the card follows the outcome.
 * The form keeps its fields in local state and hands them to connectSubsonic only on submit.
 */
import { type FormEvent, useEffect, useState } from 'react';
import {
  AccountActions,
  Button,
  errorText,
  Hint,
  navigate,
  StatusLine,
  TextField,
  toast,
  useAsync,
} from '@/components';
import { libraryStore } from '@/core/music';
import { connectSubsonic, disconnectSubsonic, subsonicStatus } from '@/core/services';
import { capitalized, countNoun, firstWord } from '@/core/text';
import { settingsStore } from '@/stores';
import { ActionButton } from '../../services/parts';
import { ServiceCaps, ServiceCard, ServiceDesc } from './serviceCard';

type Status = Awaited<ReturnType<typeof subsonicStatus>>;

/**
 * Cuts a full address down to host and port, dropping scheme and path. URL.canParse goes first
 * because new URL throws on bad input; a bare IP address with a port has no scheme, doesn't parse,
 * and so is shown as typed.
 */
const hostOf = (url = '') => (URL.canParse(url) ? new URL(url).host : url);

/**
 * Builds a line such as "Navidrome 0.53.3 · ann @ host". Without a version, filter(Boolean) drops
 * the empty part, so no stray space is left before the dot.
 */
function statusText({ connected, server, username, url }: Status): string {
  if (!connected) return 'Navidrome, Airsonic, Gonic, Ampache, Jellyfin (Subsonic plugin)';
  const type = server?.type ? capitalized(server.type) : 'Subsonic server';
  const version = firstWord(server?.serverVersion ?? '');
  return `${[type, version].filter(Boolean).join(' ')} · ${username} @ ${hostOf(url)}`;
}

/** The listener's own server, which speaks the Subsonic API. */
export function MusicServerCard() {
  const stored = settingsStore(({ settings }) => settings.connections.subsonic);
  // The dependencies are two strings and not the stored object, so a new settings object with the
  // same address and name doesn't ask the server again.
  const { data, reload } = useAsync(subsonicStatus, [stored?.url, stored?.username]);
  // What the settings say is nearly always so; the cards below would jump if this one waited.
  const status = data ?? { connected: stored !== undefined, ...stored };
  return (
    <ServiceCard
      kind="subsonic"
      title="Your music server"
      status={status.connected ? 'connected' : 'off'}
      statusLine={statusText(status)}
    >
      <ServiceDesc>
        Play your own collection from a self-hosted server that speaks the Subsonic API. Songs
        stream straight from your server; Tembrel keeps only the song list and covers.
      </ServiceDesc>
      <ServiceCaps
        items={[
          ['Plays inside Tembrel'],
          ['Playlists, albums, artists, starred'],
          ['Search'],
          ['Works on your home network'],
        ]}
      />
      {status.connected ? (
        <Connected onChange={reload} />
      ) : (
        <ConnectForm status={status} onConnected={reload} />
      )}
    </ServiceCard>
  );
}

function Connected({ onChange }: { onChange(): void }) {
  // The selector returns the count, not the filtered array: equal counts compare as equal, while
  // filter makes a new array on every call.
  const songs = libraryStore(
    ({ tracks }) => tracks.filter(({ source }) => source === 'subsonic').length,
  );
  return (
    <>
      <p>{countNoun(songs, 'song')} imported so far.</p>
      <AccountActions>
        <Button variant="primary" onClick={() => navigate('/services/subsonic')}>
          Browse your server
        </Button>
        <ActionButton
          variant="ghost"
          success="Music server disconnected"
          // On a full disk the sign-in goes, though the settings can't say so.
          onRun={() => disconnectSubsonic().finally(onChange)}
        >
          Disconnect
        </ActionButton>
      </AccountActions>
    </>
  );
}

interface ConnectFormProps {
  status: Status;
  onConnected(): void;
}

function ConnectForm({ status, onConnected }: ConnectFormProps) {
  // The status only seeds the address and name when the form mounts. A later reload of the status
  // doesn't overwrite what is being typed.
  const [url, setUrl] = useState(status.url ?? '');
  const [username, setUsername] = useState(status.username ?? '');
  const [secret, setSecret] = useState('');
  const [byKey, setByKey] = useState(false);
  const [busy, setBusy] = useState(false);
  const [error, setError] = useState('');
  // A password that was typed is no key, and the other way round.
  // biome-ignore lint/correctness/useExhaustiveDependencies: the kind of sign-in changed
  useEffect(() => setSecret(''), [byKey]);

  const connect = async (event: FormEvent) => {
    // Without this the browser would submit the form itself and load the page anew.
    event.preventDefault();
    if (busy) return;
    setBusy(true);
    setError('');
    try {
      // The secret goes in under the one property that fits the kind of sign-in; the other is left
      // out altogether, not sent empty.
      const signIn = byKey ? { apiKey: secret } : { password: secret };
      const server = await connectSubsonic({ url, username, ...signIn });
      // Reached only on success. After a failure the secret stays in its field, so a mistyped
      // address can be corrected without entering the password again.
      setSecret('');
      // A server that gives neither version leaves "Subsonic " or its type with a trailing space,
      // hence the trim. serverVersion wins over version when both are there.
      const { type = 'Subsonic', serverVersion, version = '' } = server;
      toast.success('Music server connected', `${type} ${serverVersion ?? version}`.trim());
      onConnected();
    } catch (failure) {
      setError(errorText(failure));
    } finally {
      // Runs after success and failure alike; if busy stayed true, the check at the top would turn
      // away every later try.
      setBusy(false);
    }
  };
  return (
    <form className="qn-service-card__form" onSubmit={connect}>
      <TextField
        label="Server address"
        required
        inputMode="url"
        spellCheck={false}
        autoCapitalize="off"
        placeholder="https://music.example.com or 192.168.1.20:4533"
        value={url}
        onChange={setUrl}
      />
      {byKey ? (
        <TextField
          label="API key"
          type="password"
          required
          autoComplete="off"
          hint="OpenSubsonic API key (Navidrome 0.56+: Settings > Personal > API keys)"
          value={secret}
          onChange={setSecret}
        />
      ) : (
        <>
          <TextField
            label="Username"
            required
            autoComplete="username"
            autoCapitalize="off"
            value={username}
            onChange={setUsername}
          />
          <TextField
            label="Password"
            type="password"
            required
            autoComplete="current-password"
            value={secret}
            onChange={setSecret}
          />
        </>
      )}
      {error && <StatusLine tone="error">{error}</StatusLine>}
      <AccountActions>
        <Button type="submit" variant="primary" loading={busy}>
          Connect
        </Button>
        <Button variant="ghost" icon="key" onClick={() => setByKey(!byKey)}>
          {byKey ? 'Use username and password' : 'Use an API key'}
        </Button>
      </AccountActions>
      <Hint>Your password is stored only when your server can't take a token.</Hint>
    </form>
  );
}
