import type {
  AppSettings,
  Brain,
  Host,
  ListenerProfile,
  ListItem,
  MemoryCard,
  PlaylistRecord,
  Stamped,
  Station,
  SttProvider,
  Time,
  VoiceProvider,
} from '@/core/db';

/** The lists of an account's document, in the order in which they are always walked. */
export const syncedLists = [
  'hosts',
  'stations',
  'brains',
  'voices',
  'sttProviders',
  'playlists',
  'memories',
  'tracker',
] as const;

export type SyncedList = (typeof syncedLists)[number];

/** Its songs travel one by one. */
export type SyncedPlaylist = Omit<PlaylistRecord, 'trackIds'>;

/** The address of the server never leaves the device. */
export type SyncedSettings = Partial<Omit<AppSettings, 'id' | 'serverUrl'>>;

export interface SyncedRecords {
  hosts: Host[];
  stations: Station[];
  brains: Brain[];
  voices: VoiceProvider[];
  sttProviders: SttProvider[];
  playlists: SyncedPlaylist[];
  memories: MemoryCard[];
  tracker: ListItem[];
}

/** What all devices of an account share in one piece. */
export interface SyncDoc extends SyncedRecords {
  profile?: ListenerProfile;
  settings?: SyncedSettings;
  /** When records were deleted, by `deletionKey`. */
  deleted: Deletions;
}

/** As it comes from the server: an older app may not know all the lists. */
export type RemoteDoc = Partial<SyncDoc>;

export type Deletions = Record<string, Time>;

/** The `updatedAt` of records by their id. */
export type Stamps = Record<string, Time>;

/** An edit of a playlist's name that has to wait for the account key, and what it was made on. */
export interface WaitingEdit {
  at: Time;
  agreedAt?: Time;
  print?: string;
}

/** What this device and the account last agreed on. */
export interface SyncBase {
  userId: string;
  rev: number;
  stamps: Partial<Record<SyncedList, Stamps>>;
  /** What playlists said, by their id: adding a song stamps them too. */
  playlists?: Record<string, string>;
  profileAt?: Time;
  settingsAt?: Time;
  /** By playlist: others sealed the names while they were edited here. */
  waiting?: Record<string, WaitingEdit>;
  deleted: Deletions;
  /** Some records here still build on an older revision: the account has to be read again. */
  isPartial?: true;
  hash: string;
  /** The id of the account key that sealed the names of playlists. */
  sealedWith?: string;
}

/**
 * How the records of a device that is new to an account join it. "add": they come along, and the
 * listener's own hosts beat untouched ones. "add-new": only what the account hasn't got.
 * "account": none of them.
 */
export type JoinMode = 'add' | 'add-new' | 'account';

export const deletionKey = (list: SyncedList, id: string): string => `${list}:${id}`;

/** One list, where the kind of its records doesn't matter. */
export const recordsOf = (doc: RemoteDoc | undefined, list: SyncedList): readonly Stamped[] =>
  doc?.[list] ?? [];
