import type { Track } from '@/core/db';
import type { LinkedDevice } from '@/core/server';
import type { LinkHub } from './links/types';
import type { SmallCover } from './songs/smallCover';

/** Gives nothing where the cover can't be had now. */
export type CoverFetcher = (deviceId: string, artworkId: string) => Promise<Blob | undefined>;

/** A device of the account, as far as links go by it. */
export interface ListedDevice extends Omit<LinkedDevice, 'online'> {
  status: 'pending' | 'approved';
  /** It shares its music. */
  serves: boolean;
  online?: boolean;
}

/** What the links of this device go by: its place among the account's devices. */
export interface DeviceAccount {
  readonly state: {
    /** Links run in phase "ready" only. */
    phase: string;
    /** This device is one of them. */
    devices: readonly ListedDevice[];
    me?: ListedDevice;
  };
  /** Names the account key. Links made under another one close; tell of it as a "change". */
  readonly keyId: string | undefined;
  readonly hub: LinkHub;
  on(event: 'change', handler: () => void): () => void;
  /** This device may share its music. */
  canServe(): boolean;
  /** The song behind an id of the published list, while this device shares. */
  localSong(shareId: string): Promise<Track | undefined>;
  localArt(artworkId: string): Promise<SmallCover | undefined>;
  setArtFetcher(fetcher?: CoverFetcher): void;
  setActiveStreams(count: number): void;
}
