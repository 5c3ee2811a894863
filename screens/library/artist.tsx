/*
 * Shows the artist whose id is in the route: a header that plays the songs, the songs sorted by
 * plays, and the albums if there are any. The artist is grouped from the library's tracks on the
 * spot, and an id that no track yields leads to the "not found" page. Whether the song list is cut
 * short is the only state kept here.
 */
import { useMemo, useState } from 'react';
import { Artwork, Button, Page, type ScreenProps, SectionHeader } from '@/components';
import { artistId, groupArtists, libraryStore, sortTracks } from '@/core/music';
import { CollectionHero } from './collection/collectionHero';
import { plainCount } from './collection/counts';
import { Missing } from './collection/missing';
import { AlbumTile, TileGrid } from './tiles';
import { useCopies } from './trackList/copies';
import { TrackList } from './trackList/trackList';
import './artist.css';

const backTo = '/library?tab=artists';
/**
 * The button that shows the rest appears only above this number: 5 songs get none, 6 get "Show all
 * 6".
 */
const topSongs = 5;

export function Artist({ params: { id } }: ScreenProps) {
  const { tracks, alsoOn } = useCopies(libraryStore((state) => state.tracks));
  const [showAll, setShowAll] = useState(false);
  const artist = useMemo(
    () => groupArtists(tracks.filter((track) => artistId(track.artist) === id))[0],
    [tracks, id],
  );
  // Stands before the check for a missing artist because hooks must run in the same order on each
  // render, hence the fallback to an empty list. The memo also keeps `songs` the same array
  // between renders, so that CollectionHero needn't compare it with the queue each time.
  const songs = useMemo(() => sortTracks(artist?.tracks ?? [], 'plays'), [artist]);
  if (!artist) {
    return (
      <Missing what="Artist" icon="user" why="Their songs may have been deleted." backTo={backTo} />
    );
  }
  const { name, albums, artworkId } = artist;
  // Only the list is cut, not what the header gets: with 12 songs it counts and plays 12 while 5
  // are listed.
  return (
    <Page>
      <CollectionHero
        kind="Artist"
        title={name}
        meta={`${plainCount(songs.length, 'song')} · ${plainCount(albums.length, 'album')}`}
        cover={<Artwork artworkId={artworkId} fluid className="qn-artist-cover" icon="user" />}
        colorFrom={artworkId}
        round
        tracks={songs}
        backTo={backTo}
      />
      <SectionHeader
        title="Songs"
        action={
          songs.length > topSongs && (
            <Button variant="ghost" size="sm" onClick={() => setShowAll(!showAll)}>
              {showAll ? 'Show less' : `Show all ${songs.length}`}
            </Button>
          )
        }
      />
      <TrackList
        tracks={showAll ? songs : songs.slice(0, topSongs)}
        alsoOn={alsoOn}
        label={`Songs by ${name}`}
        from={`Artist · ${name}`}
      />
      {albums.length > 0 && (
        <section className="qn-artist-albums">
          <SectionHeader title="Albums" />
          <TileGrid>
            {albums.map((album) => (
              <AlbumTile key={album.id} album={album} />
            ))}
          </TileGrid>
        </section>
      )}
    </Page>
  );
}
