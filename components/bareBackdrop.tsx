/*
 * Draws one decorative SVG, a radial glow under concentric rings, hidden from screen readers.
 */
import { useId } from 'react';
import './bareBackdrop.css';

/**
 * Radii around the centre at 600. Opacity falls by 0.013 a ring, from 0.075 to 0.023 at the fifth;
 * a seventh would drop below zero.
 */
const rings = [110, 190, 280, 380, 490];

/** The station's waves behind the screens that stand alone. */
export function BareBackdrop() {
  // Ids are shared by the whole page, so a fixed one could clash with a second backdrop.
  const glow = useId();
  return (
    <svg className="qn-backdrop" viewBox="0 0 1200 1200" aria-hidden="true">
      <defs>
        <radialGradient id={glow}>
          <stop className="qn-backdrop__glow" offset="0" stopOpacity="0.34" />
          <stop className="qn-backdrop__glow" offset="1" stopOpacity="0" />
        </radialGradient>
      </defs>
      <circle cx="600" cy="600" r="420" fill={`url(#${glow})`} />
      {rings.map((radius, i) => (
        <circle
          key={radius}
          className="qn-backdrop__ring"
          cx="600"
          cy="600"
          r={radius}
          opacity={0.075 - i * 0.013}
        />
      ))}
    </svg>
  );
}
