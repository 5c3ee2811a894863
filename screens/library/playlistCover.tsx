/*
 * Draws a playlist's cover from its record and the library. coversOf picks the artwork ids, and
 * their number decides the form: exactly four become a mosaic, anything less a single Artwork with
 * the first id or none.
 */
import type { CSSProperties } from 'react';
import { Artwork, classNames } from '@/components';
import type { PlaylistRecord, Track } from '@/core/db';
import { useShallow } from '@/core/flow';
import { libraryStore, tracksById } from '@/core/music';
import './playlistCover.css';

interface PlaylistCoverProps {
  playlist: PlaylistRecord;
  /** Pixels. */
  size?: number;
  radius?: number;
  /** Square at the full width there is. */
  fluid?: boolean;
}

/** The playlist's own cover, else those of its songs: four where there are that many, else one. */
export function PlaylistCover({ playlist, size = 48, radius, fluid }: PlaylistCoverProps) {
  // coversOf builds a new array on each run. useShallow compares the ids within, so a library
  // change that leaves them equal does not redraw the cover.
  const covers = libraryStore(useShallow(({ tracks }) => coversOf(playlist, tracksById(tracks))));
  // Two or three covers do not fill the mosaic, so only the first of them is used.
  const isMosaic = covers.length === 4;
  if (!isMosaic) {
    return (
      <Artwork artworkId={covers[0]} size={size} radius={radius} fluid={fluid} icon="list-music" />
    );
  }
  const lengths = { '--size': `${size}px`, '--radius': radius && `${radius}px` };
  return (
    <span
      className={classNames('qn-mosaic', fluid && 'qn-mosaic--fluid')}
      style={lengths as CSSProperties}
    >
      {covers.map((id) => (
        <Artwork key={id} artworkId={id} fluid radius={0} />
      ))}
    </span>
  );
}

/**
 * Gives at most four ids, without duplicates, in the order the playlist first reaches them.
 * Entries without a song here or without artwork are passed over.
 */
function coversOf(
  { coverId, trackIds }: PlaylistRecord,
  library: ReadonlyMap<string, Track>,
): string[] {
  if (coverId) return [coverId];
  // Songs that share artwork count once: x, x, y, z are three covers, not four. The mosaic also
  // uses the ids as keys, which must differ.
  const found = new Set<string>();
  for (const id of trackIds) {
    const artworkId = library.get(id)?.artworkId;
    if (artworkId) found.add(artworkId);
    // Stops as soon as the mosaic is full, so a long playlist is not walked to its end.
    if (found.size === 4) break;
  }
  return [...found];
}
