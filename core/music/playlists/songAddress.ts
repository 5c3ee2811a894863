import type { TrackSource } from '@/core/db';

const youTubeWatchUrl = 'https://music.youtube.com/watch?v=';

export const youTubeAddress = (videoId: string): string =>
  youTubeWatchUrl + encodeURIComponent(videoId);

/**
 * The library's song behind an address that a playlist file gives for it: such an address plays
 * nothing by itself, so it is no internet radio even when the song is missing.
 */
export function songOfAddress(address: string): { source: TrackSource; ref: string } | undefined {
  if (!URL.canParse(address)) return undefined;
  const { hostname, pathname, searchParams } = new URL(address);
  const serverSong = /\/api\/library\/stream\/([^/]+)$/.exec(pathname)?.[1];
  if (serverSong) return { source: 'server', ref: decodeURIComponent(serverSong) };
  const site = hostname.replace(/^(www|m|music)\./, '');
  const video =
    site === 'youtu.be'
      ? pathname.slice(1)
      : site === 'youtube.com' && pathname === '/watch' && searchParams.get('v');
  return video ? { source: 'youtube', ref: video } : undefined;
}
