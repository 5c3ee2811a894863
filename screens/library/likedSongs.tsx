/*
 * Shows the liked songs as a collection screen. The store's tracks pass through likedOf and a
 * sort, and the one sorted list then feeds the hero, its song count and the track list, so that
 * all three agree.
 */
import { useMemo } from 'react';
import { Button, EmptyState, navigate, Page } from '@/components';
import { libraryStore } from '@/core/music';
import { CollectionHero } from './collection/collectionHero';
import { SongCount } from './collection/counts';
import { likedOf } from './groups';
import { LikedCover } from './likedCover';
import { TrackList } from './trackList/trackList';

export function LikedSongs() {
  // The sort below is repeated whenever this array is a new one, so it is saved only while likedOf
  // returns the same array for unchanged tracks. The newest stamp comes first: with stamps 100 and
  // 200 the comparison puts 200 ahead. toSorted copies, which leaves the array from likedOf as it
  // was.
  const liked = libraryStore((state) => likedOf(state.tracks));
  // A like stamps the song.
  const tracks = useMemo(() => liked.toSorted((a, b) => b.updatedAt - a.updatedAt), [liked]);
  return (
    <Page>
      <CollectionHero
        kind="Playlist"
        title="Liked songs"
        meta={<SongCount tracks={tracks} />}
        cover={<LikedCover fluid radius={14} />}
        tracks={tracks}
        backTo="/library?tab=playlists"
      />
      <TrackList
        tracks={tracks}
        label="Liked songs"
        empty={
          <EmptyState
            icon="heart"
            title="Songs you like show up here"
            description="Tap the heart on any song, in the player or in your library."
            actions={
              <Button variant="primary" onClick={() => navigate('/library')}>
                Browse your library
              </Button>
            }
          />
        }
      />
    </Page>
  );
}
