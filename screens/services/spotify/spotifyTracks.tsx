import { runAction } from '@/components';
import {
  type ImportedPlaylist,
  importSpotifyTracks,
  pickImage,
  type SpotifyTrack,
} from '@/core/services';
import { clockText } from '@/core/text';
import { playerStore } from '@/stores';
import { MoreButton } from '../moreButton';
import { ServiceList, ServiceRow } from '../parts';
import { makeServiceStation, playList } from '../play';

const rowArt = 64;

/** Its songs come into the library, and a station with hosts plays them. */
export async function makeSpotifyStation(
  name: string,
  load: () => Promise<ImportedPlaylist>,
  seed: string,
): Promise<void> {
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
  const current = playerStore(({ track }) => (track?.source === 'spotify' ? track.ref : undefined));
  const play = (list: readonly SpotifyTrack[], at: number) =>
    void runAction(() => playList(() => importSpotifyTracks(list), at));
  return (
    <ServiceList label={label}>
      {tracks.map((track, row) => {
        const { uri, name = 'Untitled', artists = [], album, duration_ms: length } = track;
        const artist = artists.map((artist) => artist.name).join(', ');
        return (
          <ServiceRow
            // biome-ignore lint/suspicious/noArrayIndexKey: a playlist may hold a song twice
            key={`${uri} ${row}`}
            title={name}
            subtitle={[artist, album?.name].filter(Boolean).join(' · ')}
            src={pickImage(album?.images, rowArt)}
            current={current === uri}
            onOpen={() => play(tracks, row)}
            actions={
              <>
                {!!length && <span className="qn-service-row__time">{clockText(length)}</span>}
                <MoreButton
                  label={`More for ${name}`}
                  items={[
                    { icon: 'play', label: 'Play', onSelect: () => play([track], 0) },
                    {
                      icon: 'plus',
                      label: 'Add to library',
                      onSelect: () =>
                        runAction(() => importSpotifyTracks([track]), {
                          success: 'Added to your library',
                        }),
                    },
                  ]}
                />
              </>
            }
          />
        );
      })}
    </ServiceList>
  );
}
