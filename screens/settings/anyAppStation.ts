import { navigate } from '@/components';
import { stationForSource } from '@/core/music';

/** Opens the station whose hosts talk between another app's songs, and makes it the first time. */
export async function createAnyAppStation(): Promise<void> {
  const { id } = await stationForSource(
    { kind: 'anyapp' },
    {
      name: 'Tembrel Anywhere',
      description: 'Your hosts talk between songs from the music app you already use.',
      seed: 'anyapp',
      talkEvery: 2,
      talkLength: 'short',
      talkOverIntro: false,
      shuffle: false,
    },
  );
  navigate(`/stations/${id}`);
}
