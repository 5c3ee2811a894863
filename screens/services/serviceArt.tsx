/*
 * Loads a picture from another site only when its frame is near the visible region, and takes
 * turns per host. An off-page Image tries the address first, so a broken picture never shows; the
 * icon takes its place.
 */
import { useEffect, useRef, useState } from 'react';
import { classNames, Icon, type IconName, scrollRegion } from '@/components';
import { slotsByHost, withFallback } from '@/core/flow';

/** Few enough to leave the song one of the connections that browsers open to a server. */
const inTurn = slotsByHost(2);
const longestMs = 10_000;

/**
 * Never rejects on a bad picture: a failed decode becomes false, and so does one that takes longer
 * than ten seconds.
 */
async function canLoad(src: string): Promise<boolean> {
  const picture = new Image();
  picture.referrerPolicy = 'no-referrer';
  picture.src = src;
  const decoded = picture.decode().then(
    () => true,
    () => false,
  );
  const isThere = await withFallback(decoded, longestMs, false);
  // One that never comes would keep its connection.
  if (!isThere) picture.src = '';
  return isThere;
}

export interface ServiceArtProps {
  src?: string;
  round?: boolean;
  wide?: boolean;
  icon?: IconName;
  size?: number;
}

/** A picture of another site, which is not told where it is shown. */
export function ServiceArt({ src, round, wide, icon = 'music', size = 48 }: ServiceArtProps) {
  const frame = useRef<HTMLSpanElement>(null);
  // The result is kept with its address, so one that arrives for an earlier `src` is ignored when
  // drawing.
  const [seen, setSeen] = useState({ src: '', isThere: false });
  useEffect(() => {
    if (!src || !frame.current) return;
    let isNear = false;
    const observer = new IntersectionObserver(
      (entries) => {
        // Several changes may come in one call; the last is the present state.
        isNear = entries.at(-1)?.isIntersecting === true;
        if (!isNear) return;
        void inTurn(src, async () => {
          // Checked again because the turn may come long after the row has scrolled away. The
          // observer goes on watching, so coming near again asks for a new turn.
          if (!isNear) return;
          const isThere = await canLoad(src);
          // The answer is known, loaded or not, so this address is not tried again.
          observer.disconnect();
          setSeen({ src, isThere });
        });
      },
      { root: scrollRegion(frame.current), rootMargin: '200px 0px' },
    );
    observer.observe(frame.current);
    return () => {
      // Turns still waiting then end without a request.
      isNear = false;
      observer.disconnect();
    };
  }, [src]);
  // Until the answer is in, the frame is empty but already has its full size, so nothing moves
  // later.
  const isKnown = src === seen.src;
  return (
    <span
      ref={frame}
      className={classNames('qn-service-art', round && 'qn-service-art--round')}
      style={{ height: size, width: wide ? (size * 16) / 9 : size }}
    >
      {src && isKnown && seen.isThere && <img src={src} alt="" referrerPolicy="no-referrer" />}
      {(!src || (isKnown && !seen.isThere)) && <Icon name={icon} size={Math.round(size * 0.4)} />}
    </span>
  );
}
