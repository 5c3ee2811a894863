/*
 * Decides which music sources a station holds after one is switched on or off, and turns a
 * playlist record into such a source.
 */
import type { PlaylistRecord, StationSource } from '@/core/db';

/** What plays on its own: such a source is a station's only one. */
const isExclusive = ({ kind }: StationSource) => kind === 'stream' || kind === 'anyapp';

const hasRef = ({ kind }: StationSource) => kind === 'stream' || kind.endsWith('playlist');

export const sameSource = (a: StationSource, b: StationSource): boolean =>
  a.kind === b.kind && (!hasRef(a) || a.ref === b.ref);

export function switchSource(
  sources: readonly StationSource[],
  source: StationSource,
  on: boolean,
): StationSource[] {
  // Dropping the source itself first means that switching it on twice leaves one copy, moved to
  // the end. A stream in the old list goes too, so a stream plus liked becomes liked alone.
  const others = sources.filter((other) => !isExclusive(other) && !sameSource(other, source));
  if (!isExclusive(source)) return on ? [...others, source] : others;
  if (on) return [source];
  return others.length > 0 ? others : [{ kind: 'library' }];
}

const playlistKinds: Partial<Record<PlaylistRecord['source'], StationSource['kind']>> = {
  spotify: 'spotify-playlist',
  youtube: 'youtube-playlist',
};

export const playlistSource = ({ id, source }: PlaylistRecord): StationSource => ({
  kind: playlistKinds[source] ?? 'playlist',
  ref: id,
});
