import { runAction } from '@/components';
import type { YouTubeVideo } from '@/core/server';
import { importYouTubeVideos, youTubeThumbnail } from '@/core/services';
import { clockText } from '@/core/text';
import { playerStore } from '@/stores';
import { MoreButton } from '../moreButton';
import { ServiceArt, ServiceList, ServiceRow } from '../parts';
import { playList } from '../play';

interface VideoListProps {
  videos: readonly YouTubeVideo[];
  label: string;
}

export function YouTubeVideoList({ videos, label }: VideoListProps) {
  const current = playerStore(({ track }) => (track?.source === 'youtube' ? track.ref : undefined));
  const play = (list: readonly YouTubeVideo[], at = 0) =>
    void runAction(() => playList(() => importYouTubeVideos(list), at));
  return (
    <ServiceList label={label}>
      {videos.map((video, row) => {
        const { videoId, title, channel, thumbnail, durationMs } = video;
        return (
          <ServiceRow
            // biome-ignore lint/suspicious/noArrayIndexKey: a playlist may hold a video twice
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
            onOpen={() => play(videos, row)}
            actions={
              <>
                {durationMs ? (
                  <span className="qn-service-row__time">{clockText(durationMs)}</span>
                ) : null}
                <MoreButton
                  label={`More for ${title}`}
                  items={[
                    { icon: 'play', label: 'Play', onSelect: () => play([video]) },
                    {
                      icon: 'plus',
                      label: 'Add to library',
                      onSelect: () =>
                        runAction(() => importYouTubeVideos([video]), {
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
