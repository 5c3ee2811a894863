/*
 * Draws YouTube videos as rows, for search results and playlists alike. Pressing a row imports the
 * videos given here and starts at that one, while its menu imports the single video. The player's
 * store tells which row is playing.
 */
import { runAction } from '@/components';
import type { YouTubeVideo } from '@/core/server';
import { importYouTubeVideos, youTubeThumbnail } from '@/core/services';
import { clockText } from '@/core/text';
import { playerStore } from '@/stores';
import { ServiceRow, ServiceRows } from '../parts';
import { playList } from '../play';
import { PlayMenu } from '../playMenu';
import { ServiceArt } from '../serviceArt';

interface VideoListProps {
  videos: readonly YouTubeVideo[];
  label: string;
}

export function YouTubeVideoList({ videos, label }: VideoListProps) {
  // Undefined unless a YouTube track is in the player, so a ref from another source cannot mark a
  // row.
  const current = playerStore(({ track }) => (track?.source === 'youtube' ? track.ref : undefined));
  // The import gets the same array the rows are drawn from, so row 2 starts the third video.
  const play = (at: number) => runAction(() => playList(() => importYouTubeVideos(videos), at));
  return (
    <ServiceRows
      label={label}
      items={videos}
      row={(video, row) => {
        // A missing or empty thumbnail is replaced by one made from videoId. A duration of 0 is
        // turned into null, because React would draw a bare 0.
        const { videoId, title, channel, thumbnail, durationMs } = video;
        return (
          <ServiceRow
            // A playlist may hold a video twice.
            key={`${videoId} ${row}`}
            title={title}
            subtitle={channel}
            leading={
              <ServiceArt
                wide
                size={44}
                icon="square-play"
                src={thumbnail || youTubeThumbnail(videoId)}
              />
            }
            current={current === videoId}
            onOpen={() => void play(row)}
            actions={
              <>
                {durationMs ? (
                  <span className="qn-service-row__time">{clockText(durationMs)}</span>
                ) : null}
                <PlayMenu
                  title={title}
                  load={() => importYouTubeVideos([video])}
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
