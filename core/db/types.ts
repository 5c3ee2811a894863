/** Milliseconds since the epoch. */
export type Time = number;

export interface Stamped {
  id: string;
  createdAt: Time;
  updatedAt: Time;
}

export type TrackSource =
  'local' | 'server' | 'stream' | 'subsonic' | 'device' | 'remote' | 'spotify' | 'youtube';

export interface TrackFile {
  name: string;
  path?: string;
  size?: number;
  mime?: string;
  hash?: string;
  modifiedAt?: Time;
  /** 2 when the length was measured by the current method. */
  lengthV?: number;
}

export interface Track extends Stamped {
  source: TrackSource;
  /** What finds the song at its source; the form depends on `source`. */
  ref: string;
  title: string;
  artist: string;
  album: string;
  albumArtist?: string;
  year?: number;
  genre?: string;
  trackNo?: number;
  discNo?: number;
  /** 0 where the length is not measured. */
  durationMs: number;
  liked?: true;
  playCount: number;
  lastPlayedAt?: Time;
  addedAt: Time;
  artworkId?: string;
  artUrl?: string;
  file?: TrackFile;
  /** The id under which this device publishes the song to the listener's other devices. */
  shareId?: string;
}

export interface BlobRecord extends Stamped {
  blob: Blob;
  mime: string;
  size: number;
}

export type PlaylistSource = 'local' | 'm3u' | 'spotify' | 'youtube' | 'subsonic';

export interface PlaylistRecord extends Stamped {
  name: string;
  description?: string;
  trackIds: string[];
  source: PlaylistSource;
  coverId?: string;
  remoteKey?: string;
  /** Name, description and remote key, sealed, while this device cannot open them. */
  nameSealed?: string;
}

export interface HostAvatar {
  kind: 'monogram' | 'emoji' | 'image';
  value: string;
  color?: string;
}

export interface HostVoice {
  /** A voice provider's id, or `deviceVoiceId` for the device's own speech. */
  voiceProviderId: string;
  voiceId: string;
  speed: number;
  pitch: number;
  instructions?: string;
}

export interface Host extends Stamped {
  name: string;
  avatar: HostAvatar;
  tagline: string;
  personality: string;
  style: string;
  energy: number;
  humor: number;
  verbosity: number;
  language: string;
  catchphrases: string[];
  topics: string[];
  avoid: string[];
  voice: HostVoice;
  /** Null for the scripted fallback. */
  brainId: string | null;
}

export interface SegmentSwitches {
  songs: boolean;
  time: boolean;
  weather: boolean;
  calendar: boolean;
  email: boolean;
  news: boolean;
  lifeEvents: boolean;
  notes: boolean;
  reminders: boolean;
  funFacts: boolean;
}

export type SegmentKey = keyof SegmentSwitches;

export interface StationSource {
  kind:
    | 'library'
    | 'liked'
    | 'server'
    | 'playlist'
    | 'spotify-playlist'
    | 'youtube-playlist'
    | 'stream'
    | 'anyapp';
  ref?: string;
}

export interface Station extends Stamped {
  name: string;
  frequency: string;
  color: string;
  description?: string;
  sources: StationSource[];
  /** One to four; the first leads. */
  hostIds: string[];
  /** Songs between breaks, 1 to 10. */
  talkEvery: number;
  talkLength: 'short' | 'normal' | 'long';
  /** From 0 (music) to 4 (the listener's day). */
  talkMix?: number;
  segments: SegmentSwitches;
  talkOverIntro: boolean;
  /** The music's level, 0 to 1, while the hosts talk over it. */
  duckLevel: number;
  /** Addresses. */
  newsFeeds: string[];
  shuffle: boolean;
}

/** Where requests start from: this device, or the account server on its behalf. */
export type Transport = 'device' | 'server';

/** Absent: never decided. Null: decided not to place it. Otherwise the linked device it runs on. */
export type RunsOn = { deviceId: string } | null;

interface ModelProvider extends Stamped {
  name: string;
  model: string;
  baseUrl?: string;
  apiKey?: string;
  /** Stands for a key that the account server keeps. */
  secretRef?: string;
  transport: Transport;
  runsOn?: RunsOn;
  fallbackId?: string;
}

export interface Brain extends ModelProvider {
  kind: 'tembrel' | 'chatgpt' | 'openai' | 'anthropic' | 'connector' | 'builtin';
  preset: string;
  temperature?: number;
}

export interface VoiceProvider extends ModelProvider {
  kind: 'tembrel' | 'openai' | 'elevenlabs' | 'openai-compatible';
  preset?: string;
}

export interface SttProvider extends ModelProvider {
  kind: 'openai' | 'openai-compatible';
  preset?: string;
}

/** A song as breaks, prompts and history carry it. */
export interface SongSummary {
  id: string;
  title: string;
  artist: string;
  album?: string;
  durationMs?: number;
  source?: TrackSource;
}

export interface BreakRecord extends Stamped {
  stationId: string;
  at: Time;
  lines: { hostId: string; text: string }[];
  topics: string[];
  songBefore?: SongSummary;
  songAfter?: SongSummary;
}

export interface Place {
  name: string;
  lat: number;
  lon: number;
}

export interface LifeEvent {
  id: string;
  title: string;
  /** YYYY-MM-DD. */
  date: string;
  yearly: boolean;
}

export interface ProfileNote {
  id: string;
  text: string;
  until?: Time;
}

export interface ProfileReminder {
  id: string;
  text: string;
  at: Time;
}

export interface ListenerProfile extends Stamped {
  name: string;
  callMe: string;
  about: string;
  location?: Place;
  units: 'imperial' | 'metric';
  lifeEvents: LifeEvent[];
  notes: ProfileNote[];
  reminders: ProfileReminder[];
  interests: string[];
  avoidTopics: string[];
}

export type ToolPolicy = 'auto' | 'ask' | 'off';

export interface ConnectionSettings {
  weather?: { enabled?: boolean };
  calendar?: { google?: boolean; icsUrls?: string[] };
  email?: { gmail?: boolean; imap?: boolean };
  news?: { enabled?: boolean; region?: string; feeds?: string[] };
  notion?: { connected?: boolean };
  aiApps?: { enabled?: boolean };
  youtube?: { connected?: boolean };
  spotify?: { connected?: boolean; clientId?: string; displayName?: string };
  subsonic?: { url: string; username: string };
  actions?: { calendar?: boolean; tasks?: boolean; taskLists?: string[] };
  agent?: { policy?: Record<string, ToolPolicy> };
  lookups?: { enabled?: boolean; web?: boolean };
  headsUps?: { breakIn?: string; remindMin?: number };
  memory?: { fromWords?: boolean; fromListening?: boolean };
  tracker?: {
    enabled?: boolean;
    fromMail?: boolean;
    fromEvents?: boolean;
    fromNotion?: boolean;
  };
}

/** What one device uses in place of the account-wide choice. */
export interface DeviceChoiceEntry {
  ears?: string;
  brains?: Record<string, string>;
  voices?: Record<string, string>;
  stt?: Record<string, string>;
  at: Time;
}

export type DeviceChoices = Record<string, DeviceChoiceEntry>;

export type ThemeChoice = 'dark' | 'light' | 'system';

export interface AppSettings extends Stamped {
  theme: ThemeChoice;
  activeStationId: string;
  connections: ConnectionSettings;
  onboarded: boolean;
  /** Kept on this device, never synced. */
  serverUrl?: string;
  deviceChoices?: DeviceChoices;
}

export interface KvRecord<T = unknown> extends Stamped {
  value: T;
  /** When the value was obtained: what readers of cached data hold against their own maximum age. */
  fetchedAt: Time;
}

export interface MemoryCard extends Stamped {
  /** In the second person, at most 200 characters. */
  text: string;
  kind: 'about' | 'people' | 'preferences' | 'routines' | 'plans' | 'jokes';
  source: 'you' | 'callin' | 'app' | 'listening';
  learnedAt: Time;
  expiresAt?: Time;
  pinned?: boolean;
  /** The listener asked to remember it. */
  asked?: boolean;
  sensitive?: boolean;
  pattern?: string;
  evidence?: { count: number; days: number };
  editedAt?: Time;
}

export interface JournalEntry {
  id: string;
  at: Time;
  /** The local date, YYYY-MM-DD. */
  day: string;
  kind:
    | 'said'
    | 'app'
    | 'liked'
    | 'requested'
    | 'headsup'
    | 'gotit'
    | 'skipped'
    | 'listened'
    | 'breakSkipped'
    | 'covered';
  text: string;
  artist?: string;
  genre?: string;
  stationId?: string;
  segments?: string[];
}

export interface ListItemSource {
  type: 'you' | 'ai-app' | 'email' | 'event' | 'notion' | 'gtask';
  id?: string;
  label: string;
  link?: string;
  from?: string;
  address?: string;
}

export interface ListItem extends Stamped {
  /** In words that hosts can read out. */
  what: string;
  /** As the listener typed it, where that has signs or links that `what` must do without. */
  typed?: string;
  kind: 'todo' | 'deadline' | 'bill' | 'waiting' | 'invite' | 'prepare' | 'delivery';
  /** A day, YYYY-MM-DD, or a date and time. */
  due?: string;
  dueAllDay?: boolean;
  remindAt?: Time;
  who?: string;
  source: ListItemSource;
  status: 'open' | 'snoozed' | 'done' | 'dismissed';
  snoozedUntil?: Time;
  doneAt?: Time;
  doneBy?: 'you' | 'call-in' | 'google';
  suggestDone?: { why: string; at: Time };
  flags?: { careful?: boolean; newSender?: boolean; why?: string };
  key: string;
  gtask?: { listId: string; taskId: string };
  memoryId?: string;
  mentions?: { count: number; lastAt: Time };
}
