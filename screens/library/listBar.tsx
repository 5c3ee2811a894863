import type { ReactNode } from 'react';
import { Button } from '@/components';
import type { Track } from '@/core/db';
import { countNoun } from '@/core/text';
import { playTracks } from '@/stores';
import './listBar.css';

interface ListBarProps {
  tracks: readonly Track[];
  /** Further controls of the list. */
  children?: ReactNode;
}

/** Plays the list below it. */
export const ListBar = ({ tracks, children }: ListBarProps) => (
  <div className="qn-list-bar">
    <Button
      variant="primary"
      size="sm"
      icon="play"
      disabled={!tracks.length}
      onClick={() => void playTracks(tracks, 0, { shuffle: false })}
    >
      Play
    </Button>
    <Button
      size="sm"
      icon="shuffle"
      disabled={tracks.length < 2}
      onClick={() => void playTracks(tracks, 0, { shuffle: true })}
    >
      Shuffle
    </Button>
    <span className="qn-list-bar__count">
      <span>{countNoun(tracks.length, 'song')}</span>
    </span>
    {children}
  </div>
);
