import type { TrackSource } from '@/core/db';

const youTubeWatchUrl = 'https://music.youtube.com/watch?v=';

export const youTubeAddress = (videoId: string): string =>
  youTubeWatchUrl + encodeURIComponent(videoId);

/** As it is where it was not encoded after all. */
export function decoded(text: string): string {
  try {
    return decodeURIComponent(text);
  } catch {
    return text;
  }
}

/**
 * The library's song behind an address that a playlist file gives for it: such an address plays
 * nothing by itself, so it is no internet radio even when the song is missing.
 */
export function songOfAddress(address: string): { source: TrackSource; ref: string } | undefined {
  if (!URL.canParse(address)) return undefined;
  const { hostname, pathname, searchParams } = new URL(address);
  const lastPart = pathname.slice(pathname.lastIndexOf('/') + 1);
  if (/\/api\/library\/stream\/[^/]+$/.test(pathname))
    return { source: 'server', ref: decoded(lastPart) };
  if (/^(.+\.)?(youtube\.com|youtu\.be)$/.test(hostname))
    return { source: 'youtube', ref: searchParams.get('v') ?? lastPart };
  return undefined;
}
