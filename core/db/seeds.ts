/*
 * Supplies what an empty database starts with: a profile, settings, three hosts and a station.
 * Profile and settings are built on demand, since they take the current time, while the hosts and
 * the station are constants without stamps, which the code that stores them has to add. They are
 * tied together by id: the settings activate seedStation, and the station names two of the hosts.
 */
import type { AppSettings, Host, ListenerProfile, SegmentSwitches, Station, Time } from './types';

/** The `voiceProviderId` that means the device's own speech. */
export const deviceVoiceId = 'device';

type Seed<T> = Omit<T, 'createdAt' | 'updatedAt'>;

/**
 * Returns a new object for each call, so that switching a segment on one station cannot reach
 * another.
 */
export const defaultSegments = (): SegmentSwitches => ({
  songs: true,
  time: true,
  weather: true,
  calendar: true,
  email: true,
  news: true,
  lifeEvents: true,
  notes: true,
  reminders: true,
  funFacts: true,
});

/**
 * Matched against the whole tag in lower case: 'en-US' gives imperial, but 'en' or 'es-US' gives
 * metric.
 */
const imperialTags = ['en-us', 'en-lr', 'en-mm'];

export function defaultProfile(now: Time = Date.now()): ListenerProfile {
  // Where there is no navigator, 'en' stands in and the units become metric.
  const language = globalThis.navigator?.language ?? 'en';
  return {
    id: 'me',
    createdAt: now,
    updatedAt: now,
    name: '',
    callMe: '',
    about: '',
    units: imperialTags.includes(language.toLowerCase()) ? 'imperial' : 'metric',
    lifeEvents: [],
    notes: [],
    reminders: [],
    interests: [],
    avoidTopics: [],
  };
}

/**
 * Reads seedStation, which is declared further down, so it can be called only once this module has
 * loaded.
 */
export function defaultSettings(now: Time = Date.now()): AppSettings {
  return {
    id: 'app',
    createdAt: now,
    updatedAt: now,
    theme: 'dark',
    activeStationId: seedStation.id,
    connections: {},
    onboarded: false,
  };
}

/**
 * The seeds share this one `avoid` array; replace it on a host rather than pushing to it.
 */
const common = { language: 'en', avoid: [], brainId: null };
/**
 * The seeded hosts' voices differ only in these two numbers, such as 0.92 and 0.9 for Jules
 * against 1.12 and 0.95 for Rex.
 */
export const deviceVoice = (speed: number, pitch: number) => ({
  voiceProviderId: deviceVoiceId,
  voiceId: '',
  speed,
  pitch,
});

/**
 * The order shows in the list: seedIfMissing stamps the hosts `now`, `now + 1` and `now + 2`, and
 * listHosts sorts by that.
 */
export const seedHosts: Seed<Host>[] = [
  {
    ...common,
    id: 'seed-host-maya',
    name: 'Maya',
    avatar: { kind: 'monogram', value: 'M', color: 'sunrise' },
    tagline: 'Your bright start to the day',
    personality:
      'Maya is a sunny morning host who loves strong coffee, early walks and the first song of the day. She notices small wins, remembers what you have going on and gets you moving without being pushy.',
    style:
      'Warm, upbeat and quick. Short sentences, real enthusiasm, a friendly nudge to get going.',
    energy: 4,
    humor: 3,
    verbosity: 2,
    catchphrases: ['Rise and shine', "Let's get this day moving"],
    topics: ['the day ahead', 'weather', 'music trivia'],
    voice: deviceVoice(1.05, 1.05),
  },
  {
    ...common,
    id: 'seed-host-jules',
    name: 'Jules',
    avatar: { kind: 'monogram', value: 'J', color: 'dusk' },
    tagline: 'Stories for the quiet hours',
    personality:
      'Jules is a calm late-night storyteller. Finds the story behind a song, remembers old places and small details, and makes the night feel a little less empty.',
    style: 'Slow, soft and thoughtful. Vivid little details, gentle pauses, never loud.',
    energy: 1,
    humor: 2,
    verbosity: 4,
    catchphrases: ['Stay with me a while', "Here's one for the night owls"],
    topics: ['the story behind the song', 'memories', 'the night sky'],
    voice: deviceVoice(0.92, 0.9),
  },
  {
    ...common,
    id: 'seed-host-rex',
    name: 'Rex',
    avatar: { kind: 'monogram', value: 'R', color: 'ember' },
    tagline: 'Fast takes, big energy',
    personality:
      'Rex runs the show like a sports-radio desk: stats, hot takes and playful trash talk about your playlist. Quick, witty and always one joke ahead.',
    style: 'Punchy and fast. Play-by-play energy, quick jokes, confident calls.',
    energy: 5,
    humor: 5,
    verbosity: 2,
    catchphrases: ["And that's a wrap on that one", 'Call it now'],
    topics: ['sports', 'song stats', 'hot takes'],
    voice: deviceVoice(1.12, 0.95),
  },
];

/**
 * The hostIds must match ids in seedHosts, and the first of them leads.
 */
export const seedStation: Seed<Station> = {
  id: 'seed-station-881',
  name: 'Tembrel 88.1',
  frequency: '88.1',
  color: '#ff5a36',
  description: 'Your library, hosted by Maya and Jules.',
  sources: [{ kind: 'library' }],
  hostIds: ['seed-host-maya', 'seed-host-jules'],
  talkEvery: 2,
  talkLength: 'normal',
  segments: defaultSegments(),
  talkOverIntro: true,
  duckLevel: 0.18,
  newsFeeds: [],
  shuffle: true,
};
