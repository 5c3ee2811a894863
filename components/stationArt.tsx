/*
 * Draws a station's tile from its colour and frequency, handing size, radius and ink to the
 * stylesheet as custom properties.
 */
import type { ComponentProps, CSSProperties } from 'react';
import { classNames } from './classNames';
import { inkOn, lightInk } from './ink';
import './stationArt.css';

export interface StationArtProps extends Omit<ComponentProps<'span'>, 'children'> {
  /** A hex colour. */
  color: string;
  frequency: string;
  /** Pixels. */
  size?: number;
  /**
   * Shows the frequency whatever `size` says.
   */
  fluid?: boolean;
  /** Pixels. */
  radius?: number;
}

/** Below this size the figures could not be read. */
const smallestWithText = 36;

export function StationArt({
  color,
  frequency,
  size = 48,
  fluid,
  radius,
  className,
  style,
  ...rest
}: StationArtProps) {
  // The ink is chosen to suit the tile's colour; comparing it with lightInk below tells the
  // stylesheet which kind it got.
  const ink = inkOn(color, 3);
  // The caller's style can replace the custom properties, but aria-hidden comes after the other
  // props and cannot be overridden.
  return (
    <span
      className={classNames(
        'qn-station-art',
        fluid && 'qn-station-art--fluid',
        ink === lightInk && 'qn-station-art--light-ink',
        className,
      )}
      style={
        {
          '--size': `${size}px`,
          '--radius': radius === undefined ? undefined : `${radius}px`,
          '--color': color,
          '--ink': ink,
          ...style,
        } as CSSProperties
      }
      {...rest}
      aria-hidden="true"
    >
      {(fluid || size >= smallestWithText) && (
        <span className="qn-station-art__frequency">{frequency}</span>
      )}
    </span>
  );
}
