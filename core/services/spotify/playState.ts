export interface SpotifySnapshot {
  is_playing?: boolean;
  progress_ms?: number | null;
  item?: { uri?: string; duration_ms?: number; linked_from?: { uri?: string } } | null;
}

export interface KnownSong {
  uri: string;
  durationMs: number;
  lastProgressMs: number;
  startedAt: number;
}

export type SpotifyVerdict = 'playing' | 'paused' | 'ended' | 'away';

/** So long after a start Spotify may still tell of what played before. */
export const settleMs = 4000;

/** What became of our song on a device that others use, too. "away": it plays something else. */
export function classifySpotifyState(
  snapshot: SpotifySnapshot | undefined,
  { uri, durationMs, lastProgressMs, startedAt }: KnownSong,
  now: number,
): SpotifyVerdict {
  const isRecent = now - startedAt < settleMs;
  const item = snapshot?.item;
  if (!item) {
    if (isRecent) return 'paused';
    return durationMs > 0 && lastProgressMs >= durationMs - 5000 ? 'ended' : 'paused';
  }
  const length = item.duration_ms || durationMs;
  if (item.uri !== uri) {
    if (isRecent) return 'paused';
    return lastProgressMs >= length - 8000 ? 'ended' : 'away';
  }
  if (snapshot.is_playing) return 'playing';
  const progress = snapshot.progress_ms ?? 0;
  const isOver = progress >= length - 1000 || (progress === 0 && lastProgressMs >= length - 5000);
  return length > 0 && isOver ? 'ended' : 'paused';
}
