import type { CSSProperties } from 'react';
import { classNames, Icon } from '@/components';
import './likedCover.css';

interface LikedCoverProps {
  /** Pixels. */
  size?: number;
  radius?: number;
  /** Square at the full width there is. */
  fluid?: boolean;
}

/** The cover of the liked songs. */
export const LikedCover = ({ size = 48, radius, fluid }: LikedCoverProps) => (
  <span
    className={classNames('qn-liked-cover', fluid && 'qn-liked-cover--fluid')}
    style={{ '--size': `${size}px`, '--radius': radius && `${radius}px` } as CSSProperties}
    aria-hidden="true"
  >
    <Icon name="heart" size={size * 0.42} filled />
  </span>
);
