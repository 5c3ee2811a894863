/*
 * Turns YouTube videos and playlists into stored tracks and a playlist, with an account of what
 * was left out. importYouTubePlaylist first reads the pages one after another, then hands the
 * videos to importYouTubeVideos, and saves the playlist last because it needs the ids of the
 * stored tracks. Videos that cannot be embedded are still brought in, but marked unplayable. Cover
 * images are started without being waited for, so an import can finish before they do.
 */
import { getBlob, type PlaylistRecord, type Track } from '@/core/db';
import { type ServiceSong, upsertTracks } from '@/core/music';
import { markUnplayable } from '@/core/player';
import type { YouTubePlaylist, YouTubeVideo } from '@/core/server';
import { coverSongs } from '../shared/covers';
import { addPlaylistCover, saveImportedPlaylist } from '../shared/playlists';
import { likedVideosId, youTubePlaylistPage, youTubeThumbnail } from './access';
import { youTubeErrorText } from './embedded';
import { splitVideoTitle } from './titles';

const maxVideos = 5000;
const maxWithCovers = 500;
/** What YouTube says of a video that plays on its own pages alone. */
const notOutsideCode = 101;

type Progress = (read: number, total: number | undefined) => void;

/** How many videos of a playlist were not brought in, and why. */
export interface YouTubeLeft {
  private: number;
  deleted: number;
  unavailable: number;
  overLimit: number;
}

export interface YouTubeImport {
  playlist: PlaylistRecord;
  tracks: Track[];
  total?: number;
  left: YouTubeLeft;
  /** Brought in, but they play on YouTube's own pages alone. */
  blocked: number;
}

function videoTrack(video: YouTubeVideo, liked: boolean): ServiceSong {
  const { videoId, channel, durationMs = 0, thumbnail } = video;
  return {
    ...splitVideoTitle(video.title, channel),
    source: 'youtube',
    ref: videoId,
    album: '',
    albumArtist: channel || undefined,
    durationMs: Math.max(0, durationMs),
    artUrl: thumbnail || youTubeThumbnail(videoId),
    ...(liked && { liked: true }),
  };
}

export async function importYouTubeVideos(
  videos: readonly YouTubeVideo[],
  { liked = false }: { liked?: boolean } = {},
): Promise<Track[]> {
  const tracks = await upsertTracks(videos.map((video) => videoTrack(video, liked)));
  // Track and video are paired by index, here and for the covers, so upsertTracks has to answer in
  // the order it was given. Only an explicit false marks a track; a video without the field is
  // left alone.
  await markUnplayable(
    tracks.filter((_, i) => videos[i]?.embeddable === false),
    youTubeErrorText(notOutsideCode),
    notOutsideCode,
  );
  // Above 500 videos no covers are requested here; the songs were still stored with the artUrl
  // from videoTrack.
  if (videos.length <= maxWithCovers) {
    const covers = videos.flatMap(({ videoId, thumbnail }, i) => {
      const trackId = tracks[i]?.id;
      const url = thumbnail || youTubeThumbnail(videoId);
      return trackId ? [{ id: `art:youtube:${videoId}`, url, trackId }] : [];
    });
    void coverSongs(covers);
  }
  return tracks;
}

/** Every video of a playlist once, up to the limit. */
async function readPlaylist(id: string, onProgress?: Progress) {
  const left: YouTubeLeft = { private: 0, deleted: 0, unavailable: 0, overLimit: 0 };
  const seen = new Set<string>();
  const items: YouTubeVideo[] = [];
  let processed = 0;
  let total: number | undefined;
  let next: string | undefined;
  do {
    const page = await youTubePlaylistPage(id, next);
    total ??= page.total;
    for (const item of page.items) {
      // A repeated video is skipped without counting as left out, though processed below still
      // includes it, so progress can reach the total.
      if (seen.has(item.videoId)) continue;
      seen.add(item.videoId);
      if (items.length < maxVideos) items.push(item);
      else left.overLimit++;
    }
    processed += page.items.length;
    for (const reason of ['private', 'deleted', 'unavailable'] as const) {
      const count = page.left?.[reason] ?? 0;
      left[reason] += count;
      processed += count;
    }
    onProgress?.(total === undefined ? processed : Math.min(processed, total), total);
    // A server that names the same page again would be read for ever.
    next = page.next === next ? undefined : page.next;
  } while (next && items.length < maxVideos);
  // Reading stops at the limit with pages still unread, and those are counted from the total. With
  // a total of 6,000 in full pages of 50 and no repeats, it stops at 5,000 processed and adds
  // 1,000. Videos past the limit on the last page read are already in processed, so they are not
  // counted twice.
  if (next && total !== undefined) left.overLimit += Math.max(0, total - processed);
  return { items, total, left };
}

export async function importYouTubePlaylist(
  { id, title, liked: isLiked, thumbnail }: YouTubePlaylist,
  { onProgress }: { onProgress?: Progress } = {},
): Promise<YouTubeImport> {
  const liked = isLiked || id === likedVideosId;
  const { items, total, left } = await readPlaylist(id, onProgress);
  const tracks = await importYouTubeVideos(items, { liked });
  // A cover already stored under this id is preferred; otherwise the playlist borrows the first
  // track artwork there is.
  const coverId = `art:youtube-pl:${id}`;
  const playlist = await saveImportedPlaylist(`youtube:${id}`, {
    name: liked ? 'Liked videos (YouTube)' : title,
    trackIds: tracks.map((track) => track.id),
    source: 'youtube',
    coverId: (await getBlob(coverId))?.id ?? tracks.find(({ artworkId }) => artworkId)?.artworkId,
  });
  if (thumbnail) void addPlaylistCover(playlist.id, coverId, thumbnail);
  const blocked = items.filter(({ embeddable }) => embeddable === false).length;
  return { playlist, tracks, total, left, blocked };
}

/** What the listener is told of an import that left something out; nothing when all came. */
export function youTubeImportSummary({ left, blocked }: Pick<YouTubeImport, 'left' | 'blocked'>) {
  // Blocked videos stay out of the sum because they were imported. Zero counts fall away in the
  // filters, so an import with nothing missing gives an empty text.
  const sum = left.private + left.deleted + left.unavailable + left.overLimit;
  const reasons = [
    left.private && `${left.private} private`,
    left.deleted && `${left.deleted} deleted`,
    left.unavailable && `${left.unavailable} unavailable`,
    left.overLimit &&
      `${left.overLimit.toLocaleString('en-US')} over the ${maxVideos.toLocaleString('en-US')} limit`,
  ].filter(Boolean);
  return [
    sum && `${sum.toLocaleString('en-US')} left out: ${reasons.join(', ')}.`,
    blocked && `${blocked.toLocaleString('en-US')} cannot play outside YouTube (skipped on air).`,
  ]
    .filter(Boolean)
    .join(' ');
}
