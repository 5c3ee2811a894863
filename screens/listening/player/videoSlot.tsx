import { useEffect, useRef } from 'react';
import { useArtworkUrl } from '@/components';
import type { Track } from '@/core/db';
import { registerVideoSlot } from '../video/videoWindow';
import './videoSlot.css';

/** The place over which the song's video is shown; until then, its cover lights it. */
export function VideoSlot({ track }: { track: Track }) {
  const slot = useRef<HTMLDivElement>(null);
  const cover = useArtworkUrl(track.artworkId ?? track.artUrl, { keep: true });
  useEffect(() => (slot.current ? registerVideoSlot(slot.current) : undefined), []);
  return (
    <div className="qn-video-slot" ref={slot}>
      {cover && <img className="qn-video-slot__cover" src={cover} alt="" />}
    </div>
  );
}
