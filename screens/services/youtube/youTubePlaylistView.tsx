/*
 * Shows one YouTube playlist with its header, import buttons and videos. The page loaded here is
 * for display, and its first video lends the header its picture. Playing, adding and making a
 * station each import the playlist by its id instead, so they do not depend on the items drawn.
 */
import { Button, errorText, runAction, useAsync } from '@/components';
import { likedVideosId, youTubePlaylistPage, youTubeThumbnail } from '@/core/services';
import { countNoun } from '@/core/text';
import { ActionButton, ServiceEmpty, ServiceListSkeleton } from '../parts';
import { playList } from '../play';
import { ServiceHero } from '../serviceHero';
import { importYouTubeWithProgress, makeYouTubeStation } from './importYouTube';
import { YouTubeVideoList } from './youTubeVideoList';

interface PlaylistViewProps {
  id: string;
  title: string;
}

export function YouTubePlaylistView({ id, title }: PlaylistViewProps) {
  const { data: page, error } = useAsync(() => youTubePlaylistPage(id), [id]);
  // The id decides, so the liked playlist keeps its heading whatever title the address holds.
  const liked = id === likedVideosId;
  const shownTitle = liked ? 'Liked videos' : title;
  // Put together from the address, so it is there before the page loads. It keeps the title as
  // given, while shownTitle is for the screen.
  const playlist = { id, title, liked };
  // With no page yet the list is empty and first is undefined, so the one flag below disables the
  // buttons during loading, after a failure and for an empty playlist.
  const videos = page?.items ?? [];
  const [first] = videos;
  const empty = !first;
  const load = async () => (await importYouTubeWithProgress(playlist)).tracks;
  // The header writes the larger of the total and the videos at hand: a total of 120 with 50
  // loaded gives 120, and a missing total with 5 loaded gives 5. Further down, error and missing
  // page are checked before empty, which is true for them too.
  return (
    <>
      <ServiceHero
        art={first && (first.thumbnail || youTubeThumbnail(first.videoId))}
        icon={liked ? 'heart' : 'list-music'}
        kicker="YouTube playlist"
        title={shownTitle}
        meta={page && countNoun(Math.max(page.total ?? 0, videos.length), 'video')}
      >
        <Button
          variant="primary"
          icon="play"
          disabled={empty}
          onClick={() => void runAction(() => playList(load, 0, `YouTube · ${shownTitle}`))}
        >
          Play
        </Button>
        <ActionButton icon="plus" disabled={empty} onRun={load}>
          Add to library
        </ActionButton>
        <ActionButton
          variant="ghost"
          icon="stations"
          disabled={empty}
          onRun={() => makeYouTubeStation(playlist)}
        >
          Make a station
        </ActionButton>
      </ServiceHero>
      {error !== undefined ? (
        <ServiceEmpty
          icon="cloud-off"
          title="Could not open this playlist"
          description={errorText(error)}
        />
      ) : !page ? (
        <ServiceListSkeleton />
      ) : empty ? (
        <ServiceEmpty icon="list-music" title="This playlist is empty" />
      ) : (
        <YouTubeVideoList videos={videos} label="Videos" />
      )}
    </>
  );
}
