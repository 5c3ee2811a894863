/*
 * Finds the station bound to a music service's source, or creates and saves one on the first
 * request. Lookup and creation run as one task in a shared queue, so a second request for the same
 * source finds the station that the first one saved. A new station draws its colour and preferred
 * frequency from a hash of the seed, and its hosts from the active station.
 */
import {
  defaultSegments,
  getSettings,
  listHosts,
  listStations,
  type Station,
  type StationSource,
  saveStation,
} from '@/core/db';
import { serial } from '@/core/flow';

export interface ServiceStationOptions extends Pick<Station, 'name'> {
  description?: string;
  /** The same seed leads to the same frequency and colour. */
  seed: string;
  talkEvery?: number;
  talkLength?: Station['talkLength'];
  talkOverIntro?: boolean;
  shuffle?: boolean;
}

const serviceStationColors = [
  '#ff5a36',
  '#ffb020',
  '#e2725b',
  '#c2410c',
  '#0f766e',
  '#2563eb',
  '#16a34a',
  '#b45309',
] as const;

/** From 87.5 to 107.9 in steps of 0.1. */
const frequencyCount = 205;
/**
 * The remainder lets callers count past the end: 204 gives 107.9, and 205 is 87.5 again.
 */
const frequencyAt = (number: number) => ((875 + (number % frequencyCount)) / 10).toFixed(1);

/** FNV-1a over the text's 16-bit units. */
function seedHash(text: string): number {
  let hash = 2_166_136_261;
  for (let at = 0; at < text.length; at++) hash = Math.imul(hash ^ text.charCodeAt(at), 16_777_619);
  // Math.imul yields signed numbers; made unsigned, the hash can't give a negative remainder for
  // the colour index or the frequency.
  return hash >>> 0;
}

const inTurn = serial();

/** The station for what a music service plays. It is made once, however often it is asked for. */
export const stationForSource = (
  source: StationSource,
  options: ServiceStationOptions,
): Promise<Station> =>
  inTurn(async () => (await findStation(source)) ?? (await createStation(source, options)));

const findStation = async (source: StationSource): Promise<Station | undefined> =>
  (await listStations()).find(({ sources }) =>
    sources.some(({ kind, ref }) => kind === source.kind && (ref ?? '') === (source.ref ?? '')),
  );

/** With the hosts the listener hears now. */
async function createStation(
  source: StationSource,
  options: ServiceStationOptions,
): Promise<Station> {
  const { seed, talkEvery = 2, talkLength = 'normal', talkOverIntro = true } = options;
  const { name, description, shuffle = true } = options;
  const [stations, hosts, { activeStationId }] = await Promise.all([
    listStations(),
    listHosts(),
    getSettings(),
  ]);
  const active = stations.find(({ id }) => id === activeStationId);
  // An active station without hosts counts as none: the first two hosts step in.
  const hostIds = active?.hostIds.length ? active.hostIds : hosts.slice(0, 2).map(({ id }) => id);
  const hash = seedHash(seed);
  const taken = new Set(stations.map(({ frequency }) => frequency));
  let step = 0;
  // With a remainder of 203 and both 107.8 and 107.9 taken, step ends at 2 and wraps to 87.5. When
  // all 205 are taken it ends at 205, the seed's own frequency again, which is then shared.
  while (step < frequencyCount && taken.has(frequencyAt((hash % frequencyCount) + step))) step++;
  return saveStation({
    name,
    description,
    sources: [source],
    talkEvery,
    talkLength,
    talkOverIntro,
    shuffle,
    frequency: frequencyAt((hash % frequencyCount) + step),
    color: serviceStationColors[hash % serviceStationColors.length] ?? serviceStationColors[0],
    hostIds: hostIds.slice(0, 4),
    segments: defaultSegments(),
    duckLevel: 0.18,
    newsFeeds: [],
  });
}
