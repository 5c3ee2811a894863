/*
 * Lets the listener switch a station's music sources on and off. The sources prop is the only
 * record of what is chosen: each switch looks itself up in it, and a flip sends a whole new list
 * to the parent. The library supplies the playlists, the streams and the song counts, and the
 * hints at the end are worked out from the chosen sources on each render.
 */
import { useMemo } from 'react';
import { FormSection, Hint, StatusLine } from '@/components';
import type { StationSource } from '@/core/db';
import { libraryStore } from '@/core/music';
import { otherAppsNowPlaying } from '@/core/platform';
import { countNoun } from '@/core/text';
import { sessionStore } from '@/stores';
import { playlistSource, sameSource, switchSource } from './sources';
import { SwitchRow } from './switchRow';
import './musicSources.css';

interface MusicSourcesProps {
  sources: readonly StationSource[];
  onChange(sources: StationSource[]): void;
}

/**
 * Limits the rows for streams, which are taken in the order of the library.
 */
const maxStreams = 12;
const songCount = (count: number) => countNoun(count, 'song');

export function MusicSources({ sources, onChange }: MusicSourcesProps) {
  const { songs, liked, onServer, streams } = useMusic();
  const playlists = libraryStore((state) => state.playlists);
  const libraryReady = libraryStore((state) => state.ready);
  const serverThere = sessionStore((state) => state.available);
  const anyAppThere = otherAppsNowPlaying.available;

  // Sources are built anew on each render, so === would not find them; sameSource compares what
  // they hold.
  const has = (source: StationSource) => sources.some((other) => sameSource(other, source));
  // Props to spread into a SwitchRow. Building both from one source keeps a switch from showing
  // one source and changing another.
  const row = (source: StationSource) => ({
    checked: has(source),
    // Passes the whole list, since switching one source on can affect the others, as the hints for
    // streams and other apps say.
    onChange: (on: boolean) => onChange(switchSource(sources, source, on)),
  });
  const streaming = sources.some(({ kind }) => kind === 'stream');
  // Also keeps the switch for other apps usable where they are not available, so that a station
  // which already has this source can still drop it.
  const anyApp = sources.some(({ kind }) => kind === 'anyapp');
  // Waits until the library is ready: before that the playlists may not be there yet, and a chosen
  // one would look deleted. A source counts as a playlist by the ending of its kind, and its ref
  // must be the id of a playlist that exists.
  const lostPlaylist =
    libraryReady &&
    sources.some(
      ({ kind, ref }) => kind.endsWith('playlist') && !playlists.some(({ id }) => id === ref),
    );

  return (
    <FormSection
      title="Music"
      description="Where the songs come from. Mix as many as you like. To play only certain songs, put them in a playlist first."
    >
      <div className="qn-sources">
        <SwitchRow
          icon="library"
          label="Your whole library"
          description={songCount(songs)}
          {...row({ kind: 'library' })}
        />
        <SwitchRow
          icon="heart"
          label="Liked songs"
          description={songCount(liked)}
          {...row({ kind: 'liked' })}
        />
        {(onServer > 0 || serverThere) && (
          <SwitchRow
            icon="server"
            label="Server library"
            description={onServer > 0 ? songCount(onServer) : 'Songs on your Tembrel server'}
            {...row({ kind: 'server' })}
          />
        )}
        {playlists.map((playlist) => (
          <SwitchRow
            key={playlist.id}
            icon="list-music"
            label={playlist.name}
            description={[
              'Playlist',
              songCount(playlist.trackIds.length),
              playlist.source !== 'local' && playlist.source,
            ]
              .filter(Boolean)
              .join(' · ')}
            {...row(playlistSource(playlist))}
          />
        ))}
        <Hint>
          {playlists.length > 0
            ? 'Want only certain songs? Make a playlist in Library: open a song’s menu (⋯) and pick Add to playlist. New playlists show up here.'
            : 'No playlists yet. To play only certain songs on this station, make one in Library: open a song’s menu (⋯) and pick Add to playlist. It shows up here.'}
        </Hint>
        {streams.map(({ id, title }) => (
          <SwitchRow
            key={id}
            icon="radio"
            label={title}
            description="Internet radio · plays on its own, hosts break in on a timer"
            {...row({ kind: 'stream', ref: id })}
          />
        ))}
        <SwitchRow
          icon="smartphone"
          label="Any music app"
          description={
            anyAppThere
              ? 'Spotify, YouTube Music or any player on this phone; hosts talk between its songs'
              : 'Android app only: hosts talk over the music app you already use'
          }
          disabled={!anyAppThere && !anyApp}
          {...row({ kind: 'anyapp' })}
        />
      </div>
      {streaming && <Hint>A radio stream plays on its own, so other sources are off.</Hint>}
      {anyApp && <Hint>The music comes from another app, so other sources are off.</Hint>}
      {sources.length === 0 && <StatusLine tone="error">Pick at least one source.</StatusLine>}
      {lostPlaylist && <Hint>A playlist on this station was deleted; it is skipped.</Hint>}
    </FormSection>
  );
}

/** Counted once for each change of the library, which may be large. */
function useMusic() {
  // The memo depends on this array alone, so the counts are worked out again only when the store
  // hands over a different one.
  const tracks = libraryStore((state) => state.tracks);
  return useMemo(() => {
    // Streams sit among the tracks but are no songs, so they are left out before counting: 10
    // songs and 2 streams give 10. The counts overlap, as a liked song from the server is in all
    // three.
    const songs = tracks.filter(({ source }) => source !== 'stream');
    return {
      songs: songs.length,
      liked: songs.filter(({ liked }) => liked).length,
      onServer: songs.filter(({ source }) => source === 'server').length,
      streams: tracks.filter(({ source }) => source === 'stream').slice(0, maxStreams),
    };
  }, [tracks]);
}
