/*
 * Shows how far the song has come and lets the listener seek in it. SeekBar picks the source:
 * another app's song if there is one, else the player's own. Both wrappers turn their source into
 * the same props for SeekLine, which draws the line and holds back seeking until a drag is let go.
 */
import { useEffect, useState } from 'react';
import { Badge, classNames, runAction, Slider } from '@/components';
import type { AnyAppTrack } from '@/core/platform';
import { player } from '@/core/player';
import { clockText } from '@/core/text';
import { playerStore } from '@/stores';
import { anyAppControl, anyAppPosition, useAnyAppNow } from './anyApp';
import { releaseKeys } from './keys';
import './seekBar.css';

interface SeekBarProps {
  variant?: 'bar' | 'sheet';
}

/** It alone follows the playing position. */
export function SeekBar({ variant = 'bar' }: SeekBarProps) {
  const other = useAnyAppNow();
  return other ? (
    <OtherAppSeekBar song={other} variant={variant} />
  ) : (
    <PlayerSeekBar variant={variant} />
  );
}

function PlayerSeekBar({ variant }: Required<SeekBarProps>) {
  const song = playerStore((state) => state.track?.id);
  const positionMs = playerStore((state) => state.positionMs);
  const durationMs = playerStore((state) => state.durationMs);
  const live = playerStore((state) => state.live);
  return (
    <SeekLine
      {...{ song, positionMs, durationMs, live, variant }}
      onSeek={(ms) => player.seek(ms)}
    />
  );
}

function OtherAppSeekBar({ song, variant }: Required<SeekBarProps> & { song: AnyAppTrack }) {
  // Time of the last tick. It can be older than a newly arrived song, hence the Math.max below:
  // with now at 10,000 and song.at at 10,500, the position is worked out for 10,500.
  const [now, setNow] = useState(Date.now);
  // A missing duration becomes 0, which is then shown as live, without a slider.
  const { playing, durationMs = 0 } = song;
  useEffect(() => {
    // A paused song needs no timer; the effect starts one again when `playing` turns true.
    if (!playing) return;
    const ticking = setInterval(() => setNow(Date.now()), 1000);
    return () => clearInterval(ticking);
  }, [playing]);
  return (
    <SeekLine
      song={song.key}
      positionMs={anyAppPosition(song, Math.max(now, song.at))}
      durationMs={durationMs}
      live={!durationMs}
      variant={variant}
      onSeek={(ms) => void runAction(() => anyAppControl('seek', ms))}
    />
  );
}

interface SeekLineProps extends Required<SeekBarProps> {
  /** Tells one song from the next. */
  song?: string;
  positionMs: number;
  durationMs: number;
  live: boolean;
  onSeek(ms: number): void;
}

function SeekLine({ song, positionMs, durationMs, live, variant, onSeek }: SeekLineProps) {
  // Undefined while nothing is dragged. It remembers the song the drag began on, and later moves
  // keep that song even if another has started.
  const [drag, setDrag] = useState<{ song?: string; ms: number }>();
  const names = classNames('qn-seek', `qn-seek--${variant}`);
  if (live) {
    return (
      <div className={names}>
        <Badge tone="accent" dot="live">
          Live
        </Badge>
        <span className="qn-seek__live" aria-hidden="true" />
        <time>{clockText(positionMs)}</time>
      </div>
    );
  }
  // Keeps the slider's range above zero while the duration is still 0.
  const max = Math.max(1, durationMs);
  // What is dragged belongs to the song it began on: when that ends, nothing is sought.
  const shown = Math.min(max, drag && drag.song === song ? drag.ms : positionMs);
  return (
    <div className={names}>
      <time>{clockText(shown)}</time>
      <Slider
        label="Seek"
        value={shown}
        max={max}
        step={1000}
        thumb={variant === 'sheet'}
        disabled={song === undefined}
        format={clockText}
        onChange={(ms) => setDrag({ song: drag ? drag.song : song, ms })}
        onClick={releaseKeys}
        onCommit={(ms) => {
          // Without a drag the commit seeks directly. If a drag to 90,000 began on song A and B is
          // playing by the time of release, the ids differ and B plays on untouched.
          if (!drag || drag.song === song) onSeek(ms);
          // From here the line follows the playing position again.
          setDrag(undefined);
        }}
      />
      <time>{clockText(durationMs)}</time>
    </div>
  );
}
