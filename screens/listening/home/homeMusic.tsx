/*
 * Shows the listener's songs on Home as tiles, as one card that leads to the library, or as an
 * invitation to add music. HomeMusic counts the songs and picks between the empty state and
 * Collections, which chooses between card and tiles. Both read the library store through the same
 * filter, so streams count nowhere.
 */
import { memo } from 'react';
import { Button, Card, EmptyState, Icon, navigate, SectionHeader } from '@/components';
import type { PlaylistRecord, Track } from '@/core/db';
import { useShallow } from '@/core/flow';
import { libraryStore, oncePer } from '@/core/music';
import { countNoun } from '@/core/text';
import { likedOf } from '../../library/groups';
import { LikedTile, PlaylistTile, TileGrid } from '../../library/tiles';

const shownTiles = 6;

/** Internet radio is no song. */
const songsOf = oncePer((tracks: readonly Track[]): readonly Track[] =>
  tracks.filter(({ source }) => source !== 'stream'),
);
/**
 * The sort makes a new array and leaves the store's own in its order. Collections uses the result
 * straight from a selector, so the same playlists have to give the same array again, which is what
 * oncePer is here for.
 */
const latestFirst = oncePer((playlists: readonly PlaylistRecord[]) =>
  playlists.toSorted((a, b) => b.updatedAt - a.updatedAt),
);

const openLibrary = () => navigate('/library');

/** What the hosts play. It draws again when the library changes, and never with the radio. */
export const HomeMusic = memo(function HomeMusic() {
  const ready = libraryStore((state) => state.ready);
  // Selects the number and not the list, so a change that leaves the count alone does not draw
  // this again.
  const songs = libraryStore((state) => songsOf(state.tracks).length);
  if (!ready) return null;
  return (
    <section>
      <SectionHeader
        title="Your music"
        subtitle={songs > 0 && `${countNoun(songs, 'song')} your hosts can play.`}
        action={
          songs > 0 && (
            <Button variant="ghost" size="sm" onClick={openLibrary}>
              Library
            </Button>
          )
        }
      />
      {songs > 0 ? <Collections songs={songs} /> : <NoSongs />}
    </section>
  );
});

const NoSongs = () => (
  <EmptyState
    card
    icon="music"
    title="No songs yet"
    description="Add music from this device, your own server or a streaming app, and your hosts take it from there."
    actions={
      <Button variant="primary" icon="plus" onClick={openLibrary}>
        Add music
      </Button>
    }
  />
);

/**
 * Rendered only with at least one song, so the card never says zero.
 */
function Collections({ songs }: { songs: number }) {
  const liked = libraryStore(useShallow((state) => likedOf(songsOf(state.tracks))));
  const playlists = libraryStore((state) => latestFirst(state.playlists));
  if (!liked.length && !playlists.length) {
    return (
      <Card className="qn-home__library" onClick={openLibrary}>
        <Icon name="library" />
        <span>
          <b>Your library</b>
          <small>{countNoun(songs, 'song')} · tap to browse</small>
        </span>
        <Icon name="chevron-right" size={18} />
      </Card>
    );
  }
  // The liked tile takes one of the six places: with liked songs up to five playlists follow,
  // without them up to six.
  return (
    <TileGrid>
      {liked.length > 0 && <LikedTile tracks={liked} />}
      {playlists.slice(0, shownTiles - (liked.length ? 1 : 0)).map((playlist) => (
        <PlaylistTile key={playlist.id} playlist={playlist} />
      ))}
    </TileGrid>
  );
}
