import { Artwork, StationArt } from '@/components';
import type { NowPlaying } from './nowPlaying';

/** What the station art shows before there is a station. */
const firstStation = { color: '#ff5a36', frequency: '88.1' };

interface NowCoverProps {
  now: NowPlaying;
  /** Pixels; without it the cover fills its place. */
  size?: number;
  radius?: number;
}

/** The cover of what plays, else the tuned station's art. */
export function NowCover({ now: { track, other, art, station }, size, radius }: NowCoverProps) {
  const box = { size, radius, fluid: size === undefined };
  if (!track && !other) {
    const { color, frequency } = station ?? firstStation;
    return <StationArt color={color} frequency={frequency} {...box} />;
  }
  const icon = other ? 'app-window' : track?.source === 'stream' ? 'radio' : 'music';
  // Only the large one is more than a decoration of the title beside it.
  const alt = size ? '' : `${track ? track.album || track.title : other?.title} cover`;
  return <Artwork artworkId={art} icon={icon} alt={alt} {...box} />;
}
