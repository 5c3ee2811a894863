import type { CSSProperties } from 'react';
import { classNames } from './classNames';
import './stationDial.css';

export interface StationDialProps {
  /** As the station shows it, such as "88.1". */
  frequency: string;
  className?: string;
}

/** A little more than the FM band, so that no station stands in a corner. */
const [from, to] = [84, 110];

/** The scale of a radio with the needle on a station, in the page's tint. Its container is tall enough for it. */
export function StationDial({ frequency, className }: StationDialProps) {
  const place = ((Number.parseFloat(frequency) || from) - from) / (to - from);
  return (
    <span
      className={classNames('qn-dial', className)}
      style={{ '--needle': Math.min(1, Math.max(0, place)) } as CSSProperties}
      aria-hidden="true"
    />
  );
}
