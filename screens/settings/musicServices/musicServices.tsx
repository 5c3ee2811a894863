import { MusicServerCard } from './musicServerCard';
import { OtherAppsCard } from './otherAppsCard';
import { RadioCard } from './radioCard';
import { SpotifyCard } from './spotifyCard';
import { YouTubeCard } from './youTubeCard';

/** Where more music comes from. */
export function MusicServices() {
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
