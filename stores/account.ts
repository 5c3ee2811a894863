import { type AccountSync, accountSync, auth } from '@/core/account';

export type { JoinSummary, SyncState } from '@/core/account';

/** What the app asks of the sign-in, the account sync and Your devices. */
export interface Account {
  auth: typeof auth;
  sync: AccountSync;
  devices: {
    start(): void;
    stop(): void;
    /** Takes this device out of the account. */
    leave(): Promise<void>;
    /** Drops what this device keeps of its place among the account's devices. */
    forget(): Promise<void>;
    /** Fetches the other devices' songs again, after they were removed here. */
    refresh(): Promise<void>;
  };
}

export const account: Account = {
  auth,
  sync: accountSync,
  devices: {
    start() {},
    stop() {},
    leave: async () => {},
    forget: async () => {},
    refresh: async () => {},
  },
};
