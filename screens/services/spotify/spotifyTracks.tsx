/*
 * Draws a list of Spotify tracks and makes a station out of a loaded playlist. Pressing a row
 * imports the whole list and hands the row's index to playList, while the row's menu imports just
 * that track. The row now playing is found by comparing the player's track ref with the row's uri.
 */
import { runAction } from '@/components';
import {
  type ImportedPlaylist,
  importSpotifyTracks,
  pickImage,
  type SpotifyTrack,
} from '@/core/services';
import { clockText } from '@/core/text';
import { playerStore } from '@/stores';
import { ServiceRow, ServiceRows } from '../parts';
import { makeServiceStation, playList } from '../play';
import { PlayMenu } from '../playMenu';

/**
 * Size given to pickImage, which chooses among the album's images.
 */
const rowArt = 64;

/** Its songs come into the library, and a station with hosts plays them. */
export async function makeSpotifyStation(
  name: string,
  load: () => Promise<ImportedPlaylist>,
  seed: string,
): Promise<void> {
  // The station refers to the playlist by the id that load gives back, so loading has to finish
  // first. If it fails, no station is made.
  const { playlist } = await load();
  await makeServiceStation(
    { kind: 'spotify-playlist', ref: playlist.id },
    { name, description: 'From Spotify', seed },
  );
}

interface SpotifyTrackListProps {
  tracks: readonly SpotifyTrack[];
  label: string;
}

export function SpotifyTrackList({ tracks, label }: SpotifyTrackListProps) {
  // A ref counts only together with its source. With no track, or one from another source, this is
  // undefined and no row is marked.
  const current = playerStore(({ track }) => (track?.source === 'spotify' ? track.ref : undefined));
  // The index belongs to the array that is imported here, so rows and import must keep using the
  // same tracks in the same order.
  const play = (at: number) => runAction(() => playList(() => importSpotifyTracks(tracks), at));
  return (
    <ServiceRows
      label={label}
      items={tracks}
      row={(track, row) => {
        // The defaults fill in fields that are left out. A length that is missing or 0 hides the
        // time instead of drawing a zero.
        const { uri, name = 'Untitled', artists = [], album, duration_ms: length } = track;
        const artist = artists.map((artist) => artist.name).join(', ');
        return (
          <ServiceRow
            // A playlist may hold a song twice.
            key={`${uri} ${row}`}
            title={name}
            subtitle={[artist, album?.name].filter(Boolean).join(' · ')}
            src={pickImage(album?.images, rowArt)}
            current={current === uri}
            onOpen={() => void play(row)}
            actions={
              <>
                {!!length && <span className="qn-service-row__time">{clockText(length)}</span>}
                <PlayMenu
                  title={name}
                  load={() => importSpotifyTracks([track])}
                  added="Added to your library"
                />
              </>
            }
          />
        );
      }}
    />
  );
}
