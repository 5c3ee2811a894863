import { navigate } from '@/components';
import type { StationSource } from '@/core/db';
import { createStationFromService, findStationForSource } from '@/core/music';

const otherApp: StationSource = { kind: 'anyapp' };

/** Opens the station whose hosts talk between another app's songs, and makes it the first time. */
export async function createAnyAppStation(): Promise<void> {
  const station =
    (await findStationForSource(otherApp)) ??
    (await createStationFromService({
      name: 'Tembrel Anywhere',
      description: 'Your hosts talk between songs from the music app you already use.',
      sources: [otherApp],
      seed: 'anyapp',
      talkEvery: 2,
      talkLength: 'short',
      talkOverIntro: false,
      shuffle: false,
    }));
  navigate(`/stations/${station.id}`);
}
