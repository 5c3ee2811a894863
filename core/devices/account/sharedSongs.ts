import type { Track } from '@/core/db';
import type { SmallCover } from '../songs/smallCover';
import type { CoverFetcher } from '../types';

/** The song lists of the account's devices: this one's goes out, the others' come in. */
export interface SharedSongs {
  /** What was kept for the songs of another account goes. */
  belongTo(userId: string): Promise<void>;
  start(): void;
  stop(): void;
  /** Publishes this device's list where it changed, or takes it back where it doesn't share. */
  publish(): Promise<void>;
  /** Fetches the lists of the others that changed. */
  pull(): Promise<void>;
  /** Gives up what is coming in; the next pull goes on with it. */
  rest(): void;
  /** The device left the account, and its list with it. */
  forgetPublished(): Promise<void>;
  /** Removes the songs of all other devices. */
  removeAll(): Promise<void>;
  /** A device came online that may have covers this one lacks. */
  retryCovers(deviceId: string): Promise<void>;
  setCoverFetcher(fetcher?: CoverFetcher): void;
  localSong(shareId: string): Promise<Track | undefined>;
  localArt(artworkId: string): Promise<SmallCover | undefined>;
}
