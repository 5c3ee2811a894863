import { type ReactNode, useEffect, useRef } from 'react';
import type { Track } from '@/core/db';
import { playTracks } from '@/stores';
import { EditableRows } from './editableRows';
import { rowKeys } from './rowKeys';
import { useRowsInReach } from './rowsInReach';
import { TrackRow } from './trackRow';
import './trackList.css';

export interface TrackListProps {
  /** Shown as they come. */
  tracks: readonly Track[];
  /** An album: rows lead with their track number. */
  numbered?: boolean;
  /** The rows are entries of this playlist. */
  playlistId?: string;
  /** For each row its entry's place in the playlist, where that is not the row's own. */
  indexMap?: readonly number[];
  /** The rows can be moved and removed, and do not play. */
  editing?: TrackListEditing;
  /** Stands in place of a list without songs. */
  empty?: ReactNode;
  label?: string;
  /** What Now Playing calls the queue, and where that leads; by default the label and this page. */
  from?: string;
  to?: string;
  /** From `useCopies`. */
  alsoOn?: ReadonlyMap<string, readonly string[]>;
}

export interface TrackListEditing {
  onMove(from: number, to: number): void;
  onRemove(row: number): void;
}

export function TrackList(props: TrackListProps) {
  const { tracks, numbered, playlistId, indexMap, editing, empty, alsoOn } = props;
  const { label = 'Songs' } = props;
  const list = useRef<HTMLDivElement>(null);
  const inReach = useRowsInReach(list, tracks.length);
  const [first, end] = inReach.rows;
  const held = editing ? undefined : inReach.held;
  // The rows keep one function, so that none is drawn again because of its neighbours.
  const latest = useRef(props);
  useEffect(() => {
    latest.current = props;
  });
  const play = useRef((row: number) => {
    const {
      tracks,
      label = 'Songs',
      from = label,
      to = location.hash.slice(1) || '/',
    } = latest.current;
    void playTracks(tracks, row, { shuffle: false, from, to });
  });

  if (!tracks.length) return empty;
  const rows = Array.from({ length: end - first }, (_, i) => first + i);
  if (held !== undefined) rows[held < first ? 'unshift' : 'push'](held);
  const shown = rows.flatMap((row) => tracks[row] ?? []);
  const keys = rowKeys(shown);
  const above = rows[0] ?? 0;
  const below = tracks.length - 1 - (rows.at(-1) ?? -1);
  return (
    // biome-ignore lint/a11y/useSemanticElements: only a part of the rows is drawn
    <div
      ref={list}
      className="qn-tracks"
      role="list"
      aria-label={label}
      // No custom properties: all rows would inherit them and be styled anew at every step.
      style={{
        paddingTop: `calc(${above} * var(--track-height))`,
        paddingBottom: `calc(${Math.max(0, below)} * var(--track-height))`,
      }}
    >
      {editing ? (
        <EditableRows
          tracks={shown}
          keys={keys}
          first={first}
          count={tracks.length}
          numbered={numbered}
          alsoOn={alsoOn}
          {...editing}
        />
      ) : (
        shown.map((track, i) => {
          const row = rows[i] ?? i;
          return (
            <TrackRow
              key={keys[i]}
              track={track}
              index={row}
              count={tracks.length}
              gap={i ? row - (rows[i - 1] ?? row) - 1 : 0}
              numbered={numbered}
              alsoOn={alsoOn?.get(track.id)}
              playlistId={playlistId}
              playlistIndex={indexMap?.[row] ?? row}
              onPlay={play.current}
            />
          );
        })
      )}
    </div>
  );
}
