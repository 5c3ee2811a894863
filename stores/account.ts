import { type AccountSync, accountSync, auth } from '@/core/account';

export type { JoinSummary, SyncState } from '@/core/account';

/** What the app asks of the sign-in, the account sync and Your devices. */
export interface Account {
  auth: typeof auth;
  sync: AccountSync;
  devices: {
    start(): void;
    stop(): void;
    /** Their songs stop coming in, until `refresh`. */
    restSongs(): void;
    /** Takes this device out of the account. */
    leave(): Promise<void>;
    /** Drops what this device keeps of its place among the account's devices. */
    forget(): Promise<void>;
    /** Fetches the other devices' songs again, after they were removed here. */
    refresh(): Promise<void>;
  };
}

type DevicesManager = typeof import('@/core/devices/account/devicesManager').devicesManager;
let manager: Promise<DevicesManager> | undefined;

/** Who has no account needs none of its code. */
function getManager(): Promise<DevicesManager> {
  manager ??= import('@/core/devices/account/devicesManager').then(
    ({ devicesManager }) => devicesManager,
    (error) => {
      manager = undefined;
      throw error;
    },
  );
  return manager;
}

/** Without its code, nothing of the other devices works, and all the rest does. */
const withManager = (use: (devices: DevicesManager) => unknown): Promise<void> =>
  getManager().then(
    async (devices) => void (await use(devices)),
    (error) => console.warn('[tembrel] devices: could not load', error),
  );

export const account: Account = {
  auth,
  sync: accountSync,
  devices: {
    start: () => void withManager((devices) => devices.start()),
    stop: () => void manager?.then((devices) => devices.stop()),
    restSongs: () => void manager?.then((devices) => devices.restSongs()),
    leave: () => withManager((devices) => devices.leave()),
    forget: () => withManager((devices) => devices.forgetHere()),
    refresh: () => withManager((devices) => devices.refresh()),
  },
};
