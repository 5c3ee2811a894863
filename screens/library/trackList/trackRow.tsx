/*
 * Draws one song of a list. The outer row puts the place in the list, the like button, the time
 * and the menu around a main part, which the editable rows use as well. That main part reads the
 * player and the song's device by itself, and marks the current song and an offline device
 * accordingly. It becomes a button only if it is given `onPlay`; a press then plays the row, or
 * explains why it cannot.
 */
import { memo } from 'react';
import { Artwork, classNames, Icon, IconButton, runAction, toast } from '@/components';
import type { Track } from '@/core/db';
import { toggleLike } from '@/core/music';
import { clockText } from '@/core/text';
import { deviceName, devicesStore, offlineText, playerStore, useTrackDevice } from '@/stores';
import { alsoOnText } from './copies';
import { NowBars } from './nowBars';
import { TrackMoreButton, trackIcon } from './trackMenu';
import './trackRow.css';

export interface TrackMainProps {
  track: Track;
  /** The position in the list, from 0. */
  index: number;
  /** Leads with the track's number in place of its cover, and names no album. */
  numbered?: boolean;
  /** The other devices that have the song too. */
  alsoOn?: readonly string[];
  /** Without it the row does not play. */
  onPlay?(index: number): void;
}

export interface TrackRowProps extends TrackMainProps {
  /** How many rows the list has: not all of them are drawn. */
  count?: number;
  /** So many rows above it are not drawn. */
  gap?: number;
  playlistId?: string;
  /**
   * Counts only together with `playlistId`. Place 0 is a valid one, so both are compared with
   * undefined instead of being tested for truth.
   */
  playlistIndex?: number;
}

/**
 * `memo` compares the props one by one, so a caller has to pass the same `onPlay` at each render,
 * as `TrackList` does through a ref. `main` is a new object every time, but it is spread into
 * `TrackMain`, whose own `memo` again sees the single values.
 */
export const TrackRow = memo(function TrackRow({
  count,
  gap,
  playlistId,
  playlistIndex,
  ...main
}: TrackRowProps) {
  const { track, index } = main;
  // The margin keeps a row where it would be if all were drawn. When row 5 is held for its focus
  // and the next one drawn is row 40, that row has a gap of 34 row heights.
  return (
    // biome-ignore lint/a11y/useSemanticElements: the list around it may hold spacers and groups
    <div
      className="qn-track"
      role="listitem"
      aria-posinset={index + 1}
      aria-setsize={count}
      style={gap ? { marginTop: `calc(${gap} * var(--track-height))` } : undefined}
    >
      <TrackMain {...main} />
      <span className="qn-track__end">
        <IconButton
          className="qn-track__like"
          icon="heart"
          label={`${track.liked ? 'Unlike' : 'Like'} ${track.title}`}
          size="sm"
          active={track.liked ?? false}
          iconProps={{ filled: track.liked }}
          onClick={() => void runAction(() => toggleLike(track))}
        />
        <TrackTime track={track} />
        <TrackMoreButton
          className="qn-track__more"
          track={track}
          ctx={
            playlistId !== undefined && playlistIndex !== undefined
              ? { playlistId, playlistIndex }
              : undefined
          }
        />
      </span>
    </div>
  );
});

export const TrackTime = ({ track }: { track: Track }) => (
  <span className="qn-track__time">
    {track.source === 'stream' ? 'Live' : clockText(track.durationMs)}
  </span>
);

/** What a row says of its song. Pressing it plays. */
export const TrackMain = memo(function TrackMain({
  track,
  index,
  numbered,
  alsoOn,
  onPlay,
}: TrackMainProps) {
  // Rows of other songs get undefined whatever the player does, so a change of status gives them
  // nothing new to draw. The comparison is by id: a song that is in the list twice is marked in
  // both rows.
  const status = playerStore((state) => (state.track?.id === track.id ? state.status : undefined));
  const device = useTrackDevice(track);
  // Both the text to show and the flag for it; undefined where there is no device to name or the
  // device is online.
  const offline = device && !device.online ? offlineText(device) : undefined;
  const isStream = track.source === 'stream';
  const names = classNames(
    'qn-track__main',
    numbered && 'qn-track__main--numbered',
    status && 'qn-track__main--current',
    offline && 'qn-track__main--offline',
  );
  // Undefined unless this is the current song, and then `??` below falls back to the number: the
  // third row of a numbered list shows 3 if its track has no `trackNo`. A row with a cover shows
  // the bars beside it.
  const bars = status && <NowBars playing={status === 'playing'} />;
  const content = (
    <>
      <span className="qn-track__lead">
        {!numbered && (
          <Artwork artworkId={track.artworkId} size={44} radius={8} icon={trackIcon(track)} />
        )}
        {bars ?? (numbered && (track.trackNo ?? index + 1))}
      </span>
      <span className="qn-track__text">
        <span className="qn-track__title">{track.title}</span>
        <span className="qn-track__sub">
          {track.liked && (
            <Icon
              className="qn-track__liked"
              name="heart"
              size={12}
              filled
              role="img"
              aria-hidden={undefined}
              aria-label="Liked"
            />
          )}
          {offline ? `${offline} · ` : alsoOn && <AlsoOn devices={alsoOn} />}
          {isStream ? 'Live radio' : track.artist}
          {!numbered && !isStream && <span className="qn-track__sub-album"> · {track.album}</span>}
        </span>
      </span>
      {!numbered && (
        <span className="qn-track__album">{isStream ? 'Internet radio' : track.album}</span>
      )}
    </>
  );
  if (!onPlay) return <span className={names}>{content}</span>;
  // The button is not disabled while the device is offline, so that a press can still say why
  // nothing plays.
  const play = () => {
    if (offline)
      toast({ title: offline, description: 'Its songs play again when Tembrel runs on it.' });
    else onPlay(index);
  };
  // An `aria-label` replaces the content of the button for screen readers, so the offline text has
  // to be repeated in it.
  const what = `${track.title} by ${track.artist}`;
  return (
    <button
      type="button"
      className={names}
      aria-current={status ? true : undefined}
      aria-label={offline ? `${what}, ${offline}` : `Play ${what}`}
      onClick={play}
    >
      {content}
    </button>
  );
});

/**
 * A component of its own because a hook cannot be called on a condition: just the rows that show
 * other devices follow `devicesStore`.
 */
function AlsoOn({ devices }: { devices: readonly string[] }) {
  const text = devicesStore((state) => alsoOnText(devices.map((id) => deviceName(state, id))));
  return `${text} · `;
}
