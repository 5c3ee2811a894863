import type { Time } from '@/core/db';
import type { Emitter } from '@/core/flow';

/** What this device would add to an account that has records of its own. */
export interface JoinSummary {
  /** Names. */
  hosts: string[];
  stations: string[];
  brains: number;
  voices: number;
  stt: number;
  playlists: number;
  memories: number;
  tracker: number;
  /** Whether this device's profile would be added. */
  profile: boolean;
  songs: number;
}

export interface SyncState {
  /** "choice": the listener is asked whether this device's records join the account. */
  status: 'off' | 'idle' | 'syncing' | 'offline' | 'error' | 'choice';
  /** With the status "choice" only. */
  join?: JoinSummary;
  /** The revision of the account's document after the last run. */
  rev?: number;
  lastSyncedAt?: Time;
  /** The last failure's sentence, with the status "error" only. */
  error?: string;
  /** Songs and lists that the account did not take. */
  songsRefused?: number;
  /** How many synced songs and lists the account may hold. */
  songsMax?: number;
  /** Playlists and songs that this device can't open. */
  locked?: number;
}

export type SyncNotice = 'other-account' | 'kept-account';

/** Keeps the listener's records the same on every device of the account. */
export interface AccountSync {
  readonly state: SyncState;
  readonly on: Emitter<{ state: SyncState; notice: SyncNotice }>['on'];
  start(): void;
  /** With `keep`, signing in again goes on where this device left off. */
  stop(keep?: boolean): Promise<void>;
  /** True when nothing of this device waits to be synced any more. */
  flush(): Promise<boolean>;
  /** Ends with the run; how it went is in the state. */
  syncNow(): Promise<void>;
  /** Another device changed the account. */
  nudged(): void;
  chooseJoin(choice: 'account' | 'add'): Promise<void>;
  /** Whether this device holds records of that user's account. */
  holdsAccountData(userId: string): Promise<boolean>;
}
