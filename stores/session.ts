import { createStore } from '@/core/flow';
import { type AccountSession, type ServerConfig, serverClient } from '@/core/server';
import { account, type SyncState } from './account';

export interface SessionState {
  /** False until the stored session has been looked up. */
  ready: boolean;
  session?: AccountSession;
  /** Whether the account server answered last time. */
  available: boolean;
  config?: ServerConfig;
  sync: SyncState;
}

export const sessionStore = createStore<SessionState>(() => ({
  ready: false,
  available: serverClient.available,
  config: serverClient.config,
  sync: account.sync.state,
}));

export function whenSessionReady(): Promise<void> {
  return new Promise((resolve) => {
    if (sessionStore.getState().ready) return resolve();
    const stop = sessionStore.subscribe(({ ready }) => {
      if (!ready) return;
      stop();
      resolve();
    });
  });
}

/** A finished sync, or one that will not finish for now; a slow one holds nobody up for long. */
export function waitForFirstSync(limitMs = 4000): Promise<void> {
  const { status, lastSyncedAt } = account.sync.state;
  if (lastSyncedAt || status === 'off') return Promise.resolve();
  return new Promise((resolve) => {
    const end = () => {
      clearTimeout(timer);
      stop();
      resolve();
    };
    const timer = setTimeout(end, limitMs);
    const stop = account.sync.on('state', ({ status, lastSyncedAt }) => {
      if (status !== 'syncing' && (lastSyncedAt || status !== 'idle')) end();
    });
  });
}

/** Whether this app belongs to the online service, as far as its server has answered. */
export const useOnlineEdition = (): boolean =>
  sessionStore(({ config }) => config?.edition === 'online');

/** Whether the server can be asked to do something for the listener. */
export const useServerReady = (): boolean =>
  sessionStore(({ available, session }) => available && session !== undefined);

/** The account screens' rule: the online service wants a confirmed address before anything else. */
export const needsSignIn = ({ ready, session, config }: SessionState): boolean =>
  ready && config?.edition === 'online' && !session?.user.emailVerified;

/** Whether the listener has put off the question about this device's records. */
export const joinQuestionStore = createStore(() => ({ hidden: false }));
