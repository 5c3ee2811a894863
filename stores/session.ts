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
