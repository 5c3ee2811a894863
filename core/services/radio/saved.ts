import { changeKv, db, getKv, getTrack, type Station, type Track } from '@/core/db';
import { deleteTracks, type ServiceSong, stationForSource, upsertTracks } from '@/core/music';
import { type RadioDirectoryClient, radioDirectory } from './directory';
import { checkFavicon, type RadioStation, regionName } from './stations';

const savedKey = 'radiobrowser:saved';
const tagsShown = 3;

export interface SavedRadioStation {
  uuid: string;
  /** The library's song for its stream. */
  trackId: string;
  name: string;
  favicon?: string;
  homepage?: string;
  savedAt: number;
  /** Missing in entries from before stations were kept whole. */
  station?: RadioStation;
}

/** A backup may bring anything. */
const asSaved = (value: unknown): SavedRadioStation[] =>
  Array.isArray(value) ? value.filter((entry) => entry?.uuid && entry.trackId) : [];

export const savedRadioStations = async (): Promise<SavedRadioStation[]> =>
  asSaved((await getKv(savedKey))?.value);

function streamSong(station: RadioStation, artworkId?: string): ServiceSong {
  const { name, url, tags, countryCode, country } = station;
  const region = regionName(countryCode, country);
  return {
    source: 'stream',
    ref: url,
    title: name,
    artist: region ? `Live from ${region}` : 'Internet radio',
    album: tags.slice(0, tagsShown).join(', ') || 'Internet radio',
    genre: tags[0],
    durationMs: 0,
    artworkId,
  };
}

export async function saveRadioStation(station: RadioStation): Promise<Track> {
  const [track] = await upsertTracks([streamSong(station, await checkFavicon(station))]);
  if (!track) throw new Error('The station could not be saved');
  const { uuid, name, favicon, homepage } = station;
  const entry = { uuid, trackId: track.id, name, favicon, homepage, savedAt: Date.now(), station };
  await changeKv<SavedRadioStation[]>(savedKey, (saved) => [
    entry,
    ...asSaved(saved).filter((other) => other.uuid !== uuid),
  ]);
  return track;
}

export async function removeRadioStation(uuid: string): Promise<void> {
  let removed: SavedRadioStation | undefined;
  const left = await changeKv<SavedRadioStation[]>(savedKey, (stored) => {
    const saved = asSaved(stored);
    removed = saved.find((entry) => entry.uuid === uuid);
    return saved.filter((entry) => entry !== removed);
  });
  // The directory lists some streams twice, and the library has one song for both.
  const isShared = left.some(({ trackId }) => trackId === removed?.trackId);
  if (removed && !isShared) await deleteTracks([removed.trackId]);
}

/** What is known of the saved stations; the directory is asked only for what is not kept here. */
export async function loadSavedStations(
  client: RadioDirectoryClient = radioDirectory,
): Promise<RadioStation[]> {
  const saved = await savedRadioStations();
  const missing = saved.filter(({ station }) => !station).map(({ uuid }) => uuid);
  const found = new Map(
    (missing.length ? await client.byUuids(missing).catch(() => []) : []).map((station) => [
      station.uuid,
      station,
    ]),
  );
  if (found.size) {
    await changeKv<SavedRadioStation[]>(savedKey, (stored) =>
      asSaved(stored).map((entry) => ({
        ...entry,
        station: entry.station ?? found.get(entry.uuid),
      })),
    );
  }
  const tracks = await db.tracks.bulkGet(saved.map(({ trackId }) => trackId));
  return saved.flatMap((entry, i) => {
    const station = entry.station ?? found.get(entry.uuid);
    if (station) return station;
    const url = tracks[i]?.ref;
    if (!url) return [];
    const { uuid, name, homepage, favicon } = entry;
    const unknown = { tags: [], bitrate: 0, hls: false, votes: 0, clicks: 0, ok: true };
    return { uuid, name, url, homepage, favicon, ...unknown };
  });
}

/** Plays a station before it is saved; the library doesn't get it. */
function radioPreviewTrack(station: RadioStation): Track {
  const now = Date.now();
  return {
    ...streamSong(station),
    id: `radio-preview:${station.uuid}`,
    createdAt: now,
    updatedAt: now,
    addedAt: now,
    playCount: 0,
  };
}

/** What plays for a station: its song of the library, where it has one. */
export async function radioTrack(station: RadioStation): Promise<Track> {
  const saved = (await savedRadioStations()).find(({ uuid }) => uuid === station.uuid);
  return (saved && (await getTrack(saved.trackId))) ?? radioPreviewTrack(station);
}

/** The station of the app that plays a directory station, with hosts; made the first time. */
export async function stationFromRadio(station: RadioStation): Promise<Station> {
  const track = await saveRadioStation(station);
  void radioDirectory.countClick(station.uuid);
  const { name, uuid, tags, countryCode, country } = station;
  const about = [tags.slice(0, tagsShown).join(', '), regionName(countryCode, country)];
  return stationForSource(
    { kind: 'stream', ref: track.id },
    {
      name,
      description: about.filter(Boolean).join(' · ') || 'Internet radio',
      seed: uuid,
      talkEvery: 3,
      talkLength: 'short',
      talkOverIntro: false,
      shuffle: false,
    },
  );
}
