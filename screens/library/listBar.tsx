/*
 * Draws the row above a song list: play, shuffle, the number of songs and the caller's own
 * controls. Both buttons give playTracks the whole list from position 0 and differ in the shuffle
 * flag, which is spread after the source and so wins over a flag in it.
 */
import type { ReactNode } from 'react';
import { Button } from '@/components';
import type { Track } from '@/core/db';
import type { QueueSource } from '@/core/player';
import { countNoun } from '@/core/text';
import { playTracks } from '@/stores';
import './listBar.css';

export interface ListBarProps {
  /**
   * Also sets what can be pressed: an empty list turns both buttons off, a single song only
   * Shuffle.
   */
  tracks: readonly Track[];
  playLabel?: string;
  /** What Now Playing says the queue came from. */
  source?: QueueSource;
  /** The songs can't play now. */
  disabled?: boolean;
  /** Further controls of the list. */
  children?: ReactNode;
}

/** Plays the list below it. */
export const ListBar = ({
  tracks,
  playLabel = 'Play',
  source,
  disabled = false,
  children,
}: ListBarProps) => (
  <div className="qn-list-bar">
    <Button
      variant="primary"
      size="sm"
      icon="play"
      disabled={disabled || !tracks.length}
      onClick={() => void playTracks(tracks, 0, { ...source, shuffle: false })}
    >
      {playLabel}
    </Button>
    <Button
      size="sm"
      icon="shuffle"
      disabled={disabled || tracks.length < 2}
      onClick={() => void playTracks(tracks, 0, { ...source, shuffle: true })}
    >
      Shuffle
    </Button>
    <span className="qn-list-bar__count">
      <span>{countNoun(tracks.length, 'song')}</span>
    </span>
    {children}
  </div>
);
