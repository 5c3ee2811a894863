import { Children, type CSSProperties, type ReactNode, useEffect, useRef, useState } from 'react';
import './tileGrid.css';

/** Ends with a full row, whatever the number of columns. */
const partSize = 60;

/** Tiles in rows. Of a long grid only the parts near the window are drawn. */
export function TileGrid({ children }: { children: ReactNode }) {
  const tiles = Children.toArray(children);
  const starts = Array.from({ length: Math.ceil(tiles.length / partSize) }, (_, i) => i * partSize);
  return (
    <div className="qn-tiles">
      {starts.map((start) => (
        <TilePart
          key={start}
          tiles={tiles.slice(start, start + partSize)}
          near={start === 0}
          alone={starts.length === 1}
        />
      ))}
    </div>
  );
}

interface TilePartProps {
  tiles: readonly ReactNode[];
  /** Whether it is drawn before that is found out. */
  near: boolean;
  alone: boolean;
}

function TilePart({ tiles, near, alone }: TilePartProps) {
  const part = useRef<HTMLDivElement>(null);
  const [drawn, setDrawn] = useState(near);
  useEffect(() => {
    if (!part.current || alone) return;
    const observer = new IntersectionObserver(
      (entries) => setDrawn(entries.at(-1)?.isIntersecting ?? true),
      // The page scrolls in this region; with the window as root there would be no lead.
      { root: document.getElementById('main'), rootMargin: '900px 0px' },
    );
    observer.observe(part.current);
    return () => observer.disconnect();
  }, [alone]);
  return (
    <div ref={part} className="qn-tiles__part" style={{ '--count': tiles.length } as CSSProperties}>
      {(drawn || alone) && tiles}
    </div>
  );
}
