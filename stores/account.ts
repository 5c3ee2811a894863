import type { Time } from '@/core/db';
import { createEmitter, type Emitter } from '@/core/flow';
import type { AccountSession } from '@/core/server';

export interface SyncState {
  status: 'off' | 'idle' | 'syncing' | 'offline' | 'error' | 'choice';
  lastSyncedAt?: Time;
}

type On<Events> = Emitter<Events>['on'];

/** What start-up asks of the sign-in, the account sync and Your devices. */
export interface AccountPorts {
  auth: {
    on: On<{ change: AccountSession | undefined }>;
    /** Whether a session is stored here; the server is not asked. */
    hasSession(): Promise<boolean>;
    /** The stored session, checked with the server where that is reachable. */
    restore(): Promise<AccountSession | undefined>;
    dropSession(): Promise<void>;
    /** True when the account's records were removed from this device. */
    signOut(): Promise<boolean>;
    /** Handles the links that bring a sign-in back into the app. */
    listenLinks(): void;
    errorText(code: string): string;
  };
  sync: {
    readonly state: SyncState;
    on: On<{ state: SyncState; notice: 'other-account' | 'kept-account' }>;
    start(): void;
    stop(keep: boolean): Promise<void>;
    /** True when nothing of this device waits to be synced any more. */
    flush(): Promise<boolean>;
  };
  devices: {
    start(): void;
    stop(): void;
    /** Takes this device out of the account. */
    leave(): Promise<void>;
  };
}

const never = createEmitter<never>();

/** An app without an account: signed out, with nothing to sync. Signing in brings its own parts. */
export const account: AccountPorts = {
  auth: {
    on: never.on,
    hasSession: async () => false,
    restore: async () => undefined,
    dropSession: async () => {},
    signOut: async () => false,
    listenLinks() {},
    errorText: (code) => `Sign-in failed (${code}).`,
  },
  sync: {
    state: { status: 'off' },
    on: never.on,
    start() {},
    stop: async () => {},
    flush: async () => true,
  },
  devices: { start() {}, stop() {}, leave: async () => {} },
};
