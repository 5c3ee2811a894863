/*
 * Decides what the page for a Subsonic server shows. A skeleton stands while the client is looked
 * up, and a prompt to connect stands in when there is none. With a client, the query may name a
 * playlist, album or artist to open; otherwise a search field sits above the browse tabs, and
 * typed text replaces the tabs with results. The client found here is passed down to the view that
 * is drawn.
 */
import { useState } from 'react';
import { Button, navigate, type TabItem, Tabs, TextField, useAsync } from '@/components';
import { subsonicClient } from '@/core/services';
import { settingsStore } from '@/stores';
import { ServiceEmpty, ServiceListSkeleton, useDebouncedValue } from '../parts';
import type { ServiceBrowserProps } from '../serviceBrowse';
import { SubsonicAlbumView, SubsonicArtistView, SubsonicPlaylistView } from './subsonicDetails';
import { SubsonicBrowseView, SubsonicSearchResults, type SubsonicView } from './subsonicLists';

const views: readonly TabItem<SubsonicView>[] = [
  { value: 'playlists', label: 'Playlists' },
  { value: 'albums', label: 'Albums' },
  { value: 'artists', label: 'Artists' },
  { value: 'starred', label: 'Starred' },
];

/** The listener's own music server. */
export function SubsonicBrowser({ query }: ServiceBrowserProps) {
  // Another tab may disconnect, or connect to another server.
  const stored = settingsStore(({ settings }) => settings.connections.subsonic);
  // A change of address or user name asks for a client again. Both are undefined while nothing is
  // stored.
  const connection = useAsync(subsonicClient, [stored?.url, stored?.username]);
  const [view, setView] = useState<SubsonicView>('playlists');
  const [text, setText] = useState('');
  // Trimmed after the wait, so a few spaces leave q empty and the tabs in place.
  const q = useDebouncedValue(text).trim();
  const client = connection.data;
  // A client already at hand keeps the page standing during another lookup, along with the text
  // typed into it.
  if (connection.loading && !client) return <ServiceListSkeleton />;
  if (!client) {
    return (
      <ServiceEmpty
        icon="server"
        title="No music server connected"
        description="Connect Navidrome, Airsonic, Gonic, Jellyfin or another Subsonic server first."
        action={
          <Button variant="primary" onClick={() => navigate('/settings/music-services')}>
            Connect a server
          </Button>
        }
      />
    );
  }
  // Playlist goes before album, and album before artist, if the query holds several. The hooks
  // stand above these returns because React needs them called in the same order on each render.
  const { playlist, album, artist } = query;
  // The key makes React mount a fresh view for another id. The detail views load once per mount,
  // so without it the former playlist would stay on screen.
  if (playlist) return <SubsonicPlaylistView key={playlist} client={client} id={playlist} />;
  if (album) return <SubsonicAlbumView key={album} client={client} id={album} />;
  if (artist) return <SubsonicArtistView key={artist} client={client} id={artist} />;
  return (
    <>
      <div className="qn-service-tools">
        <TextField
          type="search"
          icon="search"
          placeholder="Search your server"
          aria-label="Search your server"
          value={text}
          onChange={setText}
        />
      </div>
      {q ? (
        <SubsonicSearchResults client={client} q={q} />
      ) : (
        <>
          <Tabs label="Browse" items={views} value={view} onChange={(next) => setView(next)} />
          <SubsonicBrowseView client={client} view={view} />
        </>
      )}
    </>
  );
}
