/*
 * Draws the pages for one playlist, album or artist of a Subsonic server. Each page hands Loaded a
 * request and a function that draws the answer; Loaded shows a skeleton or an error until there is
 * data. Pressing Play imports the thing and passes its tracks to playList, and adding it to the
 * library runs the same import without playing. The artist page has no import of its own and leads
 * on to its albums.
 */
import type { ReactNode } from 'react';
import { Button, errorText, runAction, useAsync } from '@/components';
import { importSubsonicAlbum, importSubsonicPlaylist, type SubsonicClient } from '@/core/services';
import { countNoun } from '@/core/text';
import { ActionButton, ServiceEmpty, ServiceListSkeleton } from '../parts';
import { playList } from '../play';
import { ServiceHero } from '../serviceHero';
import {
  joined,
  makeSubsonicStation,
  SubsonicAlbumList,
  SubsonicSongList,
  subsonicAlbumTitle,
  subsonicMetaLine,
} from './subsonicRows';

/**
 * Size asked for the large picture in the header; the rows have a smaller one of their own.
 */
const heroArt = 300;

interface DetailProps {
  client: SubsonicClient;
  id: string;
}

/**
 * T is inferred from load, so the function given as children gets its data already typed.
 */
interface LoadedProps<T> {
  load(): Promise<T>;
  what: string;
  children(data: T): ReactNode;
}

/** Drawn anew for another thing. */
function Loaded<T>({ load, what, children }: LoadedProps<T>) {
  // The empty list keeps a new load function, made on each render of the page, from starting
  // another request. Another id is therefore picked up by mounting anew, which the key set in
  // SubsonicBrowser brings about.
  const { data, error, loading } = useAsync(load, []);
  // Compared with undefined, so an empty but valid answer counts as loaded. Data goes before
  // loading and error.
  if (data !== undefined) return children(data);
  if (loading) return <ServiceListSkeleton />;
  const title = `Could not open this ${what}`;
  return <ServiceEmpty icon="cloud-off" title={title} description={errorText(error)} />;
}

/**
 * A missing or empty cover id gives undefined, so no address is built for a picture that is not
 * there.
 */
const art = (client: SubsonicClient, coverArt?: string) =>
  coverArt ? client.coverArtUrl(coverArt, heroArt) : undefined;

export const SubsonicPlaylistView = ({ client, id }: DetailProps) => (
  <Loaded load={() => client.playlist(id)} what="playlist">
    {({ name, songCount, duration, coverArt, entry }) => {
      // Nothing is imported until a button calls this. Adding to the library uses it as it is,
      // while Play takes the tracks out of its result.
      const load = () => importSubsonicPlaylist(client, id);
      // Play starts at index 0, the first imported track. A playlist named Evening is labelled
      // "Playlist · Evening".
      const play = () => playList(async () => (await load()).tracks, 0, `Playlist · ${name}`);
      return (
        <>
          <ServiceHero
            art={art(client, coverArt)}
            kicker="Playlist"
            title={name}
            meta={subsonicMetaLine(songCount, duration)}
          >
            <Button variant="primary" icon="play" onClick={() => void runAction(play)}>
              Play
            </Button>
            <ActionButton icon="plus" success="Playlist added to your library" onRun={load}>
              Add to library
            </ActionButton>
            <ActionButton
              variant="ghost"
              icon="stations"
              onRun={() => makeSubsonicStation(client, { id, name })}
            >
              Make a station
            </ActionButton>
          </ServiceHero>
          <SubsonicSongList client={client} songs={entry} label="Songs" />
        </>
      );
    }}
  </Loaded>
);

export const SubsonicAlbumView = ({ client, id }: DetailProps) => (
  <Loaded load={() => client.album(id)} what="album">
    {(album) => {
      const title = subsonicAlbumTitle(album);
      // Unlike the playlist import, this one goes to playList as it is, with no tracks to unwrap.
      const load = () => importSubsonicAlbum(client, id);
      const play = () => playList(load, 0, `Album · ${title}`);
      // These make up the line under the title. An album without a year gets no stray separator,
      // because joined drops missing parts before it puts the dots in.
      const { artist, year, songCount, duration, coverArt, song } = album;
      return (
        <>
          <ServiceHero
            art={art(client, coverArt)}
            kicker="Album"
            title={title}
            meta={joined(artist, year, subsonicMetaLine(songCount, duration))}
          >
            <Button variant="primary" icon="play" onClick={() => void runAction(play)}>
              Play
            </Button>
            <ActionButton icon="plus" success="Album added to your library" onRun={load}>
              Add to library
            </ActionButton>
          </ServiceHero>
          <SubsonicSongList client={client} songs={song} label="Songs" />
        </>
      );
    }}
  </Loaded>
);

/**
 * A missing albumCount leaves the line under the name out, while a count of 0 is still written.
 * Pressing an album changes the query, and SubsonicBrowser then draws the album page instead.
 */
export const SubsonicArtistView = ({ client, id }: DetailProps) => (
  <Loaded load={() => client.artist(id)} what="artist">
    {({ name, albumCount, coverArt, album }) => (
      <>
        <ServiceHero
          art={art(client, coverArt)}
          kicker="Artist"
          title={name}
          meta={albumCount === undefined ? undefined : countNoun(albumCount, 'album')}
        />
        <SubsonicAlbumList client={client} albums={album} />
      </>
    )}
  </Loaded>
);
