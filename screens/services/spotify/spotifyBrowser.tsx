/*
 * Shows the listener's Spotify playlists, a search, or one opened playlist, once both the setting
 * and the tokens say it is connected. The playlists are loaded once in Connected and shared by the
 * library view and the opened playlist, which takes its name and pictures from them. Opening a
 * playlist goes through the address, and comes back as the `playlist` prop.
 */
import { useState } from 'react';
import { Button, errorText, navigate, TextField, useAsync } from '@/components';
import {
  importSpotifyPlaylist,
  pickImage,
  type SpotifyPlaylist,
  searchSpotify,
  spotifyPlaylistSize,
  spotifyPlaylists,
  spotifyTokens,
} from '@/core/services';
import { countNoun } from '@/core/text';
import { settingsStore } from '@/stores';
import {
  ServiceEmpty,
  ServiceList,
  ServiceListSkeleton,
  ServiceRow,
  useDebouncedValue,
} from '../parts';
import { PlayMenu } from '../playMenu';
import type { ServiceBrowserProps } from '../serviceBrowse';
import { SpotifyPlaylistView } from './spotifyPlaylistView';
import { makeSpotifyStation, SpotifyTrackList } from './spotifyTracks';

/**
 * A little longer than the default rest of 350 ms.
 */
const searchRestMs = 400;
const rowArt = 120;

/** The listener's Spotify: playlists, liked songs and search. */
export function SpotifyBrowser({ query }: ServiceBrowserProps) {
  const said = settingsStore(({ settings }) => settings.connections.spotify?.connected);
  // Settings reach the listener's other devices, the sign-in stays on its own.
  const tokens = useAsync(spotifyTokens, [said]);
  // While the tokens are still loading this lets the browser through, so the notice doesn't flash
  // up first. It shows when the setting is off, or when loading has ended without tokens.
  if (!said || !(tokens.loading || tokens.data)) {
    return (
      <ServiceEmpty
        icon="audio-waveform"
        title="Spotify is not connected"
        description="Connect your Spotify account in Settings > Music services."
        action={
          <Button variant="primary" onClick={() => navigate('/settings/music-services')}>
            Connect Spotify
          </Button>
        }
      />
    );
  }
  return <Connected playlist={query.playlist} />;
}

function Connected({ playlist }: { playlist?: string }) {
  // Loaded before the choice of view below, so an opened playlist has the list to look itself up
  // in.
  const lists = useAsync(spotifyPlaylists, []);
  const [text, setText] = useState('');
  const term = useDebouncedValue(text, searchRestMs).trim();
  // The liked songs have a fixed title and need not wait. If the lists fail to load, the playlist
  // opens all the same, under a general title.
  if (playlist) {
    // Without its name it would be brought in as just any playlist.
    if (playlist !== 'liked' && lists.loading && !lists.data) return <ServiceListSkeleton />;
    // The key gives each playlist a fresh view, so no state is carried over from the one before.
    return <SpotifyPlaylistView key={playlist} id={playlist} lists={lists.data} />;
  }
  return (
    <>
      <div className="qn-service-tools">
        <TextField
          type="search"
          icon="search"
          placeholder="Search Spotify"
          aria-label="Search Spotify"
          value={text}
          onChange={setText}
        />
      </div>
      {term ? <Found term={term} /> : <YourLibrary {...lists} />}
    </>
  );
}

/**
 * The term arrives rested, trimmed and not empty, so each change of it is worth one request.
 */
function Found({ term }: { term: string }) {
  const { data, error } = useAsync(() => searchSpotify(term), [term]);
  if (error !== undefined)
    return <ServiceEmpty icon="cloud-off" title="Search failed" description={errorText(error)} />;
  if (!data) return <ServiceListSkeleton />;
  if (!data.length) return <ServiceEmpty icon="search" title={`Nothing for "${term}"`} />;
  return <SpotifyTrackList tracks={data} label="Results" />;
}

/**
 * The id is encoded because it goes into a query. "liked" takes the same way as a real id.
 */
const open = (id: string) => navigate(`/services/spotify?playlist=${encodeURIComponent(id)}`);

/**
 * Takes the hook's result for this one item type, so the whole result can be spread into
 * YourLibrary.
 */
type Lists = ReturnType<typeof useAsync<SpotifyPlaylist[]>>;

/**
 * Liked Songs stands outside the loaded data and stays usable while the playlists load or after
 * they fail. The placeholders show only as long as there are no playlists yet.
 */
const YourLibrary = ({ data = [], error, loading, reload }: Lists) => (
  <section className="qn-service-section" aria-label="Your library">
    <ServiceList label="Playlists" busy={loading}>
      <ServiceRow
        title="Liked Songs"
        subtitle="Your saved songs"
        icon="heart"
        onOpen={() => open('liked')}
      />
      {data.map((playlist) => (
        <PlaylistRow key={playlist.id} playlist={playlist} />
      ))}
    </ServiceList>
    {loading && !data.length && <ServiceListSkeleton count={4} />}
    {error !== undefined && (
      <ServiceEmpty
        icon="cloud-off"
        title="Could not load your playlists"
        description={errorText(error)}
        action={<Button onClick={reload}>Try again</Button>}
      />
    )}
  </section>
);

function PlaylistRow({ playlist }: { playlist: SpotifyPlaylist }) {
  const { id, name, images, owner } = playlist;
  // Shared by the three menu actions: playing and adding need only the tracks, while the station
  // takes the whole result. Nothing is imported until one of them is chosen.
  const load = () => importSpotifyPlaylist(playlist);
  const size = countNoun(spotifyPlaylistSize(playlist), 'song');
  return (
    <ServiceRow
      title={name}
      subtitle={[size, owner?.display_name].filter(Boolean).join(' · ')}
      src={pickImage(images, rowArt)}
      icon="list-music"
      onOpen={() => open(id)}
      actions={
        <PlayMenu
          title={name}
          load={async () => (await load()).tracks}
          added="Playlist added to your library"
          makeStation={() => makeSpotifyStation(name, load, `spotify:${id}`)}
        />
      }
    />
  );
}
