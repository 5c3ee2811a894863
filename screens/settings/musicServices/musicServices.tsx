import { useEffect } from 'react';
import { rescueFocus } from '@/components';
import { settingsStore } from '@/stores';
import { MusicServerCard } from './musicServerCard';
import { OtherAppsCard } from './otherAppsCard';
import { RadioCard } from './radioCard';
import { SpotifyCard } from './spotifyCard';
import { YouTubeCard } from './youTubeCard';

/** Where more music comes from. */
export function MusicServices() {
  // Who comes back from a service's own page goes on here.
  useEffect(rescueFocus, []);
  // The cards show what is connected from the start.
  if (!settingsStore(({ ready }) => ready)) return null;
  return (
    <div className="qn-music-services">
      <p className="qn-service-card__desc">
        Songs you add from a service join your library and stations like any other song. Your own
        files always work too.
      </p>
      <MusicServerCard />
      <RadioCard />
      <YouTubeCard />
      <SpotifyCard />
      <OtherAppsCard />
    </div>
  );
}
