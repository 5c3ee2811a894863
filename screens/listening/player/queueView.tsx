/*
 * Shows the current song and the songs queued after it, which can be played, dragged, removed or
 * cleared. QueueView draws the current song, Upcoming cuts the rest out of the queue, and Rows
 * with QueuedSong draw that cut. The rows count from 0 while the player counts from the start of
 * the queue, so each call to the player has to add the offset `first`. Changes go to the player
 * and come back through playerStore; no copy of the queue is kept here.
 */
import { type ComponentProps, type MouseEvent, memo } from 'react';
import {
  Artwork,
  Button,
  EmptyState,
  focusNeighbour,
  Icon,
  IconButton,
  runAction,
} from '@/components';
import type { Track } from '@/core/db';
import { player } from '@/core/player';
import { playerStore } from '@/stores';
import { reorderRow, useDragReorder } from '../../library/trackList/dragReorder';
import { NowBars } from '../../library/trackList/nowBars';
import { rowKeys } from '../../library/trackList/rowKeys';
import { TrackTime } from '../../library/trackList/trackRow';
import { FocusPanel } from './focusPanel';
import './queueView.css';

/**
 * Bounds how many rows are drawn, and with them how far a song can be dragged; the songs beyond
 * are just counted in a note.
 */
const maxRows = 200;

/** What plays and what comes next, in the order of the queue. */
export const QueueView = memo(function QueueView() {
  const track = playerStore((state) => state.track);
  // Selects a boolean rather than the status, so a change between two statuses that aren't playing
  // draws nothing again.
  const playing = playerStore((state) => state.status === 'playing');
  if (!track) {
    return (
      <EmptyState
        icon="list-music"
        title="Nothing is playing"
        description="Pick a song, an album or a station."
      />
    );
  }
  return (
    <div className="qn-queue">
      <h3 className="qn-queue__label">Now playing</h3>
      <div className="qn-queue__current">
        <Song track={track} size={44} />
        <NowBars playing={playing} />
      </div>
      <FocusPanel />
      <Upcoming />
    </div>
  );
});

function Upcoming() {
  const queue = playerStore((state) => state.queue);
  // The place right after the current song. With index 9 in a queue of 500, first is 10 and count
  // is 490: places 10 to 209 become rows and the note says "and 290 more".
  const first = playerStore((state) => state.index) + 1;
  // Matters once count is 0. A queue of one song is left out, so that it gets the hint on how to
  // add songs instead.
  const startsOver = playerStore(({ repeat, queue }) => repeat === 'all' && queue.length > 1);
  const from = playerStore(({ source }) => source?.from);
  const count = queue.length - first;
  return (
    <>
      <div className="qn-queue__head">
        <h3 className="qn-queue__label">{from ? `Up next from ${from}` : 'Up next'}</h3>
        {count > 0 && (
          <Button variant="ghost" size="sm" onClick={() => player.clearUpcoming()}>
            Clear
          </Button>
        )}
      </div>
      {count > 0 ? (
        <Rows tracks={queue.slice(first, first + maxRows)} first={first} />
      ) : (
        <p className="qn-queue__note">
          {startsOver
            ? 'The queue starts over after this song.'
            : 'Nothing up next. Use Play next or Add to queue on any song.'}
        </p>
      )}
      {count > maxRows && (
        <p className="qn-queue__note">and {(count - maxRows).toLocaleString('en-US')} more</p>
      )}
    </>
  );
}

/** `first` is the place of the first row's song in the queue. */
function Rows({ tracks, first }: { tracks: readonly Track[]; first: number }) {
  // Dragging reports places among the rows. With first at 10, moving row 2 to row 0 becomes
  // moveInQueue(12, 10).
  const { draggingIndex, handleProps, rowStyle } = useDragReorder(tracks.length, (from, to) =>
    player.moveInQueue(first + from, first + to),
  );
  // Keys are worked out over the whole list rather than from one track, as the same song can be
  // queued twice and React needs keys that differ.
  const keys = rowKeys(tracks);
  return (
    <ol className="qn-queue__rows" aria-label="Up next">
      {tracks.map((track, i) => (
        <li
          key={keys[i]}
          className="qn-queue__row"
          data-dragged={draggingIndex === i || undefined}
          style={rowStyle(i)}
          {...reorderRow}
        >
          <button type="button" className="qn-queue__grip" {...handleProps(i)}>
            <Icon name="grip" size={18} />
          </button>
          <QueuedSong track={track} at={first + i} />
        </li>
      ))}
    </ol>
  );
}

/** Draws again only when another song takes its place, not while rows are dragged about. */
const QueuedSong = memo(function QueuedSong({ track, at }: { track: Track; at: number }) {
  // Focus moves on before the song is removed: the pressed button disappears with its row, and
  // there would be no neighbour to find from it afterwards. `at` is a place in the whole queue,
  // not a row number.
  const remove = ({ currentTarget }: MouseEvent<HTMLButtonElement>) => {
    focusNeighbour(currentTarget);
    player.removeFromQueue(at);
  };
  return (
    <>
      <button
        type="button"
        className="qn-queue__song"
        aria-label={`Play ${track.title} now`}
        onClick={() => void runAction(() => player.jumpTo(at))}
      >
        <Song track={track} size={40} />
      </button>
      <TrackTime track={track} />
      <IconButton
        className="qn-queue__remove"
        icon="close"
        label={`Remove ${track.title} from the queue`}
        size="sm"
        onClick={remove}
      />
    </>
  );
});

/**
 * Shared by the current song and the rows. A track without stored artwork falls back to its
 * artwork address, and a stream gets the radio icon.
 */
function Song({ track, size }: { track: Track } & Pick<ComponentProps<typeof Artwork>, 'size'>) {
  return (
    <>
      <Artwork
        artworkId={track.artworkId ?? track.artUrl}
        size={size}
        icon={track.source === 'stream' ? 'radio' : 'music'}
      />
      <span className="qn-queue__text">
        <span className="qn-queue__title">{track.title}</span>
        <span className="qn-queue__artist">{track.artist}</span>
      </span>
    </>
  );
}
