/*
 * Draws the logo as inline SVG, hidden from screen readers, so a name has to come from the text
 * around it.
 */
import { classNames } from './classNames';
import './logo.css';

export interface LogoProps {
  /** Pixels. */
  size?: number;
  className?: string;
}

/** A voice between two pairs of waves. `public/logo.svg` holds the same drawing. */
export function LogoMark({ size = 28, className }: LogoProps) {
  // Each path holds a left and a right arc, mirrored about x = 16: 10.6 and 21.4 add up to 32.
  return (
    <svg
      className={classNames('qn-logo-mark', className)}
      viewBox="0 0 32 32"
      width={size}
      height={size}
      aria-hidden="true"
    >
      <circle className="qn-logo-mark__dot" cx="16" cy="16" r="3.2" />
      <path d="M10.6 10.6a7.6 7.6 0 0 0 0 10.8M21.4 10.6a7.6 7.6 0 0 1 0 10.8" />
      <path
        className="qn-logo-mark__outer"
        d="M6.4 6.4a13.6 13.6 0 0 0 0 19.2M25.6 6.4a13.6 13.6 0 0 1 0 19.2"
      />
    </svg>
  );
}
