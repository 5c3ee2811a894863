/*
 * Joins a mute button and a volume slider over the same player state. Muting shows the slider at
 * 0, yet `volume` itself is still read unchanged from the store.
 */
import type { CSSProperties } from 'react';
import { IconButton, Slider } from '@/components';
import { player } from '@/core/player';
import { playerStore } from '@/stores';
import { isMuted, releaseKeys } from './keys';
import './volumeControl.css';

/** `width` in pixels. */
export function VolumeControl({ width }: { width?: number }) {
  const volume = playerStore((state) => state.volume);
  const muted = playerStore(isMuted);
  // Muted wins over the level. Otherwise 0.33 gives the lowest icon, 0.5 the middle one and 0.67
  // the loudest.
  const icon = muted
    ? 'volume-x'
    : volume < 0.34
      ? 'volume'
      : volume < 0.67
        ? 'volume-1'
        : 'volume-2';
  return (
    <div
      className="qn-volume"
      style={width ? ({ '--width': `${width}px` } as CSSProperties) : undefined}
    >
      <IconButton
        icon={icon}
        label={muted ? 'Unmute (M)' : 'Mute (M)'}
        onClick={() => player.setMuted(!muted)}
      />
      <Slider
        label="Volume"
        value={muted ? 0 : volume}
        format={(level) => `${Math.round(level * 100)} %`}
        onClick={releaseKeys}
        onChange={(level) => player.setVolume(level)}
      />
    </div>
  );
}
