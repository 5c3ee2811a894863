/*
 * Shows one Spotify playlist, or the liked songs, with its header, actions and songs. The songs on
 * view come from a read that imports nothing; playing, adding and making a station each go through
 * `load`, which brings them into the library first. Until songs are there, all three actions are
 * disabled.
 */
import { Button, errorText, runAction, useAsync } from '@/components';
import {
  importSpotifyLiked,
  importSpotifyPlaylist,
  notOwnPlaylistText,
  pickImage,
  type SpotifyPlaylist,
  spotifyLikedTracks,
  spotifyPlaylistTracks,
} from '@/core/services';
import { countNoun } from '@/core/text';
import { ActionButton, ServiceEmpty, ServiceListSkeleton } from '../parts';
import { playList } from '../play';
import { ServiceHero } from '../serviceHero';
import { makeSpotifyStation, SpotifyTrackList } from './spotifyTracks';

/**
 * Limits only the list on view; the import of liked songs is called without it.
 */
const likedShown = 500;

interface SpotifyPlaylistViewProps {
  /** "liked" for the liked songs. */
  id: string;
  /** The listener's playlists, as far as they are known. */
  lists?: readonly SpotifyPlaylist[];
}

export function SpotifyPlaylistView({ id, lists = [] }: SpotifyPlaylistViewProps) {
  const isLiked = id === 'liked';
  // Not found for the liked songs, for a playlist outside the listener's own lists, or when the
  // lists failed to load. Title and picture then fall back.
  const known = lists.find((list) => list.id === id);
  const title = isLiked ? 'Liked Songs' : (known?.name ?? 'Playlist');
  const { data, error } = useAsync(
    () => (isLiked ? spotifyLikedTracks(likedShown) : spotifyPlaylistTracks(id)),
    [id],
  );
  // An unknown playlist is imported under its id and the title shown. The songs already read are
  // passed along with it.
  const load = () =>
    isLiked ? importSpotifyLiked() : importSpotifyPlaylist(known ?? { id, name: title }, data);
  // Starts at the first imported track and names the playlist as the source, in place of the plain
  // "Spotify" that playList would choose.
  const play = () => playList(async () => (await load()).tracks, 0, `Spotify · ${title}`);
  // True while loading, after a failure without data, and for an empty playlist.
  const disabled = !data?.length;
  return (
    <>
      <ServiceHero
        art={pickImage(known?.images)}
        icon={isLiked ? 'heart' : 'list-music'}
        kicker={isLiked ? 'Spotify library' : 'Spotify playlist'}
        title={title}
        meta={data && countNoun(data.length, 'song')}
      >
        <Button
          variant="primary"
          icon="play"
          disabled={disabled}
          onClick={() => void runAction(play)}
        >
          Play
        </Button>
        <ActionButton
          icon="plus"
          disabled={disabled}
          success={`${title} added to your library`}
          onRun={load}
        >
          Add to library
        </ActionButton>
        <ActionButton
          variant="ghost"
          icon="stations"
          disabled={disabled}
          onRun={() => makeSpotifyStation(title, load, `spotify:${id}`)}
        >
          Make a station
        </ActionButton>
      </ServiceHero>
      <Songs tracks={data} error={error} />
    </>
  );
}

function Songs({
  tracks,
  error,
}: {
  /**
   * The type comes from the reader of liked songs and serves for playlist songs too.
   */
  tracks?: Awaited<ReturnType<typeof spotifyLikedTracks>>;
  error?: unknown;
}) {
  if (error !== undefined) {
    const text = errorText(error);
    // A playlist of someone else is told apart by its message text, so that text must reach here
    // unchanged. The text also stands below the title as the description.
    const title =
      text === notOwnPlaylistText
        ? 'This playlist belongs to someone else'
        : 'Could not open this playlist';
    return <ServiceEmpty icon="cloud-off" title={title} description={text} />;
  }
  // Missing tracks mean still loading, and an empty array means nothing playable; the two must not
  // be merged.
  if (!tracks) return <ServiceListSkeleton />;
  return tracks.length ? (
    <SpotifyTrackList tracks={tracks} label="Songs" />
  ) : (
    <ServiceEmpty icon="list-music" title="No playable songs here" />
  );
}
